import { control } from './memory'

const dayMs = 86_400_000

/**
 * Whoever asks the cloud for what changed since a time that it told must not keep one from the future: nothing else would be
 * heard of until then. That is asked of the cloud's own clock, for a computer's may be days behind.
 */
export const isAhead = (time: string): boolean => Date.parse(time) > Date.now() + control.clockAhead + dayMs
