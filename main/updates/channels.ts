/*
 * Joins the update channels to the code that answers them, mostly by passing on the shared update
 * state. The manual check alone asks for an operator, while the others also answer before anybody
 * has logged in. Authorizing returns the token that the install channel later expects.
 */
import { textOf } from '../../common/fields'
import { byAnybody, byOperator } from '../access/guards'
import { now } from '../frame/clock'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { knowPeople } from '../login/pin/known-people'
import { publisher } from '../program/page/about'
import { updateAuthorization } from './authorization'
import { checkAndInstallUpdate } from './run/check'
import { installUpdate } from './run/install'
import { reconcilePendingUpdateOnStartup } from './state/startup'
import { setUpdateState, updateState } from './state/state'

/**
 * With the database closed, the setting is not read and automatic updates are reported as off.
 */
const toldWithSetting = () => ({
  ...updateState(),
  autoEnabled: state.databaseOpen && getSetting('auto_update_enabled') === '1',
})

/**
 * An update left pending is settled first, so that the check, and the state returned after it,
 * build on the outcome.
 */
async function startScreenUpdate() {
  reconcilePendingUpdateOnStartup()
  await checkAndInstallUpdate({ reason: 'startup-screen', promptOnly: true })
  return { ...toldWithSetting(), installing: false }
}

async function checkNow() {
  await checkAndInstallUpdate({ reason: 'manual', interactive: true })
  return { ...updateState(), installing: false }
}

/**
 * The people must be known before the PIN is looked up, because issuing searches the local users
 * at once and doesn't wait. If that step fails, no token is made.
 */
async function authorizeUpdate({ pin }: { pin: string }) {
  await knowPeople()
  return updateAuthorization.issue(pin)
}

/**
 * The address may come from the update state, so its scheme is tested before the desktop opens it;
 * plain HTTP or a file address ends in the error.
 */
async function openReleasePage() {
  const url = updateState().publicUrl || publisher.website
  if (!/^https:\/\//i.test(url)) throw new Error('A página pública da atualização ainda não foi configurada.')
  await state.desktop.openAddress(url)
  return { ok: true as const, url }
}

/**
 * Without a version, the one on offer is dismissed. The settings are written before the state is
 * set, and the answer takes the dismissed version from that new state. A mandatory update can be
 * dismissed too; the flag is merely handed back.
 */
function dismissUpdate({ version }: { version?: string } = {}) {
  const { availableVersion, mandatory, message } = updateState()
  setSetting('update_dismissed_version', textOf(version) || availableVersion)
  setSetting('update_dismissed_at', now())
  const { dismissedVersion } = setUpdateState({
    message: message || 'Atualização disponível. O PDV continuará funcionando normalmente.',
  })
  return { ok: true as const, mandatory, dismissedVersion }
}

/** The notice stands at the PIN screen, too. Whoever installs types an administrator's PIN there. */
export const updateChannels = byAnybody({
  'app:update:status': toldWithSetting,
  'app:update:startup': startScreenUpdate,
  'app:update:check': byOperator(checkNow),
  'app:update:authorize': authorizeUpdate,
  'app:update:install': installUpdate,
  'app:update:open-page': openReleasePage,
  'app:update:dismiss': dismissUpdate,
})
