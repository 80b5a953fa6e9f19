import { normalizeUnit } from '../../../../common/catalog/units'
import { textOf } from '../../../../common/fields'
import { looseUnit, measureFactor, soldBothWays } from '../../../../common/purchasing/counted-goods'
import { countedLine, isPackageReviewed } from './counted'
import { type InvoiceReviewItem, productOf } from './line'
import { comboOf } from './prices'

type Decision = InvoiceReviewItem['packageDecision']

/** The unit that was chosen for the packages is none for what is in them, and the other way round. */
const fits = (unit: string, decision: Decision): boolean =>
  decision === '' || (looseUnit(unit) !== unit) === (decision === 'keep')

/** Opens the packages of a line, leaves them closed, or asks again. */
export function applyInvoicePackageDecision(
  line: InvoiceReviewItem,
  decision: Decision,
  change: Partial<InvoiceReviewItem> = {},
): InvoiceReviewItem {
  const next: InvoiceReviewItem = {
    ...line,
    unit: fits(line.unit, decision) ? line.unit : '',
    quantity: null,
    packageReviewEnabled: true,
    packageDecision: decision,
    ...change,
  }
  // What is sold closed and loose already goes on being sold so.
  if (decision === 'convert' && !next.packageSaleMode && soldBothWays(productOf(line)))
    next.packageSaleMode = 'fraction'
  return next
}

/** The line enters as the invoice counts it, in the product's own unit. */
export const withoutPackageReview = (line: InvoiceReviewItem): InvoiceReviewItem => ({
  ...applyInvoicePackageDecision(line, ''),
  packageReviewEnabled: false,
  packageSaleMode: '',
  unit: normalizeUnit(productOf(line)?.unit, ''),
})

/** Counts a line in another unit: grams for kilos at once, anything else once somebody has said what one package holds. */
export function changeLineUnit(line: InvoiceReviewItem, unit: string): InvoiceReviewItem {
  const invoiced = normalizeUnit(line.item.unit)
  if (unit !== invoiced && !measureFactor(invoiced, unit)) return applyInvoicePackageDecision(line, '', { unit })
  const next = { ...withoutPackageReview(line), unit }
  const { salePrice } = line
  const factor = measureFactor(countedLine(line).unit, unit) ?? 1
  return { ...next, salePrice: salePrice && { ...salePrice, amount: salePrice.amount / factor } }
}

/** Why the packages of a line cannot enter yet; nothing when they can. */
export function packageQuestion(line: InvoiceReviewItem): 'package' | 'sale' | 'combo' | '' {
  if (!isPackageReviewed(line)) return ''
  if (!line.packageDecision) return 'package'
  if (line.packageDecision === 'keep') return ''
  if (!line.packageSaleMode) return 'sale'
  return line.packageSaleMode === 'combo' && !textOf(line.comboName) && !comboOf(line) ? 'combo' : ''
}
