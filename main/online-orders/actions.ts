import { type Fields, idOf, textOf } from '../../common/fields'
import { storedRecord } from '../../common/json'
import { isCalledOff, isOfMarketplace } from '../../common/selling/order-steps'
import { currentOperatorIsOwnerAdmin } from '../access/rights'
import { onlineOrderOutbox } from '../database/schema/storefront'
import { insertRow } from '../database/write-row'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { emitPdvNotification } from '../notifications/notify'
import { type OnlineOrderDetail, onlineDetail } from './detail'
import { cacheOnlineOrders, inboxRow, markSeenLocal } from './inbox'
import { tellMoneyBack } from './money-back'
import { operatorName } from './open-order'
import { orderActionPatch } from './outbox/action-patch'
import { sendOrderNews } from './outbox/background'
import { alreadyPaid, holdingPayment, paymentsOf } from './sale-of-order'

/** What somebody says about a step. */
export type ActionDetails = {
  /** The customer reads it. */
  reason?: string
  operator?: string
  paymentMethod?: string
  paymentChannel?: string
  operatorId?: string
  collectionNotes?: string
  /** The sale that took the money, by the name that every computer has for it. */
  saleId?: string
}

/** Has the cloud told of a step with an order. Answers with its place in the queue. */
export function enqueueOrderAction({ id, action, ...about }: ActionDetails & { id: number; action: string }): number {
  const { paymentMethod, paymentChannel, operatorId, collectionNotes, saleId } = about
  const told = { paymentMethod, paymentChannel, operatorId, collectionNotes, saleId }
  const texts = Object.entries(told).map(([name, value]) => [name, textOf(value)])
  const stamp = now()
  return insertRow(state.db, onlineOrderOutbox, {
    ...{ remote_id: id, action, reason: textOf(about.reason), operator: textOf(about.operator) || 'PDV' },
    // From where the step led tells later whether the cloud has heard of it.
    payload_json: JSON.stringify({ ...Object.fromEntries(texts), from: inboxRow(id)?.status ?? '' }),
    ...{ created_at: stamp, updated_at: stamp },
  })
}

/**
 * Takes a step with an order: every screen shows it at once, with a network or without, and it waits for the cloud. Both or
 * neither.
 */
export function applyLocalOrderAction(
  orderId: unknown,
  action: string,
  details: ActionDetails = {},
): { outboxId: number; detail: OnlineOrderDetail } {
  const id = idOf(orderId)
  if (!id) throw new Error('Pedido inválido.')
  const row = inboxRow(id)
  if (!row) throw new Error('Pedido não encontrado no cache local.')
  orderActionPatch(action, storedRecord(row.order_json))
  return state.db
    .transaction(() => {
      const outboxId = enqueueOrderAction({ ...details, id, action })
      // Whatever waits is laid over the order as it is stored.
      cacheOnlineOrders([{ id }])
      return { outboxId, detail: onlineDetail(id) }
    })
    .immediate()
}

/** The operator's own step, from any screen. */
export function takeOrderAction({ id, action, ...details }: ActionDetails & { id?: unknown; action?: unknown } = {}) {
  if (['mark_pending', 'pending'].includes(String(action).toLowerCase())) assertUnpaid(id)
  const order = storedRecord(inboxRow(idOf(id))?.order_json)
  assertMayCallOff(order, orderActionPatch(String(action ?? ''), order))
  const operator = textOf(details.operator) || operatorName()
  const { outboxId } = applyLocalOrderAction(id, String(action ?? ''), {
    ...{ ...details, operator },
    paymentChannel: textOf(details.paymentChannel) || 'caixa',
    operatorId: textOf(details.operatorId) || textOf(state.currentOperator?.id),
  })
  markSeenLocal(id, operator)
  sendOrderNews()
  tellOfMoney(id)
  const detail = onlineDetail(id)
  return { ok: true as const, queued: true, syncing: true, outboxId, order: detail.order, detail }
}

/** The marketplace gives the money back and counts it against the shop: its own screen asks who does that, too. */
export function assertMayCallOff(order: Fields, next: Fields): void {
  if (isCalledOff(next) && isOfMarketplace(order) && !currentOperatorIsOwnerAdmin())
    throw new Error('Somente o administrador pode executar esta ação.')
}

/** The driver would collect it once more. */
function assertUnpaid(orderId: unknown): void {
  const payment = holdingPayment(orderId)
  if (!payment) return
  const way = payment.by === 'site' ? 'Não cobre outra vez.' : 'Para cobrar de novo, cancele antes essa venda.'
  throw new Error(`${alreadyPaid(orderId, payment)} ${way}`)
}

/** An order that is called off leaves the money where it is: with the sale that charged it, or outside the shop. */
function tellOfMoney(orderId: unknown): void {
  const id = idOf(orderId)
  const row = inboxRow(id)!
  const [payment] = isCalledOff(row) ? paymentsOf(id) : []
  if (!payment) return
  const { by, sale } = payment
  if (by === 'site') tellMoneyBack(id, { ...storedRecord(row.order_json), ...row })
  else
    emitPdvNotification({
      title: 'O pedido foi cobrado no caixa',
      body: `Cancele também a venda ${sale?.number ?? 'no caixa que a fez'}: o dinheiro e o estoque voltam com ela.`,
      route: by === 'own sale' ? `/vendas?sale=${sale!.id}` : '/vendas',
      type: 'error',
    })
}
