import type { ChannelName } from '../../main/frame/channels'
import { rendererApi } from '../shell/client'

export type UpdateRecord = {
  status: string
  relation?: string
  currentVersion?: string
  availableVersion?: string
  message?: string
  error?: string
}

export type Place = {
  address?: string
  number?: string
  neighborhood?: string
  city?: string
  state?: string
  zip?: string
  latitude?: number | string
  longitude?: number | string
  lat?: number | string
  lng?: number | string
  lon?: number | string
}

/** Operations of subsystems that are still to come, as the settings will ask for them. */
type LaterChannels = {
  'address:company:lookup'(place: Place & { zipCode: string }): { results?: Place[] }
  'app:update:status'(): UpdateRecord
  'app:update:check'(): UpdateRecord
}

type LaterName = keyof LaterChannels

/** As soon as the main process answers one, the type checker asks for a true here and its button appears. */
export const answers: { [C in LaterName]: C extends ChannelName ? true : false } = {
  'address:company:lookup': false,
  'app:update:status': false,
  'app:update:check': false,
}

export const askLater = rendererApi.invoke as unknown as <C extends LaterName>(
  channel: C,
  ...payload: Parameters<LaterChannels[C]>
) => Promise<ReturnType<LaterChannels[C]>>
