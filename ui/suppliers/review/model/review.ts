/*
 * Turns a read invoice into the editable state of its review, and that state back into the request
 * the import reads. reviewOf builds the start from the payload, the known products and the day;
 * withForAll then rewrites one line for a change meant for many. At the end importRequest flattens
 * the choices and the negotiation into one object and has overrideOf make an entry for each line,
 * disabled ones included. Nothing is written into the review or line that is passed in: changed
 * state is a new object.
 */
import { normalizeUnit } from '../../../../common/catalog/units'
import { textOf } from '../../../../common/fields'
import { roundTo } from '../../../../common/pricing/rounding'
import { priceIn } from '../../../../common/purchasing/counted-goods'
import type {
  InvoiceImportRequest,
  InvoiceLineOverride,
  Negotiation,
  SupplierMode,
} from '../../../../common/purchasing/import'
import type { InvoiceReviewPayload } from '../../../../common/purchasing/review'
import {
  contentOf,
  costAdjustmentPercent,
  countedLine,
  isPackageReviewed,
  packageNameOf,
  withUnitCost,
} from './counted'
import { asEntered } from './entered'
import { categoryOf, type InvoiceReviewItem, initInvoiceReviewItem, type KnownProducts, productOf } from './line'
import { negotiationOf } from './negotiation'
import { comboOf, pricesOf, sellsLoose } from './prices'

/** Everything that is decided about an invoice before it enters. */
export type InvoiceReview = {
  /**
   * In the order of the invoice's items. decisionsOf pairs them with their sections by position,
   * so lines must not be reordered or dropped; one that is not wanted is disabled instead.
   */
  lines: readonly InvoiceReviewItem[]
  /**
   * 'auto' cannot occur here: reviewOf has already settled it into one of the three definite
   * modes.
   */
  supplierMode: Exclude<SupplierMode, 'auto'>
  supplierId: number | null
  createProducts: boolean
  updateStock: boolean
  updateSupplier: boolean
  updateFiscalData: boolean
  negotiation: Negotiation
}

/** A new invoice begins as its file tells it, one that is there already as it was entered. */
export function reviewOf(
  { invoice, matchedSupplier, entered }: InvoiceReviewPayload,
  products: KnownProducts,
  today: string,
): InvoiceReview {
  // An earlier entry without supplier outweighs a match: the mode becomes 'none' and the id null.
  // Otherwise a match gives 'existing' with its id, and no match gives 'create'.
  const supplier = entered?.withoutSupplier ? null : matchedSupplier
  // Only a missing value falls back to true; a false from the earlier entry stays false.
  const updateStock = entered?.updateStock ?? true
  // The line is first built from the file and the products, then asEntered works on that result,
  // so this nesting cannot be turned around.
  const lines = invoice.items.map(item => asEntered(initInvoiceReviewItem(item, products)))
  return {
    // Where no line was to move stock, that was said once for all of them.
    lines: updateStock ? lines : lines.map(line => ({ ...line, updateStock: true })),
    supplierMode: supplier ? 'existing' : entered?.withoutSupplier ? 'none' : 'create',
    supplierId: supplier?.id ?? null,
    createProducts: entered?.createProducts ?? true,
    updateStock,
    updateSupplier: true,
    updateFiscalData: true,
    negotiation: { ...negotiationOf(invoice, today), ...entered?.negotiation },
  }
}

/** Costs and prices for all lines at once, in percent; a category where one is named. */
type ForAllLines = { category: string; costAdjustment: number; margin: number }

/**
 * The margin is a markup on the cost, not a share of the price. With an original unit cost of 10,
 * an adjustment of 10 and a margin of 50, the cost becomes 11 and priceIn gets 16.5. An adjustment
 * of 0 hands withUnitCost null instead of a number, and a blank category keeps the line's own. The
 * stored cost is rounded to six places, while the price is worked out from the unrounded one.
 */
export function withForAll(line: InvoiceReviewItem, { category, costAdjustment, margin }: ForAllLines) {
  const { unit, originalUnitCost } = countedLine(line)
  const unitCost = originalUnitCost * (1 + costAdjustment / 100)
  return {
    ...withUnitCost(line, costAdjustment ? roundTo(unitCost, 6) : null),
    category: textOf(category) || line.category,
    // The price follows the cost, and that is the cost of what the line is counted in now.
    salePrice: { amount: priceIn(unit, unitCost * (1 + margin / 100)), perPackage: !sellsLoose(line) },
  }
}

/**
 * Any count above 0 makes importRequest allow a partial import.
 */
export const leftOut = ({ lines }: InvoiceReview): number => lines.filter(({ enabled }) => !enabled).length

/**
 * The payload's duplicate alone decides about replacing: anything but null sets replaceExisting.
 * Payables are created unless the financial mode is 'none'. The keys written after the two spreads
 * win over equal names within them.
 */
export function importRequest(
  { filePath, duplicate }: InvoiceReviewPayload,
  review: InvoiceReview,
  withFashion: boolean,
): InvoiceImportRequest {
  // Lines and negotiation are taken out so that neither goes along in its nested form with the
  // other choices.
  const { lines, negotiation, ...choices } = review
  return {
    ...choices,
    ...negotiation,
    filePath,
    replaceExisting: duplicate !== null,
    allowPartialImport: leftOut(review) > 0,
    createPayables: negotiation.financialMode !== 'none',
    itemOverrides: lines.map(line => overrideOf(line, withFashion)),
  }
}

/** A line as the import reads it. Emptied and untouched fields are sent as nothing, never as 0. */
export function overrideOf(line: InvoiceReviewItem, withFashion: boolean): InvoiceLineOverride {
  // A line without goods sends null for product and variant. A category is always sent, but
  // updateCategory is true only where the line has one of its own.
  const { item, goods, description } = line
  // Its fields are spread into the override and also feed saleUnit, unitChanged and the adjustment
  // percent, so these all speak of the same counting. The file's unit is normalized before the
  // comparison.
  const counted = countedLine(line)
  // Without a reviewed package the decision goes out as 'not_applicable' and the factor as 1,
  // whatever the line still holds from earlier choices.
  const reviewed = isPackageReviewed(line)
  // Outside combo mode no combo is looked up: its product id is null and the name is the one on
  // the line. A price that is null is sent as null together with its preserve flag.
  const combo = line.packageSaleMode === 'combo' ? comboOf(line) : undefined
  return {
    index: item.sourceIndex,
    enabled: line.enabled,
    productId: goods?.productId ?? null,
    newProduct: line.newProduct,
    variantId: goods?.variantId || null,
    description,
    productCode: line.productCode,
    ean: line.barcode,
    updateStock: line.updateStock,
    updateName: textOf(description) !== item.description,
    category: categoryOf(line),
    updateCategory: line.category !== null,
    ...counted,
    costAdjustmentPercent: costAdjustmentPercent(counted),
    saleUnit: counted.unit,
    unitChanged: counted.unit !== normalizeUnit(item.unit),
    matchedProductUnit: textOf(productOf(line)?.unit),
    packageReviewEnabled: reviewed,
    packageDecision: reviewed ? line.packageDecision : 'not_applicable',
    packageSaleMode: line.packageSaleMode,
    conversionFactor: reviewed ? contentOf(line) : 1,
    salePackageUnit: packageNameOf(line),
    comboName: combo?.name ?? line.comboName,
    comboProductId: combo?.id ?? null,
    salePrice: line.salePrice && pricesOf(line).unitPrice,
    preserveUnitPrice: line.salePrice === null,
    salePackagePrice: line.salePackagePrice,
    preservePackagePrice: line.salePackagePrice === null,
    creditPrice: line.creditPrice,
    newFashionVariant: withFashion && line.newFashionVariant,
    createFashionVariant: withFashion,
    fashionSize: withFashion ? line.fashionSize : '',
    fashionColor: withFashion ? line.fashionColor : '',
    fashionCollection: withFashion ? line.fashionCollection : '',
    fashionGender: withFashion ? line.fashionGender : '',
  }
}
