import { currency, toCents } from '../../../common/money'
import type { SaleAgreement } from '../../../common/selling/agreement'
import type { CheckoutFailure, CreditTerms, SaleCheckoutSnapshot } from '../../../common/selling/sale'
import { checkoutFigures } from '../../pos/figures'
import { loadPaymentConfig } from '../../pos/payments/config'
import { pos, setPos } from '../../pos/state'
import type { PaymentRow } from '../../pos/types'
import { setWindows } from '../../pos/windows'
import { rendererApi, type UiError } from '../../shell/client'
import { firePageEvent } from '../../shell/page-events'
import { withClientTimeout } from '../../shell/with-timeout'
import { payloadFor } from '../sale/finalize'

/**
 * Asks the engine for its word before the customer is asked for money: what it would refuse is said now, and what it
 * promises holds, whatever changes until the money is there. False when the sale had left the screen by then.
 */
export async function agreeOnSale(
  sale: SaleCheckoutSnapshot,
  payments: readonly PaymentRow[],
  terms: CreditTerms | null,
  stillHere: () => boolean,
): Promise<boolean> {
  const { agreement: held } = pos()
  const due = checkoutFigures(pos()).checkoutTotal
  // With a part paid already, it is the same bargain that goes on.
  const before = held?.requestId === sale.requestId ? { agreement: held.seal } : {}
  try {
    const agreement = await withClientTimeout(
      rendererApi.invoke('sales:agree', { ...payloadFor(sale, payments, terms), ...before }) as Promise<SaleAgreement>,
      12_000,
      'O caixa ainda não conferiu a venda. Nenhuma cobrança foi feita agora; tente novamente.',
    )
    if (!stillHere()) return false
    if (toCents(agreement.balance) !== toCents(due))
      throw new Error(
        `O total da venda mudou de ${currency(due)} para ${currency(agreement.balance)}. Nenhuma cobrança foi feita agora; confira os valores e receba novamente.`,
      )
    setPos({ agreement })
    return true
  } catch (failure) {
    const { checkout } = failure as UiError
    if (checkout && stillHere()) setWindows({ failure: checkout as CheckoutFailure })
    // Most often the catalog has changed, or how the shop is paid: the next try shall find the sale as it stands now.
    firePageEvent('quorvo:products-changed', { source: 'sale-refused' })
    loadPaymentConfig().catch(() => {})
    throw failure
  }
}
