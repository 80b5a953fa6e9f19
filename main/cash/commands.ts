/*
 * Turns the Host's commands to close or review a cash session into calls of forceCloseCash and
 * forceReviewCash. Each handler reads its fields from the payload, and tellHost follows as the
 * afterwards step of both.
 */
import { type Fields, idOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { sentText } from '../../common/said'
import { tellPresence } from '../changes/schedule'
import type { CommandHandlers, CommandResult } from '../sync/commands/command'
import { forceCloseCash, forceReviewCash } from './remote'

/**
 * Missing texts become empty strings, so a close without a note or a requester's name still goes
 * through.
 */
const closeForHost = (payload: Fields): CommandResult =>
  forceCloseCash({
    cashSessionId: idOf(payload.cashSessionId),
    note: sentText(payload, 1000, 'note') ?? '',
    requestedBy: sentText(payload, 190, 'requestedBy') ?? '',
  })

/**
 * Only the exact value 'divergent' marks a difference; any other review status, or none, counts as
 * 'reviewed'.
 */
const reviewForHost = (payload: Fields): CommandResult =>
  forceReviewCash({
    cashSessionId: idOf(payload.cashSessionId),
    note: sentText(payload, 1000, 'note') ?? '',
    reviewStatus: payload.reviewStatus === 'divergent' ? 'divergent' : 'reviewed',
    reviewedBy: sentText(payload, 190, 'reviewedBy') ?? '',
    reviewedById: sentText(payload, 80, 'reviewedById') ?? '',
    correctedCashAmount: payload.correctedCashAmount as number | string | null,
    methods: recordOf(payload.methods),
  })

/** The Host's table of registers shows this one as its presence tells it. */
function tellHost(): undefined {
  tellPresence('após comando de caixa do Host')
}

/** What the Host does with the cash sessions of this computer. */
export const cashCommands: CommandHandlers = {
  'cash.force_close': { run: closeForHost, afterwards: tellHost, exchange: 'cash' },
  'cash.force_review': { run: reviewForHost, afterwards: tellHost, exchange: 'cash' },
}
