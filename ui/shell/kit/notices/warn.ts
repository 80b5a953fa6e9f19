import { notify } from './notify'

/** Why nothing happened, in passing. */
export const warn = (message: string): void => notify(message, 'warning')
