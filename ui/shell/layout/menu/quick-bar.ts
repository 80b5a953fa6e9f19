import { operatorHasPermission } from '../../../../common/people/roles'
import { homeOf, orderQuickActions, quickActionPermission } from '../../shortcuts/quick-bar'
import type { Place } from '../access'
import type { MenuRow } from './menu'
import { type QuickAction, quickActionById, quickActions } from './quick-actions'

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
