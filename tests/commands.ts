import { deviceFingerprint } from '../main/frame/settings'
import { pullAndApplyRemoteCommands } from '../main/sync/commands/pull'
import type { Shop } from './shop'

type Send = Shop['cloud']['sendCommand']

/** Leaves a command for this register in the cloud. */
export function leaveCommand({ cloud }: Shop, type: string, payload: unknown): ReturnType<Send> {
  const [company] = cloud.state.companies
  const fingerprint = deviceFingerprint()
  const device =
    company!.devices.find(known => known.fingerprint === fingerprint) ?? cloud.addDevice(company!, fingerprint, 'Caixa')
  return cloud.sendCommand(company!, device.id, type, payload as Parameters<Send>[3])
}

/** Has the register do it, and answers what the cloud heard: the result, or why it was refused. */
export async function obey(shop: Shop, type: string, payload: object): Promise<unknown> {
  const command = leaveCommand(shop, type, payload)
  await pullAndApplyRemoteCommands()
  return command.outcome
}
