/*
 * Turns the state of a closing and a cash difference into words and colours, so that screens
 * describe them alike. A closing is first reduced to one lower-case state, from which its label,
 * tone and reviewed check can be taken; the difference is judged separately, by its sign in cents.
 */
import { currency, toCents } from '../../../common/money'
import { isReviewedClosing } from '../../../common/selling/cash'
import type { NoticeType } from '../../shell/kit/notices/Notice'
import { labelOf } from '../../shell/words/labels'

/**
 * All fields are optional because closings name their state differently. The first one with text
 * wins, in the order review, cash, general.
 */
type Closing = { review_status?: string | null; cash_status?: string | null; status?: string | null }

/** How far the checking of a closing is, of this till or of another. */
export const reviewStateOf = (closing: Closing): string =>
  [closing.review_status, closing.cash_status, closing.status]
    .map(state =>
      String(state ?? '')
        .trim()
        .toLowerCase(),
    )
    .find(Boolean) ?? ''

export const isReviewed = (closing: Closing): boolean => isReviewedClosing(reviewStateOf(closing))

const labels = {
  reviewed: 'Conferido',
  approved: 'Conferido',
  divergent: 'Conferido com divergência',
  pending_review: 'Aguardando conferência',
  open: 'Em operação',
}
/**
 * A state without an entry, such as pending_review, gets the warning tone.
 */
const tones: Record<string, NoticeType> = {
  reviewed: 'success',
  approved: 'success',
  divergent: 'error',
  open: 'info',
}

export const cashReviewStatusLabel = (state: string | null | undefined): string =>
  labelOf(labels, String(state ?? '').toLowerCase()) ?? 'Pendente'
export const reviewTone = (state: string | null | undefined): NoticeType => tones[String(state ?? '')] ?? 'warning'

/** A difference in words: nothing, missing money, or too much of it. */
export function cashDifferenceVerdict(difference: number): { label: string; tone: NoticeType } {
  const cents = toCents(difference)
  if (!cents) return { label: 'VALOR CONFERE', tone: 'success' }
  // The sign is dropped because the word already carries it: -0.01 reads as FALTA with 0,01.
  const amount = currency(Math.abs(difference))
  return cents < 0 ? { label: `FALTA ${amount}`, tone: 'error' } : { label: `SOBRA ${amount}`, tone: 'warning' }
}
