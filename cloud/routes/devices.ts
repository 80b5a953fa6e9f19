import { randomUUID } from 'node:crypto'
import { type CompanyAsk, type CompanyRoutes, now, Refusal, record, records, text } from '../ask'
import type { Company, Device } from '../state'
import { keepClosure } from './cash'
import { masterState } from './master'

export const deviceRoutes: CompanyRoutes = {
  'POST /api/devices/register': ask => {
    const device = deviceOf(ask)
    device.name = text(ask.body.name) || device.name
    return {
      ok: true,
      tenantId: ask.company.tenantId,
      device: { id: device.id, name: device.name },
      deviceRole: deviceRole(ask.company, device),
    }
  },
  'GET /api/sync/device-role': ask => ({
    ok: true,
    tenantId: ask.company.tenantId,
    deviceRole: deviceRole(ask.company, deviceOf(ask)),
    master: masterState(ask.company, ask.query.get('revision')),
  }),
  'POST /api/sync/host-bootstrap544': ask => {
    deviceOf(ask).bootstrapRequired = false
    return { ok: true }
  },
  'POST /api/sync/presence': ask => {
    const { company, body } = ask
    const device = deviceOf(ask)
    const presence = record(body.presence)
    keepPresence(device, presence)
    const closures = records(presence.recentCashClosures)
    for (const closure of closures) keepClosure(company, device, closure)
    return {
      ok: true,
      tenantId: company.tenantId,
      deviceRole: deviceRole(company, device),
      cashClosureAckIds: closures.map(closure => closure.sessionId),
      serverTime: now(),
    }
  },
  'GET /api/sync/status': ({ company }) => ({
    ok: true,
    onlineDevices: company.devices.filter(isOnline).length,
    commandsPending: company.commands.filter(command => command.status === 'pending').length,
    latest: { app_version: company.devices.at(-1)?.appVersion ?? '' },
  }),
  'POST /api/sync/diagnostic': () => ({ ok: true }),
  'POST /api/sync/operator-session/claim': claimOperator,
  'POST /api/sync/operator-session/check': checkOperator,
}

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

function claimOperator(ask: CompanyAsk) {
  const { company, body } = ask
  const device = deviceOf(ask)
  const key = text(body.operatorKey)
  if (!key) throw new Refusal(422, 'Operador não informado.')
  const holder = company.devices.find(one => one.id === company.operatorClaims.get(key)?.deviceId)
  if (holder && holder !== device && holder.presence.cashOpen === true) {
    const message = `Este funcionário está com caixa aberto em ${holder.alias || holder.name}.`
    return { ok: true, blocked: true, message, deviceId: holder.id }
  }
  company.operatorClaims.set(key, { deviceId: device.id, nonce: text(body.nonce) })
  return { ok: true, active: true, blocked: false, deviceId: device.id }
}

function checkOperator(ask: CompanyAsk) {
  const device = deviceOf(ask)
  const claim = ask.company.operatorClaims.get(text(ask.body.operatorKey))
  if (claim?.deviceId === device.id && claim.nonce === text(ask.body.nonce)) {
    return { ok: true, active: true, deviceId: device.id }
  }
  const replaced = claim !== undefined && claim.deviceId !== device.id
  return {
    ok: true,
    active: false,
    deviceId: claim?.deviceId ?? '',
    reason: replaced ? 'replaced_by_other_device' : '',
  }
}
