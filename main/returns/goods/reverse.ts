import type { ReturnAnswer, ReturnCancellation } from './types'

/** Cancels a return: what came back is sold again. */
export function reverseReturn(_request: ReturnCancellation): ReturnAnswer {
  // TODO(returns): goods cannot come back yet.
  throw new Error('As devoluções ainda não estão disponíveis neste caixa.')
}
