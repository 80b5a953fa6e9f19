import { type Fields, textOf } from '../../../common/fields'
import { foldWords } from '../../shell/words/formats'
import type { EditedProduct } from '../editor/product'

/** What a lookup wrote into the product, so that it can be taken back. The product carries it until it is saved. */
export type AppliedBarcodeLookup = {
  /** The barcode that it was made for. */
  code: string
  fields: Record<string, { before: unknown; after: unknown }>
  /** What was added to the notes. */
  note: string
}

type Category = { name: string; parent_id?: number | null }

const filled = ['name', 'brand', 'category', 'image_path', 'ncm', 'cest'] as const

const appliedOf = (draft: EditedProduct) => draft._barcode_lookup as AppliedBarcodeLookup | undefined

const withoutNote = (notes: unknown, note: string) => (note ? textOf(notes).replace(note, '').trim() : textOf(notes))
const withNote = (notes: string, note: string) =>
  !note || notes.includes(note) ? notes : [notes, note].filter(Boolean).join('\n')

/** Fills what nobody has filled in: what somebody typed stays. */
export function applyBarcodeLookup(
  draft: EditedProduct,
  found: Fields,
  categories: readonly Category[],
): EditedProduct {
  const code = textOf(draft.barcode)
  const previous = appliedOf(draft)
  const known = previous?.code === code ? previous : undefined
  const fields: AppliedBarcodeLookup['fields'] = { ...known?.fields }
  const next: Record<string, unknown> = { ...draft }
  for (const field of filled) {
    let value = textOf(found[field])
    if (field === 'category') {
      value = value.slice(0, 100)
      const own = categories.find(({ name, parent_id }) => !parent_id && foldWords(name) === foldWords(value))
      value = own?.name ?? value
    }
    const now = draft[field]
    const free =
      !textOf(now) ||
      (fields[field] && now === fields[field].after) ||
      (field === 'category' && foldWords(now) === 'geral')
    if (!value || !free) continue
    fields[field] = { before: fields[field] ? fields[field].before : now, after: value }
    next[field] = value
  }
  if (next.category !== draft.category) next.subcategory = ''
  const quantity = textOf(found.quantity)
  const note = [quantity && `Embalagem: ${quantity}`, textOf(found.attribution)].filter(Boolean).join('\n')
  next.notes = withNote(withoutNote(draft.notes, known?.note ?? ''), note)
  return { ...next, _barcode_lookup: { code, fields, note } }
}

/** With another barcode the product is as it was before the lookup, but for what somebody edited since. */
export function undoAutoFill(draft: EditedProduct): EditedProduct {
  const { _barcode_lookup: _, ...rest } = draft
  const applied = appliedOf(draft)
  if (!applied || applied.code === textOf(draft.barcode)) return draft
  const back = Object.entries(applied.fields).filter(([field, { after }]) => draft[field] === after)
  const fields = Object.fromEntries(back.map(([field, { before }]) => [field, before ?? '']))
  return {
    ...rest,
    ...fields,
    ...('category' in fields && fields.category !== draft.category && { subcategory: '' }),
    notes: withoutNote(draft.notes, applied.note),
  }
}

/** Takes one of the found titles or photos, and remembers what stood there. */
export function chooseFound(
  draft: EditedProduct,
  field: 'name' | 'image_path',
  value: string,
  attribution: string,
): EditedProduct {
  const code = textOf(draft.barcode)
  const applied = appliedOf(draft)
  const known = applied?.code === code ? applied : { code, fields: {}, note: '' }
  const before = known.fields[field] ? known.fields[field].before : draft[field]
  return {
    ...draft,
    [field]: value,
    notes: withNote(textOf(draft.notes), attribution),
    _barcode_lookup: { ...known, fields: { ...known.fields, [field]: { before, after: value } } },
  }
}

/** A scanner reads whole codes; of what is typed only these lengths are worth asking for. */
export const isWholeGtin = (code: string): boolean => /^(\d{8}|\d{12,14})$/.test(code)

/**
 * "Queijo minas" and "Coca 2 L" were meant as names, and so was "Pé " on its way to "Pé de moleque". A code that has letters
 * has figures, too, and no blanks.
 */
export const isName = (typed: string): boolean =>
  /^\p{L}+\s\D*$/u.test(typed) || (/\p{L}{3}/u.test(typed) && (/\S\s/.test(typed) || !/\d/.test(typed)))
