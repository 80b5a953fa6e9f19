import type { SaleAgreement } from '../../../common/selling/agreement'
import type { SalePayload } from '../../../common/selling/sale'
import { holdCredit } from '../../returns/customer-credit'
import type { Checkout } from '../checkout/checkout'
import { promiseDiscount } from '../checkout/discount-authorization'
import { newsOfDocument } from '../checkout/document'
import { balanceOf, currentSession, requestIdOf } from '../checkout/prepare'
import { saleOfRequest, tryOutSale } from '../store/store-sale'
import { checkoutOf, goodsOf } from './as-agreed'
import { type Agreed, sealed } from './seal'

/**
 * Asked before money is collected outside the drawer. Whatever would refuse the sale refuses it now; what passes is
 * sealed, and is stored like that once the money has come in. A sale that is paid in parts renews its agreement.
 */
export async function agreeSale(payload: SalePayload): Promise<SaleAgreement> {
  currentSession()
  const requestId = requestIdOf(payload)
  if (!requestId) throw new Error('Este atendimento perdeu a identificação. Abra-o novamente antes de cobrar.')
  const known = saleOfRequest(requestId)
  if (known) throw new Error(`Esta venda já está gravada com o número ${known.number}. Não a cobre de novo.`)

  const news = newsOfDocument(payload)
  if (news) await news
  const items = Array.isArray(payload.items) ? payload.items : []
  const checkout = checkoutOf({ ...payload, items }, currentSession(), { ahead: true })
  tryOutSale(checkout)
  if (checkout.authorization) promiseDiscount(checkout.authorization, requestId)
  holdCredit(checkout.payments.map(({ creditToken }) => creditToken))
  const { total } = checkout
  return { requestId, total, balance: balanceOf(checkout), seal: sealed(agreedOf(checkout), requestId) }
}

/** What outlives the moment. Products are looked up again, and who pays is told with the payment. */
const agreedOf = ({ document, authorization, payload, ...checkout }: Checkout): Agreed => ({
  settledAt: checkout.settledAt,
  document: document && { ...document, paidAhead: undefined },
  lines: checkout.lines.map(({ product, variant, ...line }) => line),
  goods: goodsOf(payload.items),
  onCredit: checkout.onCredit,
  subtotal: checkout.subtotal,
  surcharge: checkout.surcharge,
  gross: checkout.gross,
  partDiscounts: checkout.partDiscounts,
  partTerms: checkout.partTerms,
  documentDiscount: checkout.documentDiscount,
  manualDiscount: checkout.manualDiscount,
  discount: checkout.discount,
  discountMethodId: checkout.discountMethodId,
  total: checkout.total,
  paidBefore: checkout.paidBefore,
  authorization: authorization && { token_hash: authorization.token_hash, approver_id: authorization.approver_id },
  credit: checkout.credit,
  fiscal: checkout.fiscal,
  vendorId: checkout.vendorId,
  depositMode: checkout.depositMode,
})
