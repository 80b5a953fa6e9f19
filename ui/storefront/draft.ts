import type { Fields } from '../../common/fields'
import { isChanged } from '../shell/kit/record/record'

/**
 * A record under the hands of one person: as it was heard last, what is on its way to be saved, and what was edited since.
 * Each lies over the one before.
 */
export type Draft = { readonly known: Fields; readonly sent: Fields; readonly edits: Fields }

export const emptyDraft: Draft = { known: {}, sent: {}, edits: {} }

export const shownOf = ({ known, sent, edits }: Draft): Fields => ({ ...known, ...sent, ...edits })

export const isUnsaved = ({ sent, edits }: Draft): boolean => Object.keys({ ...sent, ...edits }).length > 0

export const isChangedIn = ({ sent, edits }: Draft, field: string): boolean => field in edits || field in sent

/** Back to what it was, it is no edit. */
export function withEdit(draft: Draft, field: string, value: unknown): Draft {
  const { [field]: _, ...others } = draft.edits
  const before = { ...draft.known, ...draft.sent }[field]
  return { ...draft, edits: isChanged(value, before) ? { ...others, [field]: value } : others }
}

/** What somebody else changed shows at once; what is being edited here stays. */
export const withNews = (draft: Draft, news: Fields): Draft => ({ ...draft, known: { ...draft.known, ...news } })

export const sending = ({ known, sent, edits }: Draft): Draft => ({ known, sent: { ...sent, ...edits }, edits: {} })

export const saved = ({ known, sent, edits }: Draft, answer: Fields): Draft => ({
  ...{ known: { ...known, ...sent, ...answer }, sent: {} },
  edits,
})

export const notSaved = ({ known, sent, edits }: Draft): Draft => ({ known, sent: {}, edits: { ...sent, ...edits } })
