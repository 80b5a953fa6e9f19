/*
 * Answers what a page asks about the store's orders, through one table of channels. Lists,
 * messages and the shop's number are answered at once from what this computer holds, while the
 * cloud is asked in the background for a later read. Sending a message or setting a status waits
 * for the cloud instead, and only its answer changes the local copy. The flags localFirst,
 * refreshing and offline tell the page which kind of answer it has.
 */
import { type Fields, idOf, listOf, textOf } from '../../common/fields'
import { recordOf, storedRecord } from '../../common/json'
import { safeHttpUrl } from '../../common/web-address'
import { byOperator, byRight } from '../access/guards'
import { askStore, isLoggedIn, makeRoom, queryOf } from '../delivery/answers'
import { now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { push } from '../frame/push'
import { readFastRemoteCache, refreshFastRemote, writeFastRemoteCache } from '../frame/remote/fast-remote-cache'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { keepStorefrontCustomers } from '../storefront/customers/import'
import {
  cachedStorefrontProvisioning,
  publicStoreBaseUrl,
  requireStorefrontCreated,
  storefrontOnlineReady,
} from '../storefront/provisioning'
import { assertMayCallOff, takeOrderAction } from './actions'
import { takeOrders } from './arriving/news'
import { issueOrderNote } from './fiscal-issue'
import { cacheOnlineOrders, inboxRow } from './inbox'
import { type OnlineOrderFilter, onlineRows } from './list'
import { openOrder } from './open-order'
import { orderIn } from './order'
import { sendOrderNews } from './outbox/background'
import { flushActionsOf } from './outbox/send-actions'

/**
 * Stops a call without a usable number before anything is asked of the cloud or written under that
 * order's key.
 */
function requireOrder(id: unknown): number {
  const order = idOf(id)
  if (!order) throw new Error('Pedido inválido.')
  return order
}

/** The store's orders as this computer knows them; the page hears when the cloud has others. */
function listOrders(filter: OnlineOrderFilter & { limit?: number } = {}) {
  // A page size of 0 counts as none: with a limit of 50 it becomes 50, and without either it is
  // 120.
  const rows = onlineRows({ ...filter, pageSize: filter.pageSize || filter.limit || 120 })
  if (!storefrontOnlineReady()) {
    const { creationPending } = cachedStorefrontProvisioning()
    return { ...rows, localFirst: true, refreshing: false, pendingCreation: true, creationPending, offline: true }
  }
  // The sign-on decides both flags of the answer below: whoever is signed on gets refreshing,
  // whoever is not gets offline.
  const refreshing = isLoggedIn()
  if (refreshing) {
    keepStorefrontCustomers()
    // Nobody waits for this request. The rows returned below were read before it, so what it
    // brings reaches the page by a later read, and a failure only goes to the log.
    askStore(`orders?${queryOf(filter)}`, { timeout: 6500 })
      .then(answer => takeOrders(answer.rows))
      .catch(error => appendRuntimeLog(`Pedidos online em segundo plano: ${messageOf(error)}`))
  }
  sendOrderNews()
  return { ...rows, localFirst: true, refreshing, offline: !refreshing }
}

const withRows = (answer: Fields): Fields => ({ ...answer, rows: listOf(answer.rows) })
/**
 * One key for each order, such as order_messages_7, beginning with the name that makeRoom is
 * given.
 */
const messagesOf = (id: number): string => `order_messages_${id}`

function readMessages({ id }: { id?: unknown } = {}) {
  const order = requireOrder(id)
  const ask = () => askStore(`orders/${order}/messages`, { timeout: 6000 })
  makeRoom('order_messages')
  // The conversation returned below is the one kept from before; the answer to this request can
  // only serve a later read.
  void refreshFastRemote(messagesOf(order), ask, withRows)
  return { ...withRows(recordOf(readFastRemoteCache(messagesOf(order), {}))), localFirst: true, refreshing: true }
}

async function sendMessage({ id, message }: { id?: unknown; message?: unknown } = {}): Promise<Fields> {
  const order = requireOrder(id)
  const request = {
    method: 'POST',
    body: { message: textOf(message) },
    timeout: 8000,
    priority: 'interactive',
  } as const
  // A failure ends the call here, so the kept conversation is replaced only by one that the cloud
  // has answered with.
  const answer = withRows(await askStore(`orders/${order}/messages`, request))
  makeRoom('order_messages')
  writeFastRemoteCache(messagesOf(order), answer)
  return answer
}

/** A status that no step leads to: the cloud alone sets it. What was done here before goes before. */
async function setStatus({ id, status, message }: { id?: unknown; status?: unknown; message?: unknown } = {}) {
  const order = requireOrder(id)
  // Judged by the order as it is stored here, before older actions are sent and before the cloud
  // hears of the new status.
  assertMayCallOff(storedRecord(inboxRow(order)?.order_json), { status: textOf(status) })
  if (!(await flushActionsOf(order)))
    throw new Error('Este pedido tem alterações que a loja online ainda não recebeu. Tente novamente com internet.')
  const body = { status: textOf(status), message: textOf(message) }
  const answer = await askStore(`orders/${order}/status`, { method: 'POST', body, timeout: 12_000 })
  // Cached before the push, so a page that reads again on hearing it finds the new status.
  cacheOnlineOrders([orderIn(answer)])
  push('online-orders:updated', { id: order, at: now() })
  return answer
}

/** The number under which the cloud's support knows this shop. */
function readStoreNumber() {
  const account = storedRecord<Fields>(getSetting('subscription_cache'))
  const numberIn = ({ storeNumber, store_number }: Fields) => textOf(storeNumber) || textOf(store_number)
  // The first number that is not empty wins: the account's own, then its subscription's, then the
  // one this computer noted earlier.
  const known = numberIn(account) || numberIn(recordOf(account.subscription)) || getSetting('local_store_number')
  const refreshing = isLoggedIn()
  // Read before the refresh begins, with the known number standing in where nothing is cached yet.
  const kept = recordOf(readFastRemoteCache('store_number', { number: known, storeNumber: known }))
  if (refreshing)
    void refreshFastRemote(
      'store_number',
      () => askStore('store-number', { timeout: 4200, routeMode: 'direct-only' }),
      answer => {
        const number = numberIn(answer) || textOf(answer.number) || known
        // Written only when it differs. From then on it is the last resort for a later call whose
        // account names no number.
        if (number && number !== getSetting('local_store_number')) setSetting('local_store_number', number)
        return { ...answer, number, storeNumber: number }
      },
    )
  // Both names are filled from each other, because a kept answer may have only one of them. They
  // come after the spread, so they replace its empty values.
  return {
    ...kept,
    number: textOf(kept.number) || textOf(kept.storeNumber) || known,
    storeNumber: textOf(kept.storeNumber) || textOf(kept.number) || known,
    ...{ localFirst: true as const, refreshing, offline: !refreshing },
  }
}

/** The order's page, as the customer follows it. */
async function openOrderPage({ token }: { token?: unknown } = {}) {
  requireStorefrontCreated()
  // Encoding keeps a token with & or # in it within its one parameter.
  const url = safeHttpUrl(`${publicStoreBaseUrl()}/empresa/pedido.php?token=${encodeURIComponent(textOf(token))}`)
  if (!url) throw new Error('O endereço da loja online não é válido.')
  await state.desktop.openAddress(url)
  return { ok: true as const, url }
}

/**
 * Issuing a note asks for the right emit_fiscal on top of what byOperator asks for the whole
 * table.
 */
export const storeOrderChannels = byOperator({
  'storefront:orders': listOrders,
  'storefront:order-detail': openOrder,
  'storefront:order-action': takeOrderAction,
  'storefront:order-status': setStatus,
  'storefront:order-messages': readMessages,
  'storefront:send-order-message': sendMessage,
  'storefront:order-fiscal-issue': byRight('emit_fiscal', issueOrderNote),
  'storefront:store-number': readStoreNumber,
  'storefront:open-order': openOrderPage,
})
