/*
 * Writes a warranty claim and lets the stock follow it. saveWarranty first turns the form into a
 * row, so that a refused field ends the call before anything is written. Inside one durable step
 * it then stores the row, has putBack return the goods, and has countPartsOnce trim what all
 * claims of the same sale have returned together. Only afterwards are the catalog and the audit
 * told. The claim points to its sale either by id or, for another register's receipt, by number,
 * and the later steps rely on at most one of the two being filled.
 */
import { type Fields, idOf, isSet, numberOf, textOf } from '../../../../../common/fields'
import { largestAmount } from '../../../../../common/money'
import { afterCatalogChange } from '../../../../../main/catalog/after-change'
import { durably } from '../../../../../main/database/durable'
import { nextNumber } from '../../../../../main/database/next-number'
import { partWarranties } from '../../../../../main/database/schema/autoparts'
import { hostCopyOf } from '../../../../../main/database/schema/history-names'
import { statement } from '../../../../../main/database/statements'
import { insertRow, updateRow } from '../../../../../main/database/write-row'
import { now } from '../../../../../main/frame/clock'
import { FieldRefused } from '../../../../../main/frame/field-refusal'
import { state } from '../../../../../main/frame/state'
import { jsonText, shortText } from '../../../common/values'
import { itemQuantity } from '../../../common/workshop'
import { noteChange } from '../../audit'
import type { WarrantyRow } from '../../records'
import { knownId, reader } from '../given'
import { knownWarranty, type ListedWarranty } from './list'
import { putBack } from './put-back'
import { countPartsOnce, saleOfClaim } from './with-sale'

/**
 * Opens a claim for a part that came back, or writes how it goes on. Approved, and to be put back, the part is in the
 * stock again: once, however often the claim is saved afterwards.
 */
export function saveWarranty(form: Fields): { ok: true; warranty: ListedWarranty } {
  const stamp = now()
  // A form without an id opens a new claim; an id that no claim has is refused by knownWarranty
  // and doesn't open one.
  const existing = idOf(form.id) ? knownWarranty(form.id) : undefined
  const row = { ...writtenRow(form, existing, stamp), updated_at: stamp }
  const { db } = state
  const { id, moved } = durably(db, () => {
    // The protocol and the creation time are given at birth alone. movementKey is built from both,
    // so a later save that changed either would lose sight of the movements already made.
    const id = existing?.id ?? insertRow(db, partWarranties, { ...row, ...born(form, stamp) })
    if (existing) updateRow(db, partWarranties, id, row)
    // Read back from the table, because putBack has to judge the merged row and not what the form
    // happened to say.
    const claim = knownWarranty(id)
    const moved = putBack(claim, stamp)
    const sale = saleOfClaim(claim)
    // The row as it was before this save. A new claim has none and is compared with itself, so the
    // second count below is left out.
    const before = saleOfClaim(existing ?? claim)
    // Has to follow putBack, as countPartsOnce sees only claims that already carry
    // stock_returned_at. With one part sold and a claim for 100, putBack adds 100 and this takes
    // 99 away again.
    if (moved.length || before !== sale) moved.push(...countPartsOnce(sale, stamp))
    // Its part belongs to another receipt than it said, whose other claims have more room now.
    if (before !== sale) moved.push(...countPartsOnce(before, stamp))
    return { id, moved }
  })
  if (moved.length) afterCatalogChange({ ids: moved, reason: 'da devolução de produtos', source: 'warranty-returned' })
  // Read once more, since the claim inside the step was read before putBack stamped
  // stock_returned_at.
  const warranty = knownWarranty(id)
  noteChange('autoparts.warranty.saved', {
    id,
    protocol: warranty.protocol,
    status: warranty.status,
    productId: warranty.product_id,
    returnToStock: warranty.return_to_stock,
    exchangeBlocked: warranty.exchange_blocked,
  })
  return { ok: true, warranty }
}

/**
 * Takes the protocol that was typed, if no other claim has it, or else draws the next number.
 */
function born(form: Fields, stamp: string) {
  const given = shortText(form.protocol, 50)
  if (given && statement(state.db, 'SELECT 1 FROM autoparts_warranties WHERE protocol = ?').get(given))
    throw new Error(`Já existe uma garantia com o protocolo ${given}.`)
  return { protocol: given || nextNumber(partWarranties, 'GAR', stamp), created_at: stamp }
}

/**
 * A column that the form leaves out keeps its stored value, so a save with just an id and a status
 * is enough to approve. The row leaves out stock_returned_at on purpose of that rule: no save can
 * clear it and bring the part back twice.
 */
function writtenRow(form: Fields, existing: WarrantyRow | undefined, stamp: string): Partial<WarrantyRow> {
  const given = reader(form, existing)
  const linked = (column: keyof WarrantyRow, table: string, field: string, refusal: string) =>
    knownId(table, idOf(given(column)), field, refusal)
  const product_id = linked('product_id', 'products', 'productId', 'Produto não encontrado.')
  const defect_description = shortText(given('defect_description'), 3000)
  if (!product_id || !defect_description)
    throw new FieldRefused('Informe o produto e o defeito relatado.', product_id ? 'defectDescription' : 'productId')
  // Checked before itemQuantity makes it storable: "-2" is refused, while a claim that names no
  // quantity passes and is stored as 1.
  const quantity = numberOf(given('quantity'))
  if (quantity < 0 || quantity > largestAmount) throw new FieldRefused('Confira a quantidade.', 'quantity')
  return {
    product_id,
    defect_description,
    quantity: itemQuantity(quantity),
    ...saleOf(form, existing),
    customer_id: linked('customer_id', 'customers', 'customerId', 'Cliente não encontrado.'),
    customer_vehicle_id: linked(
      'customer_vehicle_id',
      'autoparts_customer_vehicles',
      'customerVehicleId',
      'Veículo do cliente não encontrado.',
    ),
    supplier_id: linked('supplier_id', 'suppliers', 'supplierId', 'Fornecedor não encontrado.'),
    inspection_notes: shortText(given('inspection_notes'), 3000),
    photos_json: jsonText(form.photos ?? given('photos_json')),
    documents_json: jsonText(form.documents ?? given('documents_json')),
    resolution: shortText(given('resolution'), 2000),
    status: shortText(given('status'), 40) || 'opened',
    return_to_stock: Number(isSet(given('return_to_stock'))),
    exchange_blocked: Number(isSet(given('exchange_blocked'))),
    block_reason: shortText(given('block_reason'), 1000),
    opened_at: shortText(given('opened_at'), 40) || stamp,
    closed_at: textOf(given('closed_at')) || null,
  }
}

type ClaimedSale = Pick<WarrantyRow, 'sale_id' | 'other_sale_number'>

/** The receipt tells a sale's number, and nobody at the counter knows its id. It may come from another register. */
function saleOf(form: Fields, existing: WarrantyRow | undefined): ClaimedSale {
  // A missing number means that the sale stays as it is; an empty one, further down, cuts the
  // claim loose from its sale. The other register's number survives only while there is no
  // sale_id.
  if (form.saleNumber === undefined) {
    const sale_id = knownId('sales', idOf(reader(form, existing)('sale_id')), 'saleNumber', 'Venda não encontrada.')
    return { sale_id, other_sale_number: (!sale_id && existing?.other_sale_number) || '' }
  }
  // Receipt numbers are compared in capitals, so one typed in small letters is found too.
  const number = textOf(form.saleNumber).toUpperCase()
  const saleIn = (table: string) =>
    statement<{ id: number }>(state.db, `SELECT id FROM ${table} WHERE number = ?`).get(number)
  // This computer's own sales go first. The copy of the Host's history is asked only when they
  // don't know the number, and then the number itself is kept, because the sale has no id here.
  const own = number ? saleIn('sales') : undefined
  if (own || !number) return { sale_id: own?.id ?? null, other_sale_number: '' }
  if (saleIn(hostCopyOf('sales'))) return { sale_id: null, other_sale_number: number }
  throw new FieldRefused(
    'Nenhuma venda conhecida neste computador tem esse número. Confira o cupom ou deixe o campo vazio.',
    'saleNumber',
  )
}
