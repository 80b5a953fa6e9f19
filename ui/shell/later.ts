import type { ChannelName } from '../../main/program/channels'
import { rendererApi } from './client'

/**
 * Of the operations that other parts of the program will bring, those that the main process answers already. The type
 * checker asks for a `true` on the day that one appears, and what hangs on it shows on the screen.
 */
export type Answered<Name extends string> = { readonly [C in Name]: C extends ChannelName ? true : false }

type Later = { [channel: string]: (payload: never) => unknown }

/** Asks for such operations as the given types describe them. */
export const askerOf = <Channels extends Later>() =>
  rendererApi.invoke as unknown as <C extends keyof Channels>(
    channel: C,
    ...payload: Parameters<Channels[C]>
  ) => Promise<ReturnType<Channels[C]>>
