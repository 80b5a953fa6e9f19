/*
 * Runs role assignments against stored settings to check when the Host guard refuses a change, and
 * when a terminal's sync progress is reset.
 */
import { afterEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { getSetting } from '../frame/settings'
import { saveDeviceRoleState } from './role'

let shop: Shop
afterEach(() => shop.close())

const host = { device_role: 'host', cloud_device_id: 'me', host_device_id: 'me', host_assigned_at: '2026-01-01' }
const terminal = { device_role: 'terminal', cloud_device_id: 'me', host_device_id: 'h1', host_master_revision: '7' }
/**
 * The guard lets a Host go only with both flags, a Host id and an assignment date together.
 */
const byAdministrator = { assignmentLocked: true, changeRequiresPlatformAdmin: true, hostAssignedAt: '2026-02-01' }

// An empty assignment reads as "legacy". The Host is guarded against that, the terminal is not.
// The new computer passes because it has no earlier Host id to protect.
test.each([
  ['a Host told to follow itself', host, { role: 'terminal', hostDeviceId: 'me' }, 'host'],
  ['a Host told to follow another', host, { role: 'terminal', hostDeviceId: 'h2' }, 'host'],
  ['a Host told nothing', host, {}, 'host'],
  ['a Host moved by the administrator', host, { role: 'terminal', hostDeviceId: 'h2', ...byAdministrator }, 'terminal'],
  ['a terminal told nothing', terminal, {}, 'legacy'],
  ['a new computer', {}, { role: 'terminal', hostDeviceId: 'h1', deviceId: 'me' }, 'terminal'],
])('%s', async (_, settings, assignment, role) => {
  shop = await openShop({ settings })
  expect(saveDeviceRoleState(assignment).role).toBe(role)
  // The timestamp is written only on refusal, which here means the rows that stay "host".
  expect(getSetting('host_role_guard_last_blocked_at') !== '').toBe(role === 'host')
})

test.each([
  ['the same Host', 'h1', '7'],
  ['another Host', 'h2', '0'],
])("a terminal keeps what it has of %s's data", async (_, hostDeviceId, revision) => {
  // The terminal starts at revision 7 under h1, so only a move to h2 sets it to 0.
  shop = await openShop({ settings: terminal })
  saveDeviceRoleState({ role: 'terminal', hostDeviceId })
  expect(getSetting('host_master_revision')).toBe(revision)
})
