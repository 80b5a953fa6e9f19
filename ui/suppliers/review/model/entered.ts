import { countedLine, isPackageReviewed, withQuantity, withUnitCost } from './counted'
import type { InvoiceReviewItem } from './line'

/** A line of an invoice that is there already begins with what was decided about it, whatever the file says anew. */
export function asEntered(line: InvoiceReviewItem): InvoiceReviewItem {
  const { entered } = line.item
  if (!entered) return entered === null ? { ...line, enabled: false } : line
  const { unit, quantity, unitCost, updateStock, named, packages } = entered
  const decided: InvoiceReviewItem = { ...line, updateStock, ...named }
  if (packages) Object.assign(decided, { packageReviewEnabled: true, ...packages })
  // Its product is sold closed and loose only since: its boxes change nothing about that.
  else if (isPackageReviewed(decided)) decided.packageDecision = 'keep'
  const counted = countedLine(decided).unit === unit ? decided : { ...decided, unit }
  return withUnitCost(withQuantity(counted, quantity), unitCost)
}

/** Whether it enters with other figures than the file has. */
export const hasOwnFigures = ({ quantity, costTotal }: InvoiceReviewItem): boolean =>
  quantity !== null || costTotal !== null
