/*
 * Asks the cloud directly for reviews, order requests, driver assignments, routes and email
 * templates. Nothing here is queued for later, so an action that fails has to be asked for again.
 * Only the email templates leave a copy in the local cache, which is read while the store isn't
 * ready.
 */
import { type Fields, idOf, listOf, textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { readFastRemoteCache, writeFastRemoteCache } from '../frame/remote/fast-remote-cache'
import type { CloudRecord } from '../server/request'
import { storefrontOnlineReady } from '../storefront/provisioning'
import { askStore, queryOf } from './answers'

/* What only the cloud can do: it is asked once, and its refusal is for whoever asked. */

const read = (path: string) => (filters?: Fields) => askStore(`${path}?${queryOf(filters)}`, { timeout: 12_000 })

export const listReviews = read('reviews/admin')
export const listRequests = read('order-requests')

function requireId(id: unknown, refusal: string): number {
  // Zero counts as no id too, so no path is built with it. The callers aren't async: the error is
  // thrown at the call itself, not as a rejected promise.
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

/**
 * Without a usable driverId the body still carries the field, as null.
 */
export const assignDriver = ({ id, driverId }: { id: number; driverId?: number | null }) =>
  post(`orders/${requireId(id, 'Pedido inválido.')}/driver`, { driverId: idOf(driverId) || null }, 30_000)

export async function createRoute({ driverId, orderIds }: { driverId: number; orderIds: readonly number[] }) {
  if (!storefrontOnlineReady())
    throw new Error('Crie o site Delivery Online e conecte à internet para montar a rota no mapa.')
  // Unusable ids are dropped, not refused: [7, 0, 9] goes out as [7, 9]. Anything but an array
  // counts as no orders.
  const orders = (Array.isArray(orderIds) ? orderIds : []).map(idOf).filter(Boolean)
  return post('delivery-runs', { driverId: idOf(driverId), orderIds: orders }, 90_000)
}

const templates = 'delivery_email_templates'

export async function readEmailTemplates(): Promise<Fields> {
  if (!storefrontOnlineReady())
    return { ...recordOf(readFastRemoteCache(templates, { rows: [], variables: [] })), offline: true }
  // A failed request throws before keepTemplates runs, so the last good copy stays.
  return keepTemplates(await askStore('email-templates', { timeout: 12_000 }))
}

export const saveEmailTemplates = async ({ rows }: { rows: readonly Fields[] }): Promise<Fields> =>
  keepTemplates(await post('email-templates', { rows: listOf(rows) }, 30_000))

/**
 * Answers to saves come through here as well, so the offline copy is that of the last read or
 * save.
 */
function keepTemplates(answer: CloudRecord): Fields {
  writeFastRemoteCache(templates, answer)
  return answer
}
