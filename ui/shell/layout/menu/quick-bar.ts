import { operatorHasPermission } from '../../../../common/people/roles'
import { orderQuickActions, quickActionPermission } from '../../shortcuts/quick-bar'
import type { MenuRow } from '../../tables/menu'
import { type QuickAction, quickActionById, quickActions } from '../../tables/quick-actions'
import type { Place } from '../access'

/** Carried out by the selling screen, wherever they were called from. */
const posActions = new Set<string>([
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
const kioskActions = new Set<string>(['toggle_kiosk', 'enter_kiosk', 'exit_kiosk'])

/** The screen on which an action without one of its own works; undefined for what works everywhere. */
export function homeOf(id: string, posPath: string): string | undefined {
  if (posActions.has(id) || kioskActions.has(id)) return posPath
  return id === 'new_product' || id === 'focus_catalog_search' ? '/produtos' : undefined
}

/** "/pdv" stands for the selling screen of whatever line of business this is. */
export const routeOf = (action: QuickAction, posPath: string): string | undefined =>
  action.route === '/pdv' ? posPath : action.route

export function availableQuickActions(
  place: Place,
  menu: readonly MenuRow[],
  can: (id: string) => boolean,
): QuickAction[] {
  const { vertical, operator } = place
  return quickActions.filter(action => {
    if (!action.quick || action.id === 'open_shortcuts') return false
    if (!operatorHasPermission(operator, quickActionPermission(action)) || !can(action.id)) return false
    if (action.id === 'open_tables' && !vertical.tables) return false
    if (action.id === 'open_deliveries524' && !vertical.gas) return false
    const screen = routeOf(action, vertical.posPath) ?? homeOf(action.id, vertical.posPath)
    return !screen || menu.some(row => row.route === screen)
  })
}

export type QuickBarEntry = Pick<QuickAction, 'id' | 'label' | 'Icon'> & { route?: string }

/** Shorter than in the list of shortcuts: they stand beside an icon. */
const shortNames: Record<string, string> = {
  '/retaguarda': 'Retaguarda',
  '/autopecas': 'Autopeças',
  '/petshop': 'Pet Shop',
  '/produtos': 'Produtos',
  '/clientes': 'Clientes',
  '/vendas': 'Vendas',
  '/reposicao': 'Estoque',
  '/financeiro': 'Financeiro',
  '/relatorios': 'Relatórios',
  '/configuracoes': 'Configurações',
  '/tutoriais': 'Ajuda',
}

const always = ['open_dashboard', 'open_deliveries524']

export function quickBarOf(saved: readonly string[], available: readonly string[], posPath: string): QuickBarEntry[] {
  const chosen = orderQuickActions(saved, available).filter(id => !always.includes(id))
  return [...always.filter(id => available.includes(id)), ...chosen].map(id => {
    const action = quickActionById.get(id)!
    const route = routeOf(action, posPath)
    const label = route === posPath ? 'Frente de caixa' : ((route && shortNames[route]) ?? action.label)
    return { id: action.id, Icon: action.Icon, label, route }
  })
}
