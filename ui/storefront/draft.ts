import type { Fields } from '../../common/fields'

/** A record under the hands of one person: as it was heard last, and over it what was edited here and is not saved. */
export type Draft = { readonly known: Fields; readonly edits: Fields }

export const emptyDraft: Draft = { known: {}, edits: {} }

export const shownOf = ({ known, edits }: Draft): Fields => ({ ...known, ...edits })

export const isEdited = ({ edits }: Draft): boolean => Object.keys(edits).length > 0

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

/** Back to what is known, it is no edit. */
export function withEdit({ known, edits }: Draft, field: string, value: unknown): Draft {
  const { [field]: _, ...others } = edits
  return { known, edits: isSame(known[field], value) ? others : { ...others, [field]: value } }
}

/** What somebody else changed shows at once; what is being edited here stays. */
export const withNews = ({ known, edits }: Draft, news: Fields): Draft => ({ known: { ...known, ...news }, edits })

/** What was typed after `sent` went out is still to be saved. */
export const afterSave = ({ known, edits }: Draft, sent: Fields, answer: Fields): Draft => ({
  known: { ...known, ...sent, ...answer },
  edits: Object.fromEntries(
    Object.entries(edits).filter(([field, value]) => !(field in sent) || !isSame(value, sent[field])),
  ),
})
