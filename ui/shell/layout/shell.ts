import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import type { DeviceRoleState } from '../../../common/people/device-role'
import type { OperatorView } from '../../../common/people/operator'
import type { BlindCashSession, CashSession } from '../../../common/selling/cash'
import type { AccountStatus } from '../../../main/login/account/record'
import type { ResultOf } from '../../../main/program/channels'
import type { Branding } from '../appearance/branding'
import type { notify } from '../kit/notices/notify'
import type { ShortcutMap } from '../shortcuts/shortcut-map'
import type { ConnectionBadge } from './live/connection'
import type { FiscalTraining } from './live/use-fiscal-training'
import type { MenuRow } from './menu/menu'
import type { QuickBarEntry } from './menu/quick-bar'
import type { Vertical } from './vertical'

export type CashStatus = ResultOf<'cash:quick-status'>

/** The cash session in which one may sell now. */
export function openCashSessionOf(status: CashStatus | undefined): CashSession | BlindCashSession | null {
  const session = status?.session
  return session && (session.status || 'open').trim().toLowerCase() === 'open' ? session : null
}

/** Everything that the layout knows and can do, for the screens inside it and for the head of the selling screen. */
export type Shell = {
  account: AccountStatus
  operator: OperatorView
  deviceRole: DeviceRoleState
  /** The Host keeps this till's master data. */
  managedTerminal: boolean
  vertical: Vertical
  branding: Branding
  /** The rows that this person may open here. */
  menu: readonly MenuRow[]
  notify: typeof notify
  connection: ConnectionBadge

  cash: {
    status: CashStatus | undefined
    /** Somebody has answered whether a cash session is open. */
    known: boolean
    refresh(): Promise<void>
    /** Opens or closes the cash session, whichever is next. */
    openDialog: (() => void) | undefined
  }
  notices: { unread: number; open(): void }
  logoutAccount(): void

  /** The computer is nothing but a till now. */
  kiosk: boolean
  /** And its screen is the selling screen. */
  marketMode: boolean
  toggleKiosk(): void

  /** Another person at this till. Missing while nobody may change. */
  switching: { label: string; reason: string; detail: string; run(): void } | undefined
  sync: { busy: boolean; run(): void }
  startTour: (() => void) | undefined

  shortcuts: ShortcutMap
  /** The stored ids of the quick bar. */
  quickActions: readonly string[]
  quickBar: readonly QuickBarEntry[]
  availableQuickActionIds: readonly string[]
  runQuickAction(id: string): void
  keepShortcuts(shortcuts: unknown, quickActions: unknown): void

  training: FiscalTraining
}

/** Filled by the layout before the first screen inside it is drawn. */
export const shellStore = create<Shell>(() => ({}) as Shell)

/** Whether this person may open a screen here: what leads to another one is not offered. */
export const useScreenOpen = (route: string): boolean => useShell('menu').menu.some(row => row.route === route)

/** Some of it, by name: a component is drawn again only when one of these changes. */
export function useShell<Name extends keyof Shell>(...names: Name[]): Pick<Shell, Name> {
  return shellStore(
    useShallow(shell => Object.fromEntries(names.map(name => [name, shell[name]])) as Pick<Shell, Name>),
  )
}
