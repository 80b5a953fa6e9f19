import { refreshLinkedCombos } from '../catalog/combos'
import { channelGroups, unguardedChannelGroups } from '../program/channels'
import { runOnce } from '../sale/run-once'
import { assertChannelRight } from './channel-rights'
import { failureCode, messageOf } from './failure'
import { interactionPerformance } from './performance'
import { appendRuntimeLog } from './runtime-log'
import { state } from './state'
import { assertTrustedSender } from './trusted-page'

type Handler = (payload: unknown) => unknown
export type Groups = readonly Readonly<Record<string, (payload: never) => unknown>>[]

/** Offers every operation to the page, once for the life of the program: a change of company changes only `state`. */
export function registerChannels(groups: Groups = channelGroups, unguarded: Groups = unguardedChannelGroups): void {
  const names = new Set<string>()
  const register = (some: Groups, guard: (channel: string, handler: Handler) => Handler) => {
    for (const group of some)
      for (const [channel, handler] of Object.entries(group)) {
        if (names.has(channel)) throw new Error(`The channel "${channel}" is offered twice.`)
        names.add(channel)
        offer(channel, guard(channel, handler as Handler))
      }
  }
  register(unguarded, (_, handler) => handler)
  register(groups, guarded)
}

function offer(channel: string, handler: Handler): void {
  state.desktop.handle(channel, (sender, payload) => {
    assertTrustedSender(sender)
    return interactionPerformance.run(channel, () => {
      refreshCombos()
      // A request that says nothing is an empty one: its handler answers it, not the language.
      const result = handler(payload ?? {})
      if (!(result instanceof Promise)) {
        refreshCombos()
        return result
      }
      return result.then(value => {
        refreshCombos()
        return value
      })
    })
  })
}

/**
 * Combos follow their components around every request. What the request did stands all the same: a payment that is
 * booked must not read as failed because a combo could not be recomputed. It stays marked and is tried again.
 */
function refreshCombos(): void {
  try {
    refreshLinkedCombos()
  } catch (error) {
    appendRuntimeLog(`Atualização de combos adiada: ${messageOf(error)}`)
  }
}

function guarded(channel: string, handler: Handler): Handler {
  return payload => {
    assertChannelRight(channel, payload)
    if (channel !== 'sales:create') return handler(payload)
    return runOnce(state.currentOperator?.id, payload, () => withCheckoutDiagnostics(payload, handler))
  }
}

/** Only a failure's text reaches the page, so the checkout gets the missing amounts of a payment as a result. */
async function withCheckoutDiagnostics(payload: unknown, create: Handler): Promise<unknown> {
  try {
    return await create(payload)
  } catch (error) {
    const { checkout: details } = error as { checkout?: unknown }
    const asked = (payload as { checkoutDiagnostics?: unknown } | null)?.checkoutDiagnostics === true
    const code = failureCode(error)
    if (!asked || !details || code !== 'PAYMENT_BALANCE_REMAINING') throw error
    return { checkoutFailure: { message: messageOf(error), code, details } }
  }
}
