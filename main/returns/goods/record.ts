import type { ReturnAnswer, ReturnRequest } from './types'

/** Takes goods back: stock, containers, money and the note for the other computers, in one transaction. */
export function recordReturn(_request: ReturnRequest): ReturnAnswer & { fiscalNotice: string } {
  // TODO(returns): goods cannot come back yet.
  throw new Error('As devoluções ainda não estão disponíveis neste caixa.')
}
