/*
 * Saves the technical data of one part. The record is brought into columns first, many of them
 * known by two names, and small helpers choose and tidy the values. saveTechnicalData then checks
 * the part, writes the row with a new time stamp, notes the change, tells the rest of the catalog
 * and returns the part read anew.
 */
import { type Fields, idOf, isSet, positive, textOf } from '../../../../common/fields'
import { soundAmount } from '../../../../common/money'
import { afterCatalogChange } from '../../../../main/catalog/after-change'
import { productById } from '../../../../main/catalog/product-rows'
import { products } from '../../../../main/database/schema/catalog'
import { updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { jsonText, shortText, wholeNumber } from '../../common/values'
import { noteChange } from '../audit'
import type { ProductRow } from '../records'

/** The names by which a record may call a column: the page's own and the stored one. */
const filled = (record: Fields, ...names: string[]) => names.map(name => record[name]).find(Boolean)
/**
 * Unlike filled, it lets 0, false and an empty text count as said: with warrantyMonths 0 and
 * warranty_months 12 it gives 0, where filled would go on to 12. So a number or a switch can be
 * set back.
 */
const given = (record: Fields, ...names: string[]) =>
  names.map(name => record[name]).find(value => value !== undefined && value !== null)

/**
 * The first code of the list is the fallback, so its order matters: a missing or unknown condition
 * becomes new, a line status active.
 */
const oneOf = (value: unknown, known: readonly string[]): string =>
  known.find(code => code === textOf(value)) ?? known[0]!

const amount = (value: unknown) => soundAmount(positive(value))

/** Every technical column of a part. What a record doesn't name is empty: whoever changes one sends them all. */
const technicalColumns = (record: Fields) => ({
  part_number: shortText(filled(record, 'partNumber', 'part_number'), 120),
  manufacturer_code: shortText(filled(record, 'manufacturerCode', 'manufacturer_code'), 120),
  oem_code: shortText(filled(record, 'oemCode', 'oem_code'), 180),
  cross_reference: shortText(filled(record, 'crossReference', 'cross_reference'), 1200),
  warranty_months: wholeNumber(given(record, 'warrantyMonths', 'warranty_months')),
  warranty_days: wholeNumber(given(record, 'warrantyDays', 'warranty_days')),
  short_description: shortText(filled(record, 'shortDescription', 'short_description'), 500),
  manufacturer: shortText(record.manufacturer, 160),
  subcategory: shortText(record.subcategory, 160),
  wholesale_price: amount(given(record, 'wholesalePrice', 'wholesale_price')),
  reserved_stock: amount(given(record, 'reservedStock', 'reserved_stock')),
  product_condition: oneOf(filled(record, 'productCondition', 'product_condition'), ['new', 'remanufactured', 'used']),
  allow_fractional: Number(isSet(given(record, 'allowFractional', 'allow_fractional'))),
  technical_notes: shortText(filled(record, 'technicalNotes', 'technical_notes'), 3000),
  serial_tracking: Number(isSet(given(record, 'serialTracking', 'serial_tracking'))),
  line_status: oneOf(filled(record, 'lineStatus', 'line_status'), ['active', 'inactive', 'discontinued']),
  taxable_unit: shortText(filled(record, 'taxableUnit', 'taxable_unit'), 20).toUpperCase(),
  fiscal_benefit_code: shortText(filled(record, 'fiscalBenefitCode', 'fiscal_benefit_code'), 80),
  pis_code: shortText(filled(record, 'pisCode', 'pis_code'), 20),
  cofins_code: shortText(filled(record, 'cofinsCode', 'cofins_code'), 20),
  ipi_code: shortText(filled(record, 'ipiCode', 'ipi_code'), 20),
  tax_rules_json: jsonText(filled(record, 'taxRules', 'tax_rules_json'), '{}'),
  photos_json: jsonText(filled(record, 'photos', 'photos_json')),
})

export function saveTechnicalData(record: Fields): { ok: true; product: ProductRow } {
  // A productId of 0 or an empty one falls back to id.
  const productId = idOf(record.productId || record.id)
  if (!productId) throw new Error('Produto inválido.')
  // Tested before the write, so that an unknown id leaves no note and sets off nothing in the
  // catalog.
  if (!productById(productId)) throw new Error('Produto não encontrado.')
  updateRow(state.db, products, productId, { ...technicalColumns(record), updated_at: now() })
  noteChange('autoparts.product.metadata_saved', { productId })
  // Stands after the write, so that whatever reads the part in answer finds the new values.
  afterCatalogChange({ ids: [productId], reason: 'da edição do produto', source: 'autoparts-technical-data' })
  // Read again, not built from the record, so the caller sees texts and amounts as they were
  // stored.
  return { ok: true, product: productById(productId)! }
}
