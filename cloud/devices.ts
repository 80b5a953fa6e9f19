import { randomUUID } from 'node:crypto'
import { type CompanyAsk, now, Refusal, text } from './ask'
import type { Company, Device } from './state'

/** The company's computers, and which of them is the Host. */

export function findDevice({ company, body, query }: CompanyAsk): Device | undefined {
  const fingerprint = text(body.fingerprint) || text(query.get('fingerprint'))
  return company.devices.find(device => device.fingerprint === fingerprint)
}

/**
 * The computer that asks, made known at first sight; the company's first one becomes its Host. The hardware hash never
 * counts here: on a developer's machine a Host and its terminals run side by side and share it.
 */
export function deviceOf(ask: CompanyAsk): Device {
  const fingerprint = text(ask.body.fingerprint) || text(ask.query.get('fingerprint'))
  if (!fingerprint) throw new Refusal(422, 'O computador não se identificou.', 'FINGERPRINT_REQUIRED')
  return findDevice(ask) ?? addDevice(ask.company, fingerprint)
}

export function addDevice(company: Company, fingerprint: string, name = 'Computador'): Device {
  const device: Device = {
    id: randomUUID(),
    fingerprint,
    name,
    alias: '',
    appVersion: '',
    presence: {},
    seenAt: now(),
    bootstrapRequired: false,
    fiscalMode: null,
  }
  company.devices.push(device)
  if (!company.hostDeviceId) {
    company.hostDeviceId = device.id
    company.hostAssignedAt = now()
  }
  return device
}

export function deviceRole(company: Company, device: Device) {
  const isHost = device.id === company.hostDeviceId
  const host = company.devices.find(one => one.id === company.hostDeviceId)
  return {
    role: isHost ? 'host' : 'terminal',
    isHost,
    deviceId: device.id,
    hostDeviceId: company.hostDeviceId,
    hostName: host?.name ?? '',
    // Constant while the Host stays the same: a new time makes it upload its whole catalog again.
    hostAssignedAt: company.hostAssignedAt,
    assignmentLocked: true,
    changeRequiresPlatformAdmin: true,
    bootstrapRequired: device.bootstrapRequired,
  }
}

export function hostOnly(ask: CompanyAsk): Device {
  const device = deviceOf(ask)
  if (device.id !== ask.company.hostDeviceId) {
    throw new Refusal(403, 'Somente o computador Host da empresa pode fazer isso.', 'HOST_REQUIRED')
  }
  return device
}

export function keepPresence(device: Device, presence: Device['presence']): void {
  device.presence = presence
  device.appVersion = text(presence.appVersion) || device.appVersion
  device.name = text(presence.computerName) || device.name
  device.seenAt = now()
}

/** Registers report about every 20 seconds. */
export const isOnline = (device: Device): boolean => Date.now() - Date.parse(device.seenAt) < 60_000
