import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import type { OperatorView } from '../../../common/people/operator'
import type { AccountStatus } from '../../../main/login/account/record'
import type { PinLoginSync } from '../../../main/sync/cycle/login-state'
import { useTaxOfficeCheck } from '../../fiscal/tax-office-check'
import { AssistantDrawer } from '../../help/assistant/AssistantDrawer'
import { useBranding } from '../appearance/use-branding'
import { keepLightTheme } from '../boot/prepare-page'
import { RouteErrorBoundary } from '../boot/RouteErrorBoundary'
import { RouteLoadingState } from '../boot/RouteLoadingState'
import { rendererApi } from '../client'
import { notify } from '../kit/notices/notify'
import { QuickLabelTooltip } from '../kit/notices/QuickLabelTooltip'
import { Toasts } from '../kit/notices/Toasts'
import { firePageEvent, usePageEvent } from '../page-events'
import { FirstRunTour, screens } from '../routes'
import { hasTypedSince } from '../words/focus'
import { tenantCacheScope } from '../words/tenant-scope'
import {
  closedBy,
  isAdministrator,
  isHostAdministrator,
  isManagedTerminal,
  isOwnerOrAdmin,
  isPosRoute,
  redirectFrom,
  refusalAt,
  visibleMenu,
  whyClosed,
} from './access'
import { Banners } from './Banners'
import { OwnerQuestion } from './dialogs/OwnerQuestion'
import { Header } from './Header'
import { HostProtectedNotice } from './HostProtectedNotice'
import { Layers, OpenMenu } from './Layers'
import { closeLayer, openLayer, useLayer } from './layer'
import { useConnection } from './live/connection'
import { useCashStatus } from './live/use-cash-status'
import { useFiscalTraining } from './live/use-fiscal-training'
import { useDeviceRole, useFullSync, useLoginSync } from './live/use-full-sync'
import { useKiosk } from './live/use-kiosk'
import { useNavigationModel } from './live/use-navigation-model'
import { useOperatorSwitch } from './live/use-operator-switch'
import { usePush } from './live/use-push'
import { usePushBridge } from './live/use-push-bridge'
import { runQuickAction, useShortcutKeys, useShortcutSettings } from './live/use-quick-actions'
import { useShopZone } from './live/use-shop-zone'
import { useTablesSwitch } from './live/use-tables-switch'
import { QuickRail } from './menu/QuickRail'
import { availableQuickActions, quickBarOf } from './menu/quick-bar'
import { FailureWatch, useNotices } from './notices/use-notices'
import { type CashStatus, type Shell, shellStore } from './shell'
import { pageTitle, shopName } from './titles'
import { useOnce } from './use-once'
import { verticalOf } from './vertical'

export type AppLayoutProps = {
  account: AccountStatus
  operator: OperatorView & { loginSync?: PinLoginSync }
  initialCashStatus: CashStatus | undefined
  startGuidedTour: boolean
  /** Back to the PIN screen. */
  onLogout(): Promise<void>
  /** Signs the company out of this computer. */
  onAccountLogout(): void
}

const screenPaths = new Set(screens.map(({ path }) => path))

/** The frame of every screen: quick rail, menu, head and notices around whatever the address names. */
export function AppLayout(props: AppLayoutProps) {
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const [account, setAccount] = useState(props.account)
  const [operator, setOperator] = useState(props.operator)
  useEffect(() => setAccount(props.account), [props.account])

  const branding = useBranding()
  const model = useNavigationModel(tenantCacheScope(account))
  const [deviceRole, keepDeviceRole] = useDeviceRole(operator.deviceRole)
  const tables = useTablesSwitch()
  // Screens show these: a new one is made only when something in it changed.
  const vertical = useMemo(() => verticalOf(account, tables), [account, tables])
  const place = useMemo(() => ({ operator, deviceRole, vertical }), [operator, deviceRole, vertical])
  const menu = useMemo(() => visibleMenu(place, screenPaths), [place])
  const { posPath } = vertical
  const onPos = isPosRoute(pathname)

  const cash = useCashStatus(props.initialCashStatus)
  const connection = useConnection(account)
  const notices = useNotices(account, operator.id, onPos)
  const training = useFiscalTraining(operator.id)
  const sync = useFullSync(setAccount, keepDeviceRole)
  const kiosk = useKiosk(closeLayer)
  const { shortcuts, bar, keep } = useShortcutSettings()
  const [handBacks, handBack] = useState(0)
  const switcher = useOperatorSwitch({
    operator,
    cashStatus: cash.status,
    onLogout: props.onLogout,
    onOperator: next => {
      setOperator(next)
      if (!isAdministrator(next)) handBack(times => times + 1)
      training.reread()
      cash.refresh()
    },
  })
  useLoginSync(props.operator.loginSync, setAccount)
  usePushBridge(notices.addFailure)
  useTaxOfficeCheck(isHostAdministrator(place))
  const zone = useShopZone()

  usePush('operator:changed', setOperator)
  usePush('operator:pin-wait', ({ message }) => notify(message))
  usePush('cash:close-required', () => cash.openDialog?.())
  usePush('navigate:route', route => navigate(route || '/'))
  // Whoever pressed the notice of an order wants to see that one.
  usePush('delivery:open-queue', ({ id }) => {
    if (menu.some(({ route }) => route === '/delivery')) navigate(`/delivery?order=${encodeURIComponent(id)}`)
  })

  const can = (id: string) => id !== 'open_cash_action' || !!cash.openDialog
  const available = availableQuickActions(place, menu, can).map(({ id }) => id)
  const run = (id: string) => {
    if (!can(id)) return
    runQuickAction(id, {
      path: pathname,
      place,
      menu,
      navigate,
      closeLayers: closeLayer,
      kiosk,
      syncNow: sync.run,
      openCash: () => cash.openDialog?.(),
    })
  }
  useShortcutKeys(shortcuts, onPos, run)

  // Where this person goes on after a start; whoever is somewhere they may not be is sent on.
  useOnce(() => {
    const address = location.hash
    const begun = performance.now()
    rendererApi
      .invoke('app:resume-state')
      .then(({ route, cashOpen }) => {
        // Who has gone somewhere meanwhile, types there, or reads what lies over the page, wants to be there.
        if (location.hash !== address || hasTypedSince(begun) || useLayer.getState().open) return
        const resume = route === '/pdv' ? posPath : route
        const target = menu.some(row => row.route === resume) ? resume : (redirectFrom('/', place, menu) ?? '/')
        if (target !== pathname) navigate(target, { replace: true })
        if (cashOpen && target === posPath) notify('Caixa aberto recuperado. Você voltou para a tela de venda.')
      })
      .catch(() => {
        // The first page is as good a start.
      })
  })
  const elsewhere = redirectFrom(pathname, place, menu)
  const lastOpen = useRef<string>(undefined)
  // Another person has taken over, or begins here. Whoever pressed a button that leads here reads why it is closed.
  useEffect(() => {
    const sentOn = lastOpen.current === undefined || lastOpen.current === pathname || isPosRoute(pathname)
    if (!elsewhere) lastOpen.current = pathname
    else if (sentOn && elsewhere !== pathname) navigate(elsewhere, { replace: true })
  }, [elsewhere, pathname, navigate])

  useEffect(() => {
    closeLayer()
    const currentScreen = pathname === '/' ? 'dashboard' : pathname.slice(1)
    rendererApi.invoke('presence:update', { currentScreen, route: pathname, isSelling: false }).catch(() => {
      // The next change of screen tells it.
    })
  }, [pathname])

  const title = pageTitle(pathname, menu)
  useEffect(() => {
    document.title = `${shopName(branding)} — ${title}`
  }, [branding, title])
  useOnce(keepLightTheme)
  usePageEvent('quorvo:app-theme', keepLightTheme)

  const shell: Shell = {
    account,
    operator,
    deviceRole,
    managedTerminal: isManagedTerminal(place),
    vertical,
    branding,
    menu,
    notify,
    connection,
    cash,
    notices: {
      unread: notices.unread,
      open() {
        notices.readAll()
        openLayer('notices')
      },
    },
    logoutAccount: props.onAccountLogout,
    kiosk: kiosk.locked,
    marketMode: kiosk.locked && onPos,
    toggleKiosk: kiosk.toggle,
    switching: cash.known && !account.maintenance ? switcher.switching : undefined,
    sync,
    startTour: FirstRunTour && isOwnerOrAdmin(operator) ? () => firePageEvent('quorvo:start-tour') : undefined,
    shortcuts,
    quickActions: bar,
    quickBar: quickBarOf(bar, available, posPath),
    availableQuickActionIds: available,
    runQuickAction: run,
    keepShortcuts: (keys, quickActions) => keep({ shortcuts: keys, quickActions }),
    training,
  }

  // The first screen finds the shell filled; later changes reach those who show them.
  useState(() => shellStore.setState(shell, true))
  useLayoutEffect(() => shellStore.setState(shell, true))

  const refusal = refusalAt(pathname, place) ?? whyClosed(pathname, place, menu)
  const by = closedBy(pathname, place)
  const screen = useMemo(() => {
    const { Screen } = screens.find(({ path }) => path === pathname) ?? screens[0]!
    // What an administrator has open is not for whoever gets the till back. The sale itself goes on.
    const whose = isPosRoute(pathname) ? '' : handBacks
    return (
      <RouteErrorBoundary key={`${pathname} ${zone} ${whose}`}>
        {zone === undefined ? (
          <main className="work">
            <RouteLoadingState />
          </main>
        ) : refusal ? (
          <HostProtectedNotice title={refusal} by={by} />
        ) : (
          <Screen />
        )}
      </RouteErrorBoundary>
    )
  }, [pathname, zone, refusal, by, handBacks])

  return (
    <>
      {onPos ? (
        <div className={`pos-route-content shell-nav-${model}477`} data-market={shell.marketMode || undefined}>
          {!!account.maintenance && <Banners account={account} />}
          {screen}
          <OpenMenu />
        </div>
      ) : (
        <div className={`frame shell-nav-${model}477`}>
          <QuickRail />
          <OpenMenu />
          <Header />
          <Banners account={account} alert={notices.alert} onDismiss={notices.dismissAlert} />
          {screen}
        </div>
      )}
      <QuickLabelTooltip />
      <Toasts />
      <FailureWatch onFailure={notices.addFailure} />
      <Layers
        notices={notices}
        onOperator={next => {
          setOperator(next)
          closeLayer()
        }}
      />
      {/* Nobody finds what somebody else has asked. */}
      <AssistantDrawer key={`${tenantCacheScope(account)} ${operator.id} ${operator.username}`} />
      {FirstRunTour && <FirstRunTour forceStart={props.startGuidedTour} />}
      {isOwnerOrAdmin(operator) && <OwnerQuestion key={operator.id} selling={onPos} />}
      {switcher.dialog}
      {kiosk.dialog}
    </>
  )
}
