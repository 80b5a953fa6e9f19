import type { AccountStatus } from '../../../../main/access/account/record'
import { type Answered, askerOf } from '../../later'

type DeviceRoles = { deviceRole?: unknown; local?: { deviceRole?: unknown } }

/** Operations of subsystems that are still to come, as the layout will ask for them. */
export type LaterChannels = {
  'sync:now'(request?: { forceFull?: boolean }): {
    status?: AccountStatus
    result?: { role?: unknown; catalog?: { applied?: number } } & Record<string, unknown>
  } & DeviceRoles
  'sync:local-status'(): DeviceRoles
  'sync:network-state'(state: { online: boolean }): unknown
  'maintenance:end'(): unknown
}

type LaterName = keyof LaterChannels

export const answers: Answered<LaterName> = {
  'sync:now': false,
  'sync:local-status': false,
  'sync:network-state': false,
  'maintenance:end': false,
}

const invoke = askerOf<LaterChannels>()

/** Undefined where nobody answers yet. */
export const ask = async <C extends LaterName>(
  channel: C,
  ...payload: Parameters<LaterChannels[C]>
): Promise<ReturnType<LaterChannels[C]> | undefined> => (answers[channel] ? invoke(channel, ...payload) : undefined)
