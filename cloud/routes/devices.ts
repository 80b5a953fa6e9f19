/*
 * Keeps each computer's standing with its company. Handlers find the calling computer with
 * deviceOf and change that shared record in place, so a name or presence kept by one request shows
 * in the next. Presence also carries cash closures, which are handed on and acknowledged in the
 * same answer. Operator claims live in one map on the company: a claim writes the computer and its
 * nonce there, and a later check compares against it.
 */
import { type CompanyAsk, type CompanyRoutes, now, Refusal, record, records, text } from '../ask'
import { deviceOf, deviceRole, isOnline, keepPresence } from '../devices'
import { keepClosure } from './cash/cash'
import { masterState } from './master'

export const deviceRoutes: CompanyRoutes = {
  'POST /api/devices/register': ask => {
    const device = deviceOf(ask)
    // A blank name keeps the one the computer already has.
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
    // The closures are kept before their ids go into the answer, so if keeping one throws, none is
    // acknowledged.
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

function claimOperator(ask: CompanyAsk) {
  const { company, body } = ask
  const device = deviceOf(ask)
  const key = text(body.operatorKey)
  if (!key) throw new Refusal(422, 'Operador não informado.')
  // No claim, or a claim by a computer since removed, leaves holder undefined and the way free.
  const holder = company.devices.find(one => one.id === company.operatorClaims.get(key)?.deviceId)
  // A computer that is gone for good would keep its cashier from working for ever.
  if (holder && holder !== device && holder.presence.cashOpen === true && isOnline(holder)) {
    const message = `Este funcionário está com caixa aberto em ${holder.alias || holder.name}.`
    return { ok: true, blocked: true, message, deviceId: holder.id }
  }
  // Claiming again from the same computer replaces the nonce, which ends the session that held the
  // earlier one.
  company.operatorClaims.set(key, { deviceId: device.id, nonce: text(body.nonce) })
  return { ok: true, active: true, blocked: false, deviceId: device.id }
}

function checkOperator(ask: CompanyAsk) {
  const device = deviceOf(ask)
  const claim = ask.company.operatorClaims.get(text(ask.body.operatorKey))
  if (claim?.deviceId === device.id && claim.nonce === text(ask.body.nonce)) {
    return { ok: true, active: true, deviceId: device.id }
  }
  // A wrong nonce on the same computer is inactive too, but gives no reason, since no other
  // computer took over.
  const replaced = claim !== undefined && claim.deviceId !== device.id
  return {
    ok: true,
    active: false,
    deviceId: claim?.deviceId ?? '',
    reason: replaced ? 'replaced_by_other_device' : '',
  }
}
