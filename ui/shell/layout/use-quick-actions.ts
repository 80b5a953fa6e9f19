/*
 * Keeps the shop's shortcuts and quick bar in state, finds the action that a key press stands for,
 * and carries actions out. A press goes from the window listener through actionOfKey, and the id
 * found there is given to the caller's run function. runQuickAction checks the permission first
 * and then navigates, fires a page event or calls one of the ports it was handed. Settings come
 * from the database once at the start and after a sync, while change events bring new values
 * directly.
 */
import { useEffect, useRef, useState } from 'react'
import { operatorHasPermission } from '../../../common/roles'
import { isBlockingUiOpen } from '../kit/dialogs/blocking-ui'
import { notify } from '../kit/notices/notify'
import { isCapturingShortcut, normalizeShortcut, shortcutFromEvent } from '../shortcuts/key-text'
import { quickActionPermission, quickActionsOrDefault } from '../shortcuts/quick-bar'
import { normalizeShortcutMap, type ShortcutMap } from '../shortcuts/shortcut-map'
import { isScannerActive } from '../tables/focus'
import type { MenuRow } from '../tables/menu'
import { quickActionById, quickActions } from '../tables/quick-actions'
import { isPosRoute, type Place } from './access'
import { ask } from './later'
import { routeOf } from './quick-bar'
import { useOnce } from './use-once'
import { firePageEvent, usePageEvent } from './use-polling'
import { usePush } from './use-push'

type Stored = { shortcuts?: unknown; quickActions?: unknown } | null | undefined

/** The company's keys and quick bar, as they are stored now. */
export function useShortcutSettings() {
  const [shortcuts, setShortcuts] = useState<ShortcutMap>(() => normalizeShortcutMap({}))
  const [bar, setBar] = useState<string[]>(() => quickActionsOrDefault([]))

  // A field that is undefined was not part of the message and leaves its state alone, so an event
  // may carry the shortcuts without the quick bar. A setting without a row arrives from read as
  // '', which is not undefined and therefore goes through the normalizer.
  function keep(stored: Stored) {
    if (stored?.shortcuts !== undefined) setShortcuts(normalizeShortcutMap(stored.shortcuts))
    if (stored?.quickActions !== undefined) setBar(quickActionsOrDefault(stored.quickActions))
  }
  async function read() {
    try {
      const rows = await ask('db:list', { table: 'settings' })
      if (!rows) return
      const value = (key: string) => rows.find(row => row.key === key)?.value ?? ''
      keep({ shortcuts: value('pdv_shortcuts_json'), quickActions: value('pdv_quick_actions_json') })
    } catch {
      // The keys that are known go on working.
    }
  }
  // The braces of void matter: an effect may return only a clean-up function, and read returns a
  // promise.
  useOnce(() => void read())
  usePageEvent('quorvo:sync-complete', read)
  usePageEvent<Stored>('quorvo:shortcuts-changed', keep)
  usePush<Stored>('shortcuts:changed', keep)
  return { shortcuts, bar, keep }
}

/** Carried out by the selling screen, wherever it was called from. */
const posActions = new Set([
  'focus_product_search',
  'new_sale',
  'select_customer',
  'cpf_invoice',
  'finish_sale',
  'checkout_payment_cash',
  'checkout_payment_pix',
  'checkout_payment_debit',
  'checkout_payment_credit',
  'checkout_payment_store_credit',
  'previous_product_page',
  'next_product_page',
  'clear_sale',
])

/** A screen that was only just called for needs a moment to hear what it shall do. */
const screenReadyMs = 260

/**
 * The state of the moment and the means to act on it. Path, menu and kiosk.locked are read as they
 * were at the call, so pass fresh ones each time.
 */
export type QuickActionPorts = {
  path: string
  place: Place
  menu: readonly MenuRow[]
  navigate(path: string): void
  closeLayers(): void
  kiosk: { locked: boolean; toggle(): void }
  syncNow(): void
  openCash(): void
}

export function runQuickAction(id: string, ports: QuickActionPorts): void {
  const { path, place, menu, navigate, kiosk } = ports
  const { posPath, gas, tables } = place.vertical
  const action = quickActionById.get(id)
  if (!action) return
  // Checked before any layer closes, so a refused action leaves open dialogs as they are.
  if (!operatorHasPermission(place.operator, quickActionPermission(action)))
    return notify('Seu operador não tem permissão para esta função.', 'warning')
  ports.closeLayers()
  if (id === 'open_deliveries524' && gas && path.startsWith('/pdv')) return firePageEvent('quorvo:open-deliveries')
  if (id === 'open_tables' && !tables)
    return notify('Mesas e comandas não estão ativadas para esta empresa.', 'warning')

  // An action with a route of its own ends here, either by navigating or with the warning. The
  // branches further down are for those without one.
  const route = routeOf(action, posPath)
  if (route) {
    if (menu.some(row => row.route === route)) return navigate(route)
    return notify('Este recurso não está disponível para sua conta ou operador.', 'warning')
  }

  /** On the screen that it belongs to, at once; else after that screen has come. */
  const at = (there: boolean, screen: string, run: () => void) => {
    if (there) return run()
    // The menu knows routes without a query. From '/vendas', 'new_product' checks '/produtos',
    // navigates to '/produtos?novo=1' and fires its event 260 ms later.
    if (!menu.some(row => row.route === screen.split('?')[0]))
      return notify('Este recurso não está disponível para sua conta ou operador.', 'warning')
    navigate(screen)
    setTimeout(run, screenReadyMs)
  }
  const tellScreen = () => firePageEvent('quorvo:shortcut-action', { actionId: id })
  const onPos = isPosRoute(path)

  if (posActions.has(id)) at(onPos, posPath, tellScreen)
  else if (id === 'toggle_kiosk') at(onPos, posPath, kiosk.toggle)
  else if (id === 'enter_kiosk') {
    // Entering and leaving share one toggle, so the lock is checked first; without that,
    // 'enter_kiosk' would leave a kiosk that is already on.
    if (kiosk.locked) notify('O modo caixa já está ativo.')
    else at(onPos, posPath, kiosk.toggle)
  } else if (id === 'exit_kiosk') {
    if (kiosk.locked) kiosk.toggle()
    else notify('O computador já está fora do modo caixa.')
  } else if (id === 'new_product') at(path.startsWith('/produtos'), '/produtos?novo=1', tellScreen)
  else if (id === 'focus_catalog_search') at(path.startsWith('/produtos'), '/produtos?foco=1', tellScreen)
  else if (id === 'open_cash_action') ports.openCash()
  else if (id === 'sync_now') ports.syncNow()
}

const typingPlaces = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])'

/** The action that a key press means here; undefined when the key belongs to the screen. */
export function actionOfKey(event: KeyboardEvent, shortcuts: ShortcutMap, onPos: boolean) {
  // A key held down sends repeats, which would run the action again and again.
  if (event.repeat || isBlockingUiOpen()) return undefined
  if (onPos) {
    // Shift is not counted: Shift+A is still typing and stays with the selling screen, while
    // Ctrl+A may be a shortcut. Arrows stay there with any modifier.
    const plain = !event.ctrlKey && !event.altKey && !event.metaKey
    if (event.key.startsWith('Arrow') || (plain && /^[0-9a-z]$/i.test(event.key))) return undefined
    // While the scanner is active, Enter and Tab are left to the screen, even if a shortcut uses
    // them.
    if ((event.key === 'Enter' || event.key === 'Tab') && isScannerActive()) return undefined
  }
  const pressed = shortcutFromEvent(event)
  // When two actions share a key, the first in quickActions wins. A press that gives no shortcut
  // text matches nothing, not even an action whose own shortcut is empty.
  const action = pressed ? quickActions.find(({ id }) => normalizeShortcut(shortcuts[id]) === pressed) : undefined
  if (!action || isCapturingShortcut()) return undefined
  return action.allowInInput || !document.activeElement?.matches(typingPlaces) ? action : undefined
}

/** The layout's keys hear a press before the screens do. */
export function useShortcutKeys(shortcuts: ShortcutMap, onPos: boolean, run: (id: string) => void): void {
  const latest = useRef({ shortcuts, onPos, run })
  // Renewed on every render, so the listener that is registered once still sees the present
  // shortcuts, screen and run function.
  latest.current = { shortcuts, onPos, run }
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      const { shortcuts, onPos, run } = latest.current
      const action = actionOfKey(event, shortcuts, onPos)
      if (!action) return
      // Only a press that has an action is swallowed; all others go on to the screen untouched.
      event.preventDefault()
      event.stopPropagation()
      run(action.id)
    }
    window.addEventListener('keydown', onKey, true)
    // The capture flag must be the same as when adding, or the listener would stay on the window.
    return () => window.removeEventListener('keydown', onKey, true)
  }, [])
}
