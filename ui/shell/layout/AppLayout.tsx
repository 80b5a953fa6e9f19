import { useEffect, useMemo, useRef, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import type { OperatorView } from '../../../common/operator'
import type { AccountStatus } from '../../../main/access/account-record'
import { useBranding } from '../appearance/use-branding'
import { rendererApi } from '../client'
import { notify } from '../kit/notices/notify'
import { QuickLabelTooltip } from '../kit/notices/QuickLabelTooltip'
import { Toasts } from '../kit/notices/Toasts'
import { RouteErrorBoundary } from '../RouteErrorBoundary'
import { screens } from '../routes'
import { useNavigationModel } from '../use-navigation-model'
import { tenantCacheScope } from '../tables/tenant-scope'
import { isManagedTerminal, isPosRoute, redirectFrom, refusalAt, visibleMenu } from './access'
import { Banners } from './Banners'
import { useConnection } from './connection'
import { Header } from './Header'
import { HostProtectedNotice } from './HostProtectedNotice'
import { MenuDrawer } from './MenuDrawer'
import { NoticeCentre } from './NoticeCentre'
import { QuickRail } from './QuickRail'
import { type CashStatus, type Shell, ShellContext } from './shell'
import { pageTitle, useDocumentTitle } from './titles'
import { useCashStatus } from './use-cash-status'
import { useDeviceRole } from './use-device-role'
import { useFiscalTraining } from './use-fiscal-training'
import { useFullSync } from './use-full-sync'
import { useKiosk } from './use-kiosk'
import { useLoginSync } from './use-login-sync'
import { useNotices } from './use-notices'
import { useOperatorSwitch } from './use-operator-switch'
import { usePushBridge } from './use-push-bridge'
import { useQuickActions } from './use-quick-actions'
import { useTablesSwitch } from './use-tables-switch'
import { verticalOf } from './vertical'

export type AppLayoutProps = {
  account: AccountStatus
  operator: OperatorView
  initialCashStatus: CashStatus | undefined
  startGuidedTour: boolean
  /** Back to the PIN screen. */
  onLogout(): Promise<void>
  /** Signs the company out of this computer. */
  onAccountLogout(): Promise<void>
}

/** The frame of every screen: quick rail, menu, head and notices around whatever the address names. */
export function AppLayout(props: AppLayoutProps) {
  const { onLogout, onAccountLogout } = props
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const [account, setAccount] = useState(props.account)
  const [operator, setOperator] = useState(props.operator)
  const [layer, setLayer] = useState<'menu' | 'more' | 'notices' | 'cash' | 'profile' | 'companies' | null>(null)
  useEffect(() => setAccount(props.account), [props.account])

  const branding = useBranding()
  const model = useNavigationModel(tenantCacheScope(account))
  const deviceRole = useDeviceRole(operator.deviceRole)
  const vertical = verticalOf(account, useTablesSwitch())
  const place = { operator, deviceRole, vertical }
  const menu = visibleMenu(place, screenPaths)
  const cash = useCashStatus(props.initialCashStatus)
  const connection = useConnection(account)
  const notices = useNotices(account)
  const training = useFiscalTraining(operator.id)
  const sync = useFullSync(setAccount, deviceRole)
  const onPos = isPosRoute(pathname)
  const close = () => setLayer(null)
}
