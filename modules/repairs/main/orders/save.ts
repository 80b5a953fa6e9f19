/*
 * Creates or updates a service order from a form. `saveOrder` first runs the checks and works out
 * the row, so a refusal by the helpers below comes before the order is touched. The order, its
 * items, its history and the stock of free parts then change inside one `durably` call, and the
 * catalog news and the audit follow it. A charged order is treated apart all the way: its money
 * comes from the stored row, and its items are compared but not written.
 */
import { type Fields, idOf, numberOf, textOf, writtenNumber } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import { repairTotal } from '../../../../common/selling/repair-total'
import { beginAtOwnPlace } from '../../../../main/computer/own-place'
import { type CustomerRow, customerById } from '../../../../main/customers/save'
import { durably } from '../../../../main/database/durable'
import { nextNumber } from '../../../../main/database/next-number'
import { repairOrders } from '../../../../main/database/schema/repairs'
import { insertRow, updateRow } from '../../../../main/database/write-row'
import { audit } from '../../../../main/frame/audit'
import { now } from '../../../../main/frame/clock'
import { FieldRefused } from '../../../../main/frame/field-refusal'
import { quietly } from '../../../../main/frame/quietly'
import { state } from '../../../../main/frame/state'
import { isCharged, isRepairStatus, priorities, STATUS_LABELS } from '../../common/states'
import type { RepairOrder, RepairOrderRow } from '../records'
import { protectDeviceCode } from './device-code'
import { noteEvent, operatorName } from './events'
import { settleFreeParts, tellFreeParts } from './free-parts'
import { isSameGoods, storedItems, type WrittenItem, writeItems, writtenItems } from './items'
import { normalizeChecklist } from './options'
import { knownDetail, knownOrder } from './read'

/** Takes in a device, or writes what happened to it since. The order of the refusals is that of the form. */
export function saveOrder(form: Fields): { ok: true; order: RepairOrder } {
  // One stamp serves the row, the items, the history and the stock movements, so they can be
  // matched by time.
  const stamp = now()
  // An id that finds no order throws; without an id the form opens a new one.
  const existing = idOf(form.id) ? knownOrder(form.id) : undefined
  const charged = existing !== undefined && isCharged(existing)
  assertCurrent(form, existing, charged)
  const customer = customerOf(form, existing)
  const items = writtenItems(form.items, charged, existing ? storedItems(existing.id) : [])
  const money = moneyOf(form, items, existing, charged)
  const status = isRepairStatus(form.status) ? form.status : 'checkin'
  const written = { ...columnsOf(form, customer), status, ...money }
  // `money` already holds the stored figures and the items won't be written, so without this test
  // a change to either would be dropped without a word.
  if (charged && !isUnchanged(existing!, items, form))
    throw new Error(
      'Os valores e itens desta OS já estão vinculados à venda. Use a devolução da venda para um acerto financeiro.',
    )
  const row = { ...written, ...codeOf(form) }
  assertComplete(row, charged)

  if (!existing) beginAtOwnPlace(repairOrders)
  // An existing order keeps its number whatever the form says. A new one takes the form's, cut to
  // 50 characters, and a number is drawn only when there is none.
  const orderNumber =
    existing?.order_number ??
    (textOf(form.orderNumber || form.order_number).slice(0, 50) || nextNumber(repairOrders, 'OS', stamp))
  const { id, moved } = durably(state.db, () => {
    const orderId = existing?.id ?? insertRow(state.db, repairOrders, { ...row, ...born(orderNumber, stamp) })
    // The first delivery time is kept: saving a delivered order again, or moving it back to
    // another state, doesn't change it.
    if (existing)
      updateRow(state.db, repairOrders, orderId, {
        ...row,
        delivered_at: existing.delivered_at || (status === 'delivered' ? stamp : null),
        updated_at: stamp,
      })
    if (!charged) writeItems(orderId, items, stamp)
    // This also holds for a new order, which has no earlier state, so it gets its opening entry. A
    // save that leaves the state alone adds no history.
    if (existing?.status !== status) {
      const note = existing ? `Status alterado para ${STATUS_LABELS[status]}.` : 'Ordem de serviço aberta.'
      noteEvent(orderId, { status, note, stamp, by: operatorName() })
    }
    // Both states count: parts leave the stock when an order becomes delivered and return when it
    // stops being so. It has to come after the row and the items are written, because
    // `settleFreeParts` reads them from the database.
    const isOrWasHandedOver = [status, existing?.status].includes('delivered')
    return { id: orderId, moved: isOrWasHandedOver ? settleFreeParts(orderId, existing?.status, stamp) : [] }
  })
  tellFreeParts(moved)
  quietly('Auditoria da assistência', () =>
    audit(state.currentOperator?.id, 'technical.work_order.saved', { id, orderNumber, status, total: row.total }),
  )
  // Read back after the write, so that the form receives the new `updated_at` and can save again
  // without being refused as outdated.
  return { ok: true, order: knownDetail(id) }
}

function assertCurrent(form: Fields, existing: RepairOrderRow | undefined, charged: boolean): void {
  const { status, updated_at: seen } = form
  // The form sends back the `updated_at` it was opened with. If another save came in between, the
  // texts differ and this one is refused before it overwrites the other. A form that sends none
  // skips the check.
  if (existing && seen !== undefined && textOf(seen) !== existing.updated_at)
    throw new Error('Esta OS foi atualizada em outro atendimento. Feche e abra novamente antes de salvar.')
  // A charged order may keep its state or become delivered: from 'paid' to 'delivered' passes,
  // from 'paid' to 'repair' doesn't.
  if (charged && status !== existing!.status && status !== 'delivered')
    throw new Error('Esta OS já foi faturada. Registre a entrega sem reabrir a cobrança.')
  if (!charged && status === 'paid')
    throw new FieldRefused('Use Cobrar no caixa para registrar o pagamento e vincular a venda.', 'status')
}

/** Whoever was linked before stays so, also once the record was put away. */
function customerOf(form: Fields, existing?: RepairOrderRow): CustomerRow | null {
  const id = idOf(form.customerId || form.customer_id)
  if (!id) return null
  const customer = customerById(id)
  // A customer who is inactive passes only on the order already linked to that same id; a record
  // that can't be found is refused even there.
  if (customer && (customer.active === 1 || existing?.customer_id === id)) return customer
  throw new FieldRefused('Selecione um cliente ativo ou remova o vínculo anterior.', 'customer')
}

type Money = Pick<RepairOrderRow, 'subtotal' | 'discount' | 'total'>

/**
 * Shared by `moneyOf` and `isUnchanged`, so both read the form's discount alike. Missing or
 * emptied it is 0.
 */
function discountIn({ discount }: Fields): number {
  return typeof discount === 'string' ? writtenNumber(discount || '0') : Number(discount ?? 0)
}

function moneyOf(
  form: Fields,
  items: readonly WrittenItem[],
  existing: RepairOrderRow | undefined,
  charged: boolean,
): Money {
  const discount = discountIn(form)
  const { subtotal } = repairTotal(items, 0)
  // The upper limit is left out for a charged order, whose discount is compared with the stored
  // one in `isUnchanged`.
  if (!Number.isFinite(discount) || discount < 0 || (!charged && discount > subtotal))
    throw new FieldRefused('O desconto deve ficar entre zero e o subtotal da OS.', 'discount')
  // What was charged is returned as stored and not worked out again, so it stays equal to the
  // sale.
  if (charged) {
    const { subtotal, discount, total } = existing!
    return { subtotal, discount, total }
  }
  // Rounded before the total is taken, so that the stored discount and total fit together to the
  // cent.
  const rounded = roundCurrency(discount)
  return { discount: rounded, ...repairTotal(items, rounded) }
}

/**
 * The discount may differ by 0.004, which is less than half a cent: 10.003 against 10 passes,
 * 10.01 doesn't.
 */
const isUnchanged = (order: RepairOrderRow, items: readonly WrittenItem[], form: Fields): boolean =>
  isSameGoods(items, storedItems(order.id)) && Math.abs(discountIn(form) - order.discount) <= 0.004

/** Not touched it isn't sent, and stays; emptied it goes. */
function codeOf(form: Fields): Partial<RepairOrderRow> {
  const given = form.devicePassword ?? form.device_password
  if (given === undefined) return {}
  const device_password = protectDeviceCode(given)
  // Null means that the code couldn't be sealed, and the save stops rather than lose it unnoticed.
  // An emptied field gives an empty text, which passes and clears the stored code.
  if (device_password === null)
    throw new FieldRefused(
      'Este computador não consegue guardar a senha do aparelho com segurança. Apague a senha e salve novamente.',
      'devicePassword',
    )
  return { device_password }
}

/** Texts of the form, each by its two names and with its longest length. */
const texts: readonly [column: keyof RepairOrderRow, name: string, longest: number][] = [
  ['brand', 'brand', 100],
  ['model', 'model', 120],
  ['color', 'color', 60],
  ['imei_serial', 'imeiSerial', 120],
  ['reported_defect', 'reportedDefect', 3000],
  ['device_condition', 'deviceCondition', 2000],
  ['accessories', 'accessories', 1000],
  ['diagnosis', 'diagnosis', 3000],
  ['solution', 'solution', 3000],
  ['technician_name', 'technicianName', 180],
  ['estimated_delivery_at', 'estimatedDeliveryAt', 40],
  ['notes', 'notes', 3000],
]

/**
 * Each of these columns is written at every save, so a text that the form leaves out is not kept,
 * unlike the device's code.
 */
function columnsOf(form: Fields, customer: CustomerRow | null) {
  // Cut first and trimmed afterwards, so a space left at the cut goes as well.
  const given = (column: string, name: string, longest: number) =>
    textOf(form[name] || form[column])
      .slice(0, longest)
      .trim()
  // Name, phone and document are copied into the order. What was typed goes first and the linked
  // customer fills the gaps, for the phone with the WhatsApp number before the ordinary one. An
  // unknown priority becomes 'normal'.
  return {
    ...(Object.fromEntries(texts.map(([column, name, longest]) => [column, given(column, name, longest)])) as {
      /**
       * `Object.fromEntries` loses the names of its keys; these three are declared again because
       * `assertComplete` needs them.
       */
      [Column in 'brand' | 'model' | 'reported_defect']: string
    }),
    customer_id: customer?.id ?? null,
    customer_name: given('customer_name', 'customerName', 180) || textOf(customer?.name),
    customer_phone:
      given('customer_phone', 'customerPhone', 40) || textOf(customer?.whatsapp) || textOf(customer?.phone),
    customer_document: given('customer_document', 'customerDocument', 30) || textOf(customer?.document),
    device_type: given('device_type', 'deviceType', 80) || 'Celular',
    priority: priorities.find(known => known === form.priority) ?? 'normal',
    warranty_days: warrantyOf(form.warrantyDays ?? form.warranty_days),
    checklist_json: JSON.stringify(normalizeChecklist(form.checklist)),
  }
}

const longestWarranty = 36_500

function warrantyOf(days: unknown): number {
  // Only a missing value means 90 days; a 0 stays 0. Below, fractions are cut and negatives
  // raised, so 30.9 gives 30 and -5 gives 0.
  if (days === undefined || days === null) return 90
  const whole = Math.max(0, Math.trunc(numberOf(days)))
  if (whole > longestWarranty) throw new FieldRefused('Informe a garantia em dias, até 36.500.', 'warrantyDays')
  return whole
}

type Written = Pick<
  RepairOrderRow,
  'status' | 'total' | 'customer_name' | 'device_type' | 'brand' | 'model' | 'reported_defect'
>

/**
 * Looks at the finished row and not at the form, so a name taken from the linked customer is
 * enough.
 */
function assertComplete(order: Written, charged: boolean): void {
  // An order with a total of 0 may be delivered without a sale; its parts then leave the stock
  // through `settleFreeParts`.
  if (order.status === 'delivered' && !charged && order.total > 0)
    throw new FieldRefused('Conclua a cobrança no caixa antes de entregar esta OS com valor a receber.', 'status')
  if (!order.customer_name) throw new FieldRefused('Informe ou selecione o cliente.', 'customerName')
  if (!order.device_type || !(order.brand || order.model))
    throw new FieldRefused('Informe o tipo e pelo menos a marca ou o modelo do aparelho.', 'brand')
  if (!order.reported_defect) throw new FieldRefused('Descreva o defeito relatado pelo cliente.', 'reportedDefect')
}

const born = (order_number: string, stamp: string) => ({ order_number, created_at: stamp, updated_at: stamp })
