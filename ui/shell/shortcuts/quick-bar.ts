import { defaultQuickBars, QUICK_BAR_SIZE, type QuickActionRow } from '../../../common/company/quick-actions'
import { mainMenu } from '../tables/menu'
import { quickActionById } from '../tables/quick-actions'

const sellActions = new Set([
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

/** The right that an action needs: that of the screen it opens, or of the screen it works on. */
export function quickActionPermission(action: Pick<QuickActionRow, 'id' | 'route'> | null | undefined): string {
  if (!action) return 'public'
  const row = action.route && mainMenu.find(({ route }) => route === action.route)
  if (row) return row.permission
  if (sellActions.has(action.id)) return 'sell'
  if (action.id === 'new_product' || action.id === 'focus_catalog_search') return 'products'
  return action.id === 'open_cash_action' ? 'cash' : 'public'
}

const unique = (ids: readonly string[]) => [...new Set(ids)]

/** The stored quick bar, as a list or as JSON, without what is no button any more. */
export function parseQuickActions(saved: unknown): string[] {
  let list = saved
  if (typeof saved === 'string') {
    try {
      list = JSON.parse(saved || '[]')
    } catch {
      return []
    }
  }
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
