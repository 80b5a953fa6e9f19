import { failureCode } from '../../frame/failure'

/** The company's set-up could not be read. */
export const setUpUnread = 'FISCAL_SETUP_UNREAD'

const refusals = ['FISCAL_PRODUCTION_REQUIRED', 'FISCAL_COOLDOWN_656', setUpUnread]

/**
 * Whether an attempt ended before anybody could refuse the document. Such a sale has nothing to be corrected, whatever the
 * words sound like: it waits for its next attempt.
 */
export const hasOnlyToWait = (error: unknown): boolean => refusals.includes(failureCode(error))
