import { roundCurrency } from '../../../common/money'
import type { SalePayload } from '../../../common/selling/sale'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { type ChargedDocument, type Own, type PaidDocument, type SaleDocument, saleParts } from '../parts'
import type { DocumentForSale } from '../sale-line'
import type { Checkout } from './checkout'

/** Marks a cart that becomes an order: it is priced like a sale, and what it promises has to be in stock. */
export const deliveryPreview524 = Symbol('deliveryPreview524')
export type PreviewRequest = { [deliveryPreview524]: true }

export const isPreview = (payload: SalePayload): boolean =>
  Boolean((payload as Partial<PreviewRequest>)[deliveryPreview524])

/** The page names the document that a sale comes from; what it charges is read where the document is stored. */
export function documentOf(payload: SalePayload): DocumentForSale & { document: ChargedDocument | null } {
  const [part, ...others] = saleParts.filter(({ document }) => document?.isNamed(payload))
  if (others.length) throw new Error('Use o fluxo de origem deste atendimento.')
  if (!part) return { lines: payload.items, discount: 0, document: null }
  const { lines, discount, ...document }: SaleDocument = part.document!.read(payload)
  return { lines, discount, document: { ...document, part: part.name } }
}

const partOf = ({ part }: ChargedDocument) => saleParts.find(({ name }) => name === part)

/** The document of an agreed sale once its money has come in. */
export const documentWhenPaid = (document: ChargedDocument | null): PaidDocument =>
  (document && partOf(document)?.document?.whenPaid?.(document)) ?? { document }

/**
 * What others can charge, too, is asked about before its money is taken; null where there is nothing to ask. Meanwhile
 * nobody else may have come to the till.
 */
export function newsOfDocument(payload: SalePayload): Promise<void> | null {
  const hear = saleParts.find(({ document }) => document?.hear && document.isNamed(payload))?.document?.hear
  if (!hear) return null
  const context = tenantRequestContext()
  const operator = state.currentOperator?.id
  return hear(payload).then(() => {
    assertTenantRequestContext(context)
    if (state.currentOperator?.id !== operator)
      throw new Error('O operador do caixa mudou. Confira a venda e conclua-a.')
  })
}

export const paidAheadOf = (document: ChargedDocument | null): number =>
  roundCurrency((document?.paidAhead ?? []).reduce((sum, { amount }) => sum + amount, 0))

/** What a part has said about a sale before it is asked again. */
export const ownOf = (name: string, { document, partDiscounts }: Checkout): Own<unknown> => ({
  document: document?.part === name ? document : null,
  discount: partDiscounts[name] ?? [],
})
