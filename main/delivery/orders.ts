import { type Fields, idOf, listOf, numberOf, textOf } from '../../common/fields'
import { isRecord, recordOf } from '../../common/json'
import { soundAmount } from '../../common/money'
import { messageOf } from '../frame/failure'
import { readFastRemoteCache, writeFastRemoteCache } from '../frame/remote/fast-remote-cache'
import { appendRuntimeLog } from '../frame/runtime-log'
import { takingOrder } from '../online-orders/arriving/arrival'
import { mayHaveArrived } from '../server/outcome'
import type { CloudRecord } from '../server/request'
import { withCurrentCatalog } from '../storefront/catalog/for-order'
import { storefrontOnlineReady } from '../storefront/provisioning'
import { askStore, queryOf } from './answers'

/* What only the cloud can do: it is asked once, and its refusal is for whoever asked. */

const read = (path: string) => (filters?: Fields) => askStore(`${path}?${queryOf(filters)}`, { timeout: 12_000 })

export const listReviews = read('reviews/admin')
export const listRequests = read('order-requests')

function requireId(id: unknown, refusal: string): number {
  const number = idOf(id)
  if (!number) throw new Error(refusal)
  return number
}

const post = (path: string, body: unknown, timeout: number) => askStore(path, { method: 'POST', body, timeout })

export function answerReview({ id, action, reply }: { id: number; action: string; reply?: string }) {
  const path = `reviews/${requireId(id, 'Avaliação inválida.')}/action`
  return post(path, { action: textOf(action), reply: textOf(reply) }, 15_000)
}

export function answerRequest({ id, action, response }: { id: number; action: string; response?: string }) {
  const path = `order-requests/${requireId(id, 'Solicitação inválida.')}/action`
  return post(path, { action: textOf(action), response: textOf(response) }, 15_000)
}

export const assignDriver = ({ id, driverId }: { id: number; driverId?: number | null }) =>
  post(`orders/${requireId(id, 'Pedido inválido.')}/driver`, { driverId: idOf(driverId) || null }, 30_000)

export async function createRoute({ driverId, orderIds }: { driverId: number; orderIds: readonly number[] }) {
  if (!storefrontOnlineReady())
    throw new Error('Crie o site Delivery Online e conecte à internet para montar a rota no mapa.')
  const orders = (Array.isArray(orderIds) ? orderIds : []).map(idOf).filter(Boolean)
  return post('delivery-runs', { driverId: idOf(driverId), orderIds: orders }, 90_000)
}

const templates = 'delivery_email_templates'

export async function readEmailTemplates(): Promise<Fields> {
  if (!storefrontOnlineReady())
    return { ...recordOf(readFastRemoteCache(templates, { rows: [], variables: [] })), offline: true }
  return keepTemplates(await askStore('email-templates', { timeout: 12_000 }))
}

export const saveEmailTemplates = async ({ rows }: { rows: readonly Fields[] }): Promise<Fields> =>
  keepTemplates(await post('email-templates', { rows: listOf(rows) }, 30_000))

function keepTemplates(answer: CloudRecord): Fields {
  writeFastRemoteCache(templates, answer)
  return answer
}

/** An order that the shop takes by phone, or what is said when nobody knows whether the cloud has it. */
export type PhoneOrderAnswer = { order: Fields } | { order: null; unanswered: true; message: string }

/**
 * The cloud makes an order of each request, so it is asked once. After a lost answer the order may be there: whoever took
 * it looks before sending it again.
 */
export async function createPhoneOrder(order: Fields): Promise<PhoneOrderAnswer> {
  if (!storefrontOnlineReady())
    throw new Error(
      'Sem internet, registre este pedido pela Venda normal do PDV. Ele ficará salvo localmente e sincronizará depois.',
    )
  requireSoundItems(order)
  try {
    // Somebody waits at the phone: it goes before what is sent in the background.
    const place = () =>
      askStore('phone-order', {
        ...{ method: 'POST', body: recordOf(order), timeout: 90_000, priority: 'interactive' },
      })
    // Other orders wait while this one is placed, not while the store learns of its goods.
    const answer = await withCurrentCatalog(() => takingOrder(place, ({ order }) => order))
    return isRecord(answer.order) ? { ...answer, order: answer.order } : unanswered('resposta sem o pedido')
  } catch (error) {
    if (!mayHaveArrived(error)) throw error
    return unanswered(messageOf(error))
  }
}

/** The driver collects what these come to. */
function requireSoundItems(order: Fields): void {
  for (const { name, price, quantity = 1 } of listOf(recordOf(order).items)) {
    const [each, count] = [numberOf(price), numberOf(quantity)]
    if (each < 0 || count <= 0) throw new Error(`Confira a quantidade e o preço de ${textOf(name) || 'um item'}.`)
    soundAmount(each * count)
  }
}

function unanswered(why: string): PhoneOrderAnswer {
  appendRuntimeLog(`Pedido por telefone sem confirmação: ${why}`)
  return {
    order: null,
    unanswered: true,
    message: 'O servidor não confirmou o pedido. Ele pode já estar em Delivery.',
  }
}
