import { roundCurrency } from '../../../common/money'
import type { SalePayload } from '../../../common/selling/sale'
import { type ChargedDocument, type Own, type SaleDocument, saleParts } from '../parts'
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
export function documentWhenPaid(document: ChargedDocument | null): ChargedDocument | null {
  const whenPaid = document && partOf(document)?.document?.whenPaid
  return whenPaid ? whenPaid(document) : document
}

export const paidAheadOf = (document: ChargedDocument | null): number =>
  roundCurrency((document?.paidAhead ?? []).reduce((sum, { amount }) => sum + amount, 0))

/** What a part has said about a sale before it is asked again. */
export const ownOf = (name: string, { document, partDiscounts }: Checkout): Own<unknown> => ({
  document: document?.part === name ? document : null,
  discount: partDiscounts[name] ?? [],
})
