import { isPackageReviewed } from './model/counted'
import { questionOf } from './model/destination'
import type { InvoiceReviewItem } from './model/line'
import type { InvoiceReview } from './model/review'

export type Section = 'asked' | 'unknown' | 'known'

/** Where a line stands. Said once, when the invoice is opened: nothing moves away from the one who works on it. */
export function sectionOf(line: InvoiceReviewItem): Section {
  if (questionOf(line, true) || line.item.packageConversion) return 'asked'
  return line.goods ? 'known' : 'unknown'
}

/** The lines that somebody still has to decide about, and how many it were. */
export function decisionsOf({ lines, updateStock }: InvoiceReview) {
  const open = lines.filter(line => questionOf(line, updateStock))
  const decided = lines.filter(
    line => line.enabled && (isPackageReviewed(line) || line.newProduct) && !open.includes(line),
  )
  return { open, total: open.length + decided.length }
}

export type Decisions = ReturnType<typeof decisionsOf>
