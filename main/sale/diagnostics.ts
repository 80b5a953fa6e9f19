import type { CheckoutFailure, CheckoutRefusal, SalePayload } from '../../common/sale'
import { failureCode, messageOf } from '../frame/failure'

type Handler<Result> = (payload: SalePayload) => Result | Promise<Result>

/** Gives the screen the figures behind "payment incomplete": only an answer can carry them, a failure is just a text. */
export async function withCheckoutDiagnostics<Result>(
  handler: Handler<Result>,
  payload: SalePayload,
): Promise<Result | CheckoutRefusal> {
  try {
    return await handler(payload)
  } catch (error) {
    const details = (error as { checkout?: CheckoutFailure }).checkout
    const code = failureCode(error)
    if (code !== 'PAYMENT_BALANCE_REMAINING' || !details || payload?.checkoutDiagnostics !== true) throw error
    return { checkoutFailure: { message: messageOf(error), code, details } }
  }
}
