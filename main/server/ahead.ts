import { control } from './memory'

const dayMs = 86_400_000

/**
 * Whoever asks the cloud for what changed since a time that it told must not keep one from the future: nothing else would be
 * heard of until then. That is asked of the cloud's own clock, for a computer's may be days behind.
 */
export const isAhead = (time: string): boolean => Date.parse(time) > Date.now() + control.clockAhead + dayMs

/** By this computer's clock, a moment that a phone names by its own: phones go by the time of the network, as the cloud does. */
export const byOwnClock = (time: string): string => new Date(Date.parse(time) - control.clockAhead).toISOString()
