/**
 * Every operation that the page may ask for, by channel name. A subsystem adds its own object here, once in the list
 * and once in the interface; `rendererApi.invoke` takes its payload and result types from there.
 */
export const channelGroups = [
  // In the order of registration. A name used twice stops the start.
] as const

/** Registered before the finance rights and the once-per-request rule are in place; they would change nothing there. */
export const unguardedChannelGroups = [] as const

// biome-ignore lint/suspicious/noEmptyInterface: filled by the subsystems' channels
export interface Channels {}

export type ChannelName = keyof Channels
// biome-ignore lint/suspicious/noExplicitAny: any handler's parameters and result
type Handler<C extends ChannelName> = Channels[C] extends (...payload: any[]) => any ? Channels[C] : never
export type PayloadOf<C extends ChannelName> = Parameters<Handler<C>>[0]
export type ResultOf<C extends ChannelName> = Awaited<ReturnType<Handler<C>>>
