import { currency } from '../../../common/money'
import { formatDate } from '../../shell/words/dates'
import { formatQuantity3 } from '../../shell/words/formats'
import { type QuoteDraft, type QuoteLine, quoteStatusText } from '../../shell/words/sale/quotes'

/* A quote may be open in two windows, and answers come while somebody types on. What was written here then goes on top
   of what is stored by now. */

type Part = { name: string; fields: readonly (keyof QuoteDraft)[]; say(draft: QuoteDraft): string }

/** What changes as one: another customer's phone number does not belong to this one. */
const parts: readonly Part[] = [
  {
    name: 'Cliente',
    fields: ['customerId', 'customerName', 'customerDocument', 'customerPhone', 'customerEmail'],
    say: draft =>
      [draft.customerName, draft.customerDocument, draft.customerPhone, draft.customerEmail]
        .filter(Boolean)
        .join(' • '),
  },
  { name: 'Título da proposta', fields: ['title'], say: draft => draft.title },
  { name: 'Status', fields: ['status'], say: draft => quoteStatusText(draft.status) },
  { name: 'Validade da proposta', fields: ['validUntil'], say: draft => formatDate(draft.validUntil) },
  {
    name: 'Desconto',
    fields: ['discountType', 'discountValue'],
    say: ({ discountType, discountValue }) =>
      discountType === 'percent' ? `${formatQuantity3(discountValue)}%` : currency(discountValue),
  },
  { name: 'Acréscimo / frete', fields: ['additional'], say: draft => currency(draft.additional) },
  { name: 'Observações da negociação', fields: ['notes'], say: draft => draft.notes },
  { name: 'Termos da proposta', fields: ['terms'], say: draft => draft.terms },
  { name: 'Veículo', fields: ['vehicleContext'], say: () => 'outro veículo' },
]

const lineFields = ['productId', 'description', 'notes', 'quantity', 'unit', 'listPrice', 'unitPrice'] as const

const alike = <Value extends object>(one: Value, other: Value, fields: readonly (keyof Value)[]): boolean =>
  fields.every(field => JSON.stringify(one[field]) === JSON.stringify(other[field]))

const sameLine = (one: QuoteLine | undefined, other: QuoteLine | undefined): boolean =>
  one && other ? alike(one, other, lineFields) : one === other

/** Whether anything was written since. */
export const isChanged = (loaded: QuoteDraft, draft: QuoteDraft): boolean =>
  !parts.every(({ fields }) => alike(loaded, draft, fields)) ||
  loaded.items.length !== draft.items.length ||
  !loaded.items.every((line, at) => line.id === draft.items[at]!.id && sameLine(line, draft.items[at]))

export type Merged = {
  draft: QuoteDraft
  /** What both have changed in different ways: the draft keeps its own, and these words say the other. */
  others: string[]
}

/** `draft` was written on `loaded`; meanwhile `stored` took its place. */
export function onTopOf(stored: QuoteDraft, loaded: QuoteDraft, draft: QuoteDraft): Merged {
  const others: string[] = []
  let merged = stored
  for (const { name, fields, say } of parts) {
    if (alike(loaded, draft, fields)) continue
    if (!alike(stored, loaded, fields) && !alike(stored, draft, fields))
      others.push(`${name}: ${say(stored) || 'vazio'}`)
    merged = { ...merged, ...Object.fromEntries(fields.map(field => [field, draft[field]])) }
  }
  return { draft: { ...merged, items: mergedLines(stored.items, loaded.items, draft.items, others) }, others }
}

/** The draft's lines in its order, those that another window added behind them. */
function mergedLines(
  stored: readonly QuoteLine[],
  loaded: readonly QuoteLine[],
  draft: readonly QuoteLine[],
  others: string[],
): QuoteLine[] {
  const lineIn = (lines: readonly QuoteLine[], id: string) => lines.find(line => line.id === id)
  const kept = draft.flatMap(line => {
    const [before, now] = [lineIn(loaded, line.id), lineIn(stored, line.id)]
    if (sameLine(line, before)) return now ?? []
    if (before && !sameLine(now, before) && !sameLine(now, line))
      others.push(now ? `Item: ${lineText(now)}` : `Item retirado: ${before.description}`)
    return line
  })
  const more = stored.filter(line => {
    if (lineIn(draft, line.id)) return false
    const before = lineIn(loaded, line.id)
    if (before && !sameLine(line, before)) others.push(`Item: ${lineText(line)}`)
    return !before || !sameLine(line, before)
  })
  return [...kept, ...more]
}

const lineText = ({ description, quantity, unit, unitPrice, notes }: QuoteLine): string =>
  [`${description}, ${formatQuantity3(quantity)} ${unit} × ${currency(unitPrice)}`, notes].filter(Boolean).join(' • ')
