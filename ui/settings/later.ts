import { type Answered, askerOf } from '../shell/later'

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

export const answers: Answered<keyof LaterChannels> = {
  'address:company:lookup': false,
  'app:update:status': false,
  'app:update:check': false,
}

export const askLater = askerOf<LaterChannels>()
