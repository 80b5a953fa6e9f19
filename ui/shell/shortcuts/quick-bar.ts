import { defaultQuickBars, QUICK_BAR_SIZE, type QuickActionRow } from '../../../common/company/quick-actions'
import { storedList } from '../../../common/json'
import { mainMenu } from '../layout/menu/menu'
import { quickActionById } from '../layout/menu/quick-actions'

/** Carried out by the selling screen, wherever they were called from. */
const posActions = new Set([
  'focus_product_search',
  'new_sale',
  'select_customer',
  'cpf_invoice',
  'finish_sale',
  'toggle_kiosk',
  'enter_kiosk',
  'exit_kiosk',
  'previous_product_page',
  'next_product_page',
  'clear_sale',
  'checkout_payment_cash',
  'checkout_payment_pix',
  'checkout_payment_debit',
  'checkout_payment_credit',
  'checkout_payment_store_credit',
])

/** The screen on which an action without one of its own works; undefined for what works everywhere. */
export function homeOf(id: string, posPath: string): string | undefined {
  if (posActions.has(id)) return posPath
  return id === 'new_product' || id === 'focus_catalog_search' ? '/produtos' : undefined
}

/** The right that an action needs: that of the screen it opens, or of the screen it works on. */
export function quickActionPermission(action: Pick<QuickActionRow, 'id' | 'route'> | null | undefined): string {
  if (!action) return 'public'
  const screen = action.route ?? homeOf(action.id, '/pdv')
  const row = mainMenu.find(({ route }) => route === screen)
  return row?.permission ?? (action.id === 'open_cash_action' ? 'cash' : 'public')
}

const unique = (ids: readonly string[]) => [...new Set(ids)]

/** The stored quick bar, as a list or as JSON, without what is no button any more. */
export function parseQuickActions(saved: unknown): string[] {
  const list = typeof saved === 'string' ? storedList(saved) : saved
  if (!Array.isArray(list)) return []
  return unique(list.map(String).filter(id => quickActionById.get(id)?.quick)).slice(0, QUICK_BAR_SIZE)
}

export function quickActionsOrDefault(saved: unknown): string[] {
  const list = parseQuickActions(saved)
  return list.length > 0 ? list : [...defaultQuickBars.retail]
}

/** What a shop of this line of business uses most, as far as it may. */
function verticalDefaultQuickActions(available: readonly string[]): string[] {
  let bar: readonly string[] = defaultQuickBars.retail
  if (available.includes('open_autoparts_management')) bar = defaultQuickBars.autoparts
  else if (available.includes('open_petshop_management')) bar = defaultQuickBars.petshop
  else if (available.includes('open_tables')) bar = defaultQuickBars.restaurant
  return available.length > 0 ? bar.filter(id => available.includes(id)) : [...bar]
}

/** The quick bar: the sales channels first, then the company's choice, filled up with what people use most. */
export function orderQuickActions(saved: unknown, available: readonly string[]): string[] {
  const candidates = [
    'open_catalog_online',
    'open_delivery',
    'open_ifood',
    'open_99food',
    ...parseQuickActions(saved),
    'open_credit',
    'open_quotes',
    'open_reports',
    ...verticalDefaultQuickActions(available),
    ...available,
  ]
  return unique(candidates.filter(id => available.includes(id))).slice(0, QUICK_BAR_SIZE)
}
