import { tellPresence } from '../../changes/schedule'
import { now } from '../../frame/clock'
import { getSetting, setSetting, setSettings } from '../../frame/settings'
import { safeResumeRoute } from '../../program/page/resume-route'

export type Presence = {
  currentScreen: string
  route: string
  isSelling: boolean
  sessionStartedAt: string
  [field: string]: unknown
}

/** Where the operator is; the other computers of the company see it. */
let presence: Presence = atLogin()
let heartbeat: NodeJS.Timeout | undefined

function atLogin(): Presence {
  return { currentScreen: 'login', route: '/', isSelling: false, sessionStartedAt: now() }
}

export const presenceState = (): Readonly<Presence> => presence

export function presentAtLogin(): void {
  clearTimeout(heartbeat)
  presence = atLogin()
}

export function presentAtDashboard(): void {
  presence = { ...presence, currentScreen: 'dashboard', route: '/', sessionStartedAt: now() }
}

/** Puts somebody where they stood before; a page that is loaded anew goes on there. What is sold tells itself again. */
export function presentAgain(former: Readonly<Presence>): void {
  clearTimeout(heartbeat)
  presence = { ...presence, ...former, isSelling: false }
  setSettings({ last_route: presence.route, last_screen: presence.currentScreen })
}

/** Another person took over where the last one stands. */
export function presentFromNow(): void {
  presence = { ...presence, sessionStartedAt: now() }
}

type PresenceUpdate = { route?: string; currentScreen?: string; isSelling?: boolean; [field: string]: unknown }

export function updatePresence(update: PresenceUpdate = {}): { ok: true; route: string } {
  const former = presence
  const route = safeResumeRoute(update.route || former.route || getSetting('last_route'))
  const currentScreen = String(update.currentScreen || former.currentScreen || getSetting('last_screen', 'dashboard'))
  presence = { ...former, ...update, route, currentScreen }
  setSetting('last_route', route)
  setSetting('last_screen', currentScreen)

  const moved =
    route !== former.route || currentScreen !== former.currentScreen || presence.isSelling !== former.isSelling
  if (moved) sendSoon()
  return { ok: true, route }
}

/** Somebody who walks through the screens is reported once, where they stop. */
function sendSoon(): void {
  clearTimeout(heartbeat)
  heartbeat = setTimeout(() => tellPresence('pendente'), 300)
  heartbeat.unref()
}
