import { type Answered, askerOf } from '../../later'

/** Operations of subsystems that are still to come, as the layout will ask for them. */
export type LaterChannels = {
  'maintenance:end'(): unknown
}

type LaterName = keyof LaterChannels

export const answers: Answered<LaterName> = {
  'maintenance:end': false,
}

const invoke = askerOf<LaterChannels>()

/** Undefined where nobody answers yet. */
export const ask = async <C extends LaterName>(
  channel: C,
  ...payload: Parameters<LaterChannels[C]>
): Promise<ReturnType<LaterChannels[C]> | undefined> => (answers[channel] ? invoke(channel, ...payload) : undefined)
