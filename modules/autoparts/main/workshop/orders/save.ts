/*
 * Creates or updates a workshop order from a form and answers with the order as it was stored.
 * saveOrder first finds the existing row, if the form has an id, and lets writtenRow check and
 * shape the columns against form, old row, customer and vehicle. Only then does it write, within
 * durably, and the audit note follows last. Order number and creation time are set on insert
 * alone, so an update cannot change them.
 */
import { type Fields, idOf, listOf, positive, textOf } from '../../../../../common/fields'
import { customerById } from '../../../../../main/customers/save'
import { durably } from '../../../../../main/database/durable'
import { nextNumber } from '../../../../../main/database/next-number'
import { workshopOrders } from '../../../../../main/database/schema/autoparts'
import { statement } from '../../../../../main/database/statements'
import { insertRow, updateRow } from '../../../../../main/database/write-row'
import { now } from '../../../../../main/frame/clock'
import { FieldRefused } from '../../../../../main/frame/field-refusal'
import { state } from '../../../../../main/frame/state'
import { plateOf } from '../../../common/plate'
import { jsonText, shortText, wholeNumber } from '../../../common/values'
import { customerVehicleLabel } from '../../../common/vehicle'
import { isSoundItem, orderItems, orderTotals } from '../../../common/workshop'
import { noteChange } from '../../audit'
import type { CustomerVehicleRow, WorkshopOrderRow } from '../../records'
import { knownId, reader } from '../given'
import { knownOrder, type ListedOrder } from './list'

/** Takes a vehicle in, or writes what happened to it since. An order moves no stock and is no sale. */
export function saveOrder(form: Fields): { ok: true; order: ListedOrder } {
  // Taken once, so that a new order has the same time for its creation and its last change.
  const stamp = now()
  const existing = idOf(form.id) ? knownOrder(form) : undefined
  // Built before the write begins: a refused field throws while the table is still untouched.
  const row = { ...writtenRow(form, existing), updated_at: stamp }
  const { db } = state
  const id = durably(db, () => {
    if (existing) {
      updateRow(db, workshopOrders, existing.id, row)
      return existing.id
    }
    // A typed number wins, cut to 40 characters; without one, nextNumber supplies it. Checking and
    // inserting stay in one callback, so keep them together.
    const order_number =
      freeNumber(shortText(form.orderNumber || form.order_number, 40)) || nextNumber(workshopOrders, 'OS', stamp)
    return insertRow(db, workshopOrders, { ...row, order_number, created_at: stamp })
  })
  // Read back, because the row above lacks the order number and, on an update, may not hold all
  // that the table does.
  const order = knownOrder({ id })
  noteChange('autoparts.work_order.saved', {
    id,
    orderNumber: order.order_number,
    status: order.status,
    customerId: order.customer_id,
    customerVehicleId: order.customer_vehicle_id,
    total: order.total,
  })
  return { ok: true, order }
}

/**
 * An empty number comes back as it is, which lets the caller fall through to the next free one. A
 * taken number is refused, not replaced.
 */
function freeNumber(number: string): string {
  if (number && statement(state.db, 'SELECT 1 FROM autoparts_work_orders WHERE order_number = ?').get(number))
    throw new Error(`Já existe uma ordem de serviço com o número ${number}.`)
  return number
}

/** Texts with the longest that each may be. */
const texts = {
  customer_phone: 40,
  fuel_level: 40,
  reported_issue: 3000,
  diagnosis: 3000,
  mechanic_name: 180,
  workshop_box: 80,
  scheduled_at: 40,
  next_service_date: 20,
  notes: 3000,
} satisfies Partial<Record<keyof WorkshopOrderRow, number>>

/**
 * The satisfies clause makes the compiler refuse a name that is no column of the order.
 */
const figures = [
  'estimated_minutes',
  'actual_minutes',
  'next_service_mileage',
  'service_warranty_days',
] satisfies (keyof WorkshopOrderRow)[]

function writtenRow(form: Fields, existing?: WorkshopOrderRow): Partial<WorkshopOrderRow> {
  const given = reader(form, existing)
  // Found first, since owner, description, plate and mileage can all fall back on it.
  const vehicle = vehicleOf(idOf(given('customer_vehicle_id')))
  const customerId = idOf(given('customer_id'))
  const customer = customerId ? customerById(customerId) : undefined
  // No customer id at all is allowed, as a typed name is enough; an id that leads nowhere is not.
  if (customerId && !customer) throw new FieldRefused('Cliente não encontrado.', 'customerId')
  // The typed name comes before the one on record. A vehicle alone gives no name, though it can
  // give the customer id below.
  const customer_name = shortText(given('customer_name')) || shortText(customer?.name)
  if (!customer_name) throw new FieldRefused('Informe o cliente da ordem de serviço.', 'customerName')

  // An empty list from the form is not null, so it clears the stored items; only a form without
  // items keeps them.
  const items = form.items ?? given('items_json')
  // An order without items passes, since every holds for an empty list.
  if (!listOf(items).every(isSoundItem))
    throw new FieldRefused('Confira a quantidade e o preço de cada peça ou serviço.', 'items')
  // Both the stored items and the totals are made from this one list, so they cannot disagree.
  const written = orderItems(items)
  const kept = (name: 'checklist' | 'photos') => jsonText(form[name] ?? given(`${name}_json`))
  // The chosen customer goes before the vehicle's owner. An empty plate falls back on the
  // vehicle's, but a mileage of 0 is kept, because only null or undefined gives way there.
  return {
    customer_id: customer?.id ?? vehicle?.customer_id ?? null,
    customer_vehicle_id: vehicle?.id ?? null,
    customer_name,
    vehicle_description: shortText(given('vehicle_description'), 320) || customerVehicleLabel(vehicle),
    plate: plateOf(given('plate') || vehicle?.plate),
    mileage: wholeNumber(given('mileage') ?? vehicle?.mileage),
    ...Object.fromEntries(
      Object.entries(texts).map(([column, longest]) => [column, shortText(given(column), longest)]),
    ),
    ...Object.fromEntries(figures.map(column => [column, wholeNumber(given(column))])),
    commission_percent: positive(given('commission_percent')),
    checklist_json: kept('checklist'),
    photos_json: kept('photos'),
    items_json: JSON.stringify(written),
    ...orderTotals(written, given('discount')),
    mechanic_id: idOf(given('mechanic_id')) || null,
    quote_id: knownId('service_quotes', idOf(given('quote_id')), 'quoteId', 'Orçamento não encontrado.'),
    sale_id: knownId('sales', idOf(given('sale_id')), 'saleId', 'Venda não encontrada.'),
    status: shortText(given('status'), 40) || 'checkin',
    customer_approved_at: textOf(given('customer_approved_at')) || null,
  }
}

/**
 * An order may have no vehicle: then this gives undefined, and the fallbacks in writtenRow simply
 * find nothing.
 */
function vehicleOf(id: number): CustomerVehicleRow | undefined {
  const known = knownId('autoparts_customer_vehicles', id, 'customerVehicleId', 'Veículo do cliente não encontrado.')
  return known
    ? statement<CustomerVehicleRow>(state.db, 'SELECT * FROM autoparts_customer_vehicles WHERE id = ?').get(known)
    : undefined
}
