import type { ComponentType } from 'react'
import type { OperatorView } from '../../common/operator'
import type { notify } from './kit/notices/notify'
import { FirstPage } from './layout/FirstPage'
import type { CashStatus } from './layout/shell'

/**
 * The screens of the program by their paths. A line here puts a screen into the menu, the quick bar and the keys, for
 * those who may open it; who may is written in layout/access.ts. What a screen needs to know it takes from `useShell()`.
 * An address that no line names shows the first one.
 */
export const screens: readonly [Screen, ...Screen[]] = [{ path: '/', Screen: FirstPage }]

type Screen = { path: string; Screen: ComponentType }

type CashDialogProps = {
  status: CashStatus | undefined
  operator: OperatorView
  notify: typeof notify
  onChanged(): void
  onClose(): void
}

/** Parts of the layout itself that other folders bring. What is not there yet has no button either. */
export const CashSessionDialog = undefined as ComponentType<CashDialogProps> | undefined
export const FirstRunTour = undefined as ComponentType<{ forceStart: boolean }> | undefined
