import type { CheckoutRefusal, SalePayload } from '../../common/selling/sale'
import { failureCode, messageOf } from '../frame/failure'
import { state } from '../frame/state'
import { runOnce } from './run-once'

type Create<Result> = (payload: SalePayload) => Promise<Result>

/** The way in for the page: a request id makes one sale, and an incomplete payment answers with its figures. */
export const oncePerRequest =
  <Result>(create: Create<Result>) =>
  (payload: SalePayload): Promise<Result | CheckoutRefusal> =>
    runOnce(state.currentOperator?.id, payload, () => withCheckoutDiagnostics(payload, create))

/** Only a failure's text reaches the page, so the checkout gets the missing amounts of a payment as a result. */
export async function withCheckoutDiagnostics<Result>(
  payload: SalePayload,
  create: Create<Result>,
): Promise<Result | CheckoutRefusal> {
  try {
    return await create(payload)
  } catch (error) {
    const { checkout: details } = error as { checkout?: CheckoutRefusal['checkoutFailure']['details'] }
    const code = failureCode(error)
    if (payload?.checkoutDiagnostics !== true || !details || code !== 'PAYMENT_BALANCE_REMAINING') throw error
    return { checkoutFailure: { message: messageOf(error), code, details } }
  }
}
