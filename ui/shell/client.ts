import type { FieldRefusal } from '../../common/field-refusal'
import type { CheckoutRefusal, WaitsAsOrder } from '../../common/selling/sale'
import type { Pushes, PushName } from '../../main/frame/push'
import type { ChannelName, PayloadOf, ResultOf } from '../../main/program/channels'
import { unknownFailure } from './error-message'
import { clearPageCache } from './page-cache'

type Bridge = {
  invoke(channel: string, payload?: unknown): Promise<unknown>
  on(channel: string, listener: (payload: never) => void): () => void
}

declare global {
  interface Window {
    /** The way to the main process; missing when the page is opened outside the program. */
    quorvo?: Bridge
  }
}

/** What a screen catches: a sentence for the operator and, where it must branch, what the main process added. */
export type UiError = Error & {
  code?: string
  checkout?: unknown
  /** The field that puts it right, such as the one for a PIN. */
  asks?: string
  /** The order as which the cart waits already. */
  orderId?: number
}

/** A payload may be left out exactly where the handler does without one. */
export type Sent<C extends ChannelName> =
  undefined extends PayloadOf<C> ? [payload?: PayloadOf<C>] : [payload: PayloadOf<C>]

/** That road as it is handed to whoever takes its answers field by field. */
export type Ask = <C extends ChannelName>(channel: C, payload?: PayloadOf<C>) => Promise<unknown>

/** The one road from the screens to the main process. */
export const rendererApi = {
  async invoke<C extends ChannelName>(channel: C, ...[payload]: Sent<C>): Promise<ResultOf<C>> {
    // Whoever logs in next must not see the former person's lists.
    if (/^(auth|accounts?|operator):/.test(channel)) clearPageCache()
    const bridge = window.quorvo
    if (!bridge) return outsideTheProgram(channel) as ResultOf<C>
    try {
      const result = await request(bridge, channel, payload)
      if (['sales:create', 'sales:agree'].includes(String(channel))) refuseCheckout(result)
      return withoutRefusal(result) as ResultOf<C>
    } catch (failure) {
      throw toUiError(failure)
    }
  },

  /** Listens to a push; the answer ends the listening. */
  on<Name extends PushName>(channel: Name, listener: (record: Pushes[Name]) => void): () => void {
    const bridge = window.quorvo
    if (!bridge) return () => {}
    return bridge.on(channel, (payload: Pushes[Name]) => {
      forgetReads()
      listener(payload)
    })
  },
}

const sharedReads = new Set<string>([
  'db:page',
  'products:get',
  'products:recipe-options',
  'products:recipe-preview',
  'pos:products-page',
  'pos:product-find',
  'sales:recent',
  'sales:detail',
])

/** Reads on their way. Equal ones join them; after a write or a push nobody joins an older read any more. */
let reads = new Map<string, Promise<unknown>>()

function forgetReads(): void {
  reads = new Map()
}

function request(bridge: Bridge, channel: string, payload: unknown): Promise<unknown> {
  if (!sharedReads.has(channel)) {
    forgetReads()
    return bridge.invoke(channel, payload)
  }
  let key: string
  try {
    key = JSON.stringify([channel, payload])
  } catch {
    return bridge.invoke(channel, payload)
  }
  const joined = reads.get(key)
  if (joined) return joined
  const mine = reads
  const read = Promise.resolve()
    .then(() => bridge.invoke(channel, payload))
    .finally(() => mine.delete(key))
  mine.set(key, read)
  return read
}

/** Failures lose everything but their text on the way, so what the checkout must know of one arrives as a result. */
function refuseCheckout(result: unknown): void {
  const { checkoutFailure: failure, waitsAsOrder } = (result ?? {}) as Partial<CheckoutRefusal & WaitsAsOrder>
  if (failure)
    throw Object.assign(new Error(failure.message), { code: failure.code, checkout: failure.details } satisfies object)
  if (waitsAsOrder)
    throw Object.assign(new Error(waitsAsOrder.message), { orderId: waitsAsOrder.orderId } satisfies Partial<UiError>)
}

/** What a field holds that will not do fails like anything else, and names the field. */
export function withoutRefusal<Result>(result: Result): Result {
  const refusal = (result as Partial<FieldRefusal> | null)?.fieldRefusal
  if (refusal) throw Object.assign(new Error(refusal.message), { asks: refusal.field } satisfies Partial<UiError>)
  return result
}

/** The sentence as the main process wrote it, without what the road put in front of it. */
export function toUiError(failure: unknown): UiError {
  const { message, code, checkout, asks, orderId } = (failure ?? {}) as Partial<UiError>
  const text = String(message || (failure instanceof Error ? '' : failure) || unknownFailure)
    .replace(/^Error invoking remote method '[^']*':\s*/i, '')
    .replace(/^Error:\s*/i, '')
    .trim()
  const error: UiError = new Error(text || unknownFailure)
  if (code) error.code = code
  if (checkout) error.checkout = checkout
  if (asks) error.asks = asks
  if (orderId) error.orderId = orderId
  return error
}

/** The page opened in a bare browser, as when its looks are worked on: harmless answers in place of a shop's. */
function outsideTheProgram(channel: string): unknown {
  if (channel === 'db:list') return []
  if (channel === 'dashboard:summary')
    return { revenue: 0, saleCount: 0, profit: 0, lowStock: 0, receivable: 0, recent: [] }
  if (channel === 'cash:status') return null
  return { ok: true }
}
