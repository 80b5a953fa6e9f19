import { isRecord } from '../../common/json'
import { assertChannelRight } from './channel-rights'
import { bringFollowersUpToDate } from './followers'
import { forOperator } from './operator-message'
import { interactionPerformance } from './performance'
import { inPinTurn } from './pin-attempts'
import { assertSoundNumbers } from './sound-numbers'
import { state } from './state'
import { assertTrustedSender } from './trusted-page'

export type Handler = (payload: never) => unknown
/** Beside each handler stands whether somebody must be logged in for it: main/access/guards.ts. */
export type Offered = { readonly needs: 'nobody' | 'operator' }
export type Groups = readonly Readonly<Record<string, Handler & Offered>>[]

type Answer = (payload: unknown) => unknown

/** Offers every operation to the page, once for the life of the program: a change of company changes only `state`. */
export function registerChannels(groups: Groups, unguarded: Groups): void {
  const names = new Set<string>()
  const register = (some: Groups, guard: (channel: string, handler: Answer) => Answer) => {
    for (const group of some)
      for (const [channel, handler] of Object.entries(group)) {
        if (names.has(channel)) throw new Error(`The channel "${channel}" is offered twice.`)
        names.add(channel)
        offer(channel, guard(channel, handler as unknown as Answer))
      }
  }
  register(unguarded, (_, handler) => handler)
  register(groups, guarded)
}

function offer(channel: string, handler: Answer): void {
  const answer = (payload: unknown) => {
    // A list without the wanted fields would pass for a record in which all of them were left out.
    if (!isRecord(payload)) throw new TypeError('The request is no record.')
    assertSoundNumbers(payload)
    return inPinTurn(payload, () => handler(payload))
  }
  state.desktop.handle(channel, (sender, payload) => {
    assertTrustedSender(sender)
    return interactionPerformance.run(channel, () => {
      bringFollowersUpToDate()
      try {
        // A request that says nothing is an empty one: its handler answers it, not the language.
        const result = answer(payload ?? {})
        if (result instanceof Promise) return answered(channel, result)
        bringFollowersUpToDate()
        return result
      } catch (error) {
        throw forOperator(channel, error)
      }
    })
  })
}

async function answered(channel: string, result: Promise<unknown>): Promise<unknown> {
  try {
    const value = await result
    bringFollowersUpToDate()
    return value
  } catch (error) {
    throw forOperator(channel, error)
  }
}

function guarded(channel: string, handler: Answer): Answer {
  return payload => {
    assertChannelRight(channel, payload)
    return handler(payload)
  }
}
