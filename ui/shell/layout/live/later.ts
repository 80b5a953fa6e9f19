import type { AccountStatus } from '../../../../main/access/account/record'
import type { ChannelName } from '../../../../main/frame/channels'
import { rendererApi } from '../../client'

type DeviceRoles = { deviceRole?: unknown; local?: { deviceRole?: unknown } }

/** Operations of subsystems that are still to come, as the layout will ask for them. */
export type LaterChannels = {
  'db:list'(request: { table: 'settings' }): { key: string; value: string }[]
  'sync:now'(request?: { forceFull?: boolean }): {
    status?: AccountStatus
    result?: { role?: unknown; catalog?: { applied?: number } } & Record<string, unknown>
  } & DeviceRoles
  'sync:local-status'(): DeviceRoles
  'sync:network-state'(state: { online: boolean }): unknown
  'cloud:health'(): { ok?: boolean }
  'notifications:important'(): { rows?: unknown[] }
  'maintenance:end'(): unknown
  'fiscal:training-mode:get'(): TrainingMode
  'fiscal:training-mode:set'(state: { trainingMode: boolean }): TrainingMode
}

export type TrainingMode = { ok?: boolean; error?: string; message?: string; trainingMode?: boolean }

type LaterName = keyof LaterChannels

/**
 * Which of them the main process answers. As soon as it does, the type checker asks for a true here, and what hangs on
 * the operation appears on the screen.
 */
export const answers: { [C in LaterName]: C extends ChannelName ? true : false } = {
  'db:list': true,
  'sync:now': false,
  'sync:local-status': false,
  'sync:network-state': false,
  'cloud:health': true,
  'notifications:important': true,
  'maintenance:end': false,
  'fiscal:training-mode:get': false,
  'fiscal:training-mode:set': false,
}

/** Undefined where nobody answers yet. */
export async function ask<C extends LaterName>(
  channel: C,
  ...[payload]: Parameters<LaterChannels[C]>
): Promise<ReturnType<LaterChannels[C]> | undefined> {
  if (!answers[channel]) return undefined
  const invoke = rendererApi.invoke as unknown as (
    channel: C,
    payload: unknown,
  ) => Promise<ReturnType<LaterChannels[C]>>
  return invoke(channel, payload)
}
