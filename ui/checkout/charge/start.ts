import type { CreditTerms } from '../../../common/sale'
import type { ChargeOptions, PaymentRow } from '../../pos/types'
import { finalizeSale, type SaleCompletion } from '../sale/finalize'
import { paymentMethodForRow, paymentProviderLabel } from './methods'

/** Collects the rows of a payment, then stores the sale. Money on the counter needs nobody else's word. */
export async function startCharge(
  payments: readonly PaymentRow[],
  creditTerms: CreditTerms | null = null,
  options: ChargeOptions = {},
): Promise<SaleCompletion | undefined> {
  for (const row of payments) {
    const method = paymentMethodForRow(row)
    if (!method) throw new Error('Forma de pagamento não encontrada')
    // TODO(payments): PIX, card terminals and payments in several parts are confirmed one by one.
    const settled = row.externalPaymentId || (method.kind !== 'pix' && (method.provider || 'manual') === 'manual')
    if (!settled) throw new Error(`${paymentProviderLabel(method)} ainda não pode ser recebido neste caixa.`)
  }
  return finalizeSale(payments, creditTerms, options)
}
