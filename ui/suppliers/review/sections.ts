import { isPackageReviewed } from './model/counted'
import { questionOf } from './model/destination'
import type { InvoiceReviewItem } from './model/line'
import type { InvoiceReview } from './model/review'

export type Section = 'asked' | 'packages' | 'unknown' | 'known'

/** Where a line stands. Said once, when the invoice is opened: nothing moves away from the one who works on it. */
export function sectionOf(line: InvoiceReviewItem): Section {
  if (questionOf(line, true)) return 'asked'
  if (line.item.packageConversion) return 'packages'
  return line.goods ? 'known' : 'unknown'
}

/** The lines that somebody still has to decide about, and how many it are with the decided ones. */
export function decisionsOf({ lines, updateStock }: InvoiceReview, sections: readonly Section[] = []) {
  const open = lines.filter(line => questionOf(line, updateStock))
  const all = lines.filter(
    (line, at) => line.enabled && (sections[at] === 'asked' || isPackageReviewed(line) || open.includes(line)),
  )
  return { open, total: all.length }
}

export type Decisions = ReturnType<typeof decisionsOf>
