import type { CheckoutFailure, CheckoutRefusal, SalePayload, WaitsAsOrder } from '../../common/selling/sale'
import { failureCode, messageOf } from '../frame/failure'
import { state } from '../frame/state'
import { runOnce } from './run-once'

type Create<Result> = (payload: SalePayload) => Promise<Result>

/** The way in for the page: a request id makes one sale, and an incomplete payment answers with its figures. */
export const oncePerRequest =
  <Result>(create: Create<Result>) =>
  (payload: SalePayload): Promise<Result | CheckoutRefusal | WaitsAsOrder> =>
    runOnce(state.currentOperator?.id, payload, () => withCheckoutDiagnostics(payload, create))

/** Only a failure's text reaches the page, so the checkout gets as a result what it must know of a refusal. */
export async function withCheckoutDiagnostics<Result>(
  payload: SalePayload,
  create: Create<Result>,
): Promise<Result | CheckoutRefusal | WaitsAsOrder> {
  try {
    return await create(payload)
  } catch (error) {
    if (payload?.checkoutDiagnostics !== true) throw error
    const { checkout: details, orderId } = error as { checkout?: CheckoutFailure; orderId?: number }
    const code = failureCode(error)
    const message = messageOf(error)
    if (code === 'PAYMENT_BALANCE_REMAINING' && details) return { checkoutFailure: { message, code, details } }
    if (code === 'DELIVERY_WAITS' && orderId) return { waitsAsOrder: { message, orderId } }
    throw error
  }
}
