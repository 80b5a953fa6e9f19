import { type Answered, askerOf } from '../shell/later'

export type UpdateRecord = {
  status: string
  relation?: string
  currentVersion?: string
  availableVersion?: string
  message?: string
  error?: string
}

/** Operations of subsystems that are still to come, as the settings will ask for them. */
type LaterChannels = {
  'app:update:status'(): UpdateRecord
  'app:update:check'(): UpdateRecord
}

export const answers: Answered<keyof LaterChannels> = {
  'app:update:status': false,
  'app:update:check': false,
}

export const askLater = askerOf<LaterChannels>()
