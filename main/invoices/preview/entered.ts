/*
 * Works out from the books what was decided when an invoice was entered, so that a correction can
 * begin with it. One part answers for a single line, the other for the whole invoice: its
 * supplier, its stock and how it is paid. The answers are derived from stored rows, counts and
 * bills, and nothing is written.
 */
import { calendarDay } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import { recordOf, storedRecord } from '../../../common/json'
import { isPaid } from '../../../common/purchasing/paid'
import type { EarlierEntry, EnteredDecisions, EnteredInvoice } from '../../../common/purchasing/review'
import type { accounts } from '../../database/schema/finance'
import type { purchases } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { EarlierEntryLine } from '../entry/earlier-lines'

/** What was decided about a line, from what the books say of it: corrections are part of that. */
export function enteredDecisions(line: EarlierEntryLine): EnteredDecisions {
  // A line without an item number, or with 0, did not come from a file. It gets neither the
  // supplier's names nor a decision on packages.
  const isTyped = !line.source_item_number
  return {
    unit: textOf(line.unit),
    quantity: line.quantity,
    unitCost: line.unit_cost,
    updateStock: line.update_stock === 1,
    ...(!isTyped && { named: namesOf(line), packages: packagesOf(line) }),
  }
}

function namesOf({ description, variant_name: size, supplier_product_code, barcode }: EarlierEntryLine) {
  // Takes the variant's name off the description again: "Biscoito • Morango" with the variant
  // "Morango" gives "Biscoito". A description that ends otherwise stays whole.
  const ending = ` • ${size}`
  return {
    description: size && description.endsWith(ending) ? description.slice(0, -ending.length) : description,
    productCode: textOf(supplier_product_code),
    barcode: textOf(barcode),
  }
}

function packagesOf({ fiscal_data_json }: EarlierEntryLine): EnteredDecisions['packages'] {
  const stored = recordOf(storedRecord(fiscal_data_json).packageConversion)
  const { decision, saleMode, conversionFactor, salePackageUnit } = stored
  // Anything but these two words counts as no decision, which also covers lines stored without
  // one.
  if (decision !== 'convert' && decision !== 'keep') return undefined
  // A factor that is missing, 0 or no number becomes 1, which leaves quantities as they are.
  return {
    packageDecision: decision,
    packageSaleMode: saleMode === 'combo' || saleMode === 'fraction' ? saleMode : '',
    conversionFactor: Number(conversionFactor) || 1,
    salePackageUnit: textOf(salePackageUnit),
  }
}

type Purchase = Pick<RowOf<typeof purchases>, 'id' | 'supplier_id' | 'payment_terms'> & {
  /** Of its lines: how many, how many with a product, from a file, and in the stock. */
  lines: number
  linked: number
  numbered: number
  stocked: number
}

/** What was decided about the invoice as a whole. Nothing where an older version kept no lines. */
export function enteredInvoice(earlier: EarlierEntry | null): (EnteredInvoice & { supplierId: number | null }) | null {
  // `count` skips nulls and `nullif` turns 0 into null, so lines with 0 are not counted as
  // numbered or stocked. The left join keeps a purchase that has no lines, with counts of 0.
  const purchase = statement<Purchase>(
    state.db,
    `SELECT p.id, p.supplier_id, p.payment_terms, count(i.id) AS lines, count(i.product_id) AS linked,
       count(nullif(i.source_item_number, 0)) AS numbered, count(nullif(i.update_stock, 0)) AS stocked
     FROM purchases p LEFT JOIN purchase_items i ON i.purchase_id = p.id WHERE p.id = ? GROUP BY p.id`,
  ).get(earlier?.purchaseId ?? 0)
  if (!purchase?.lines) return null
  const { supplier_id: supplierId, lines, linked, numbered, stocked } = purchase
  // With 3 lines from a file of which 2 have a product, `createProducts` is false; where no line
  // came from a file it is true. A missing supplier is a decision just for an invoice with lines
  // from a file.
  return {
    supplierId,
    createProducts: !numbered || linked === lines,
    updateStock: stocked > 0,
    withoutSupplier: numbered > 0 && !supplierId,
    negotiation: negotiationOf(purchase),
  }
}

type Bill = Pick<RowOf<typeof accounts>, 'type' | 'amount' | 'due_date' | 'status' | 'paid_amount' | 'payment_method'>

function negotiationOf({ id, payment_terms }: Purchase): EnteredInvoice['negotiation'] {
  // Deleted bills are left out. The order matters: the first bill gives the type and payment
  // method, and the place in the list becomes the number of the instalment.
  const bills = statement<Bill>(
    state.db,
    `SELECT type, amount, due_date, status, paid_amount, payment_method FROM accounts
     WHERE purchase_id = ? AND COALESCE(deleted_at, '') = '' ORDER BY due_date, id`,
  ).all(id)
  // Spreading an empty text adds nothing, so the field is absent rather than empty.
  const terms = textOf(payment_terms) && { paymentTerms: textOf(payment_terms) }
  const [first] = bills
  if (!first) return { financialMode: 'none', ...terms }
  // A single open bill makes the whole purchase payable, even if the others are paid.
  return {
    financialMode: first.type === 'receivable' ? 'receivable' : bills.every(isPaid) ? 'paid' : 'payable',
    financialInstallments: bills.map(({ due_date, amount }, place) => {
      return { number: String(place + 1), dueDate: calendarDay(due_date), amount }
    }),
    ...terms,
    ...(textOf(first.payment_method) && { paymentMethod: textOf(first.payment_method) }),
  }
}
