import type { DeviceRoleState } from '../../../common/people/device-role'
import { isOwnerAdminRole, type OperatorRights, operatorHasPermission } from '../../../common/people/roles'
import { type MenuRow, mainMenu } from './menu/menu'
import { featureAvailable, type Vertical } from './vertical'

/** Who is in front of which computer of which kind of company: all that decides what they see. */
export type Place = {
  operator: OperatorRights
  deviceRole: Pick<DeviceRoleState, 'managed' | 'isHost' | 'endsWorkshop'>
  vertical: Vertical
}

const hasAll = ({ permissions }: OperatorRights) => permissions?.includes('*') ?? false
const roleIs = ({ role }: OperatorRights, ...roles: string[]) => roles.includes(String(role ?? '').toLowerCase())

export const isAdministrator = (operator: OperatorRights) => hasAll(operator) || isOwnerAdminRole(operator.role)
/** Exactly the stored roles: who answers for the company, not who may open its doors. */
export const isOwnerOrAdmin = (operator: OperatorRights) => hasAll(operator) || roleIs(operator, 'owner', 'admin')
export const isManagement = (operator: OperatorRights) => isOwnerOrAdmin(operator) || roleIs(operator, 'manager')

/** A till whose data the Host keeps. */
export const isManagedTerminal = ({ deviceRole }: Place) => deviceRole.managed && !deviceRole.isHost
export const isHostAdministrator = (place: Place) => isAdministrator(place.operator) && !isManagedTerminal(place)

const posRoutes = ['/venda-rapida', '/pdv', '/pdv-autopecas', '/pdv-petshop']
export const isPosRoute = (path: string): boolean => posRoutes.includes(path)

const gasRoutes = ['/entregas-gas', '/relatorios-entregas']
const hostRoutes = ['/retaguarda', '/produtos', '/autopecas', '/petshop', '/fiscal', '/usuarios']

function foreignRoutes({ gas, autoparts, petshop, tables }: Vertical): string[] {
  const others = gas ? [] : gasRoutes
  if (autoparts) return [...others, '/pdv', '/pdv-petshop', '/petshop', '/comandas', '/devolucoes']
  if (petshop) return [...others, '/pdv', '/pdv-autopecas', '/autopecas', '/comandas', '/devolucoes']
  return [...others, '/pdv-autopecas', '/autopecas', '/pdv-petshop', '/petshop', ...(tables ? [] : ['/comandas'])]
}

/** What the Host keeps for itself. A former one brings the cars in its workshop to their end. */
const closedByHost = (place: Place): string[] =>
  isManagedTerminal(place) ? hostRoutes.filter(path => path !== '/autopecas' || !place.deviceRole.endsWorkshop) : []

/** The rows that this person may open here, of those whose screens there are. */
export function visibleMenu(place: Place, screens: ReadonlySet<string>): MenuRow[] {
  const hidden = new Set([...foreignRoutes(place.vertical), ...closedByHost(place)])
  return mainMenu.filter(
    row =>
      screens.has(row.route) &&
      !hidden.has(row.route) &&
      operatorHasPermission(place.operator, row.permission) &&
      featureAvailable(row.permission, place.vertical) &&
      (!row.feature || featureAvailable(row.feature, place.vertical)),
  )
}

/** In a line of business whose menu lacks returns, other screens lead there all the same. */
const opensByAddress = (path: string, { operator }: Place): boolean =>
  path === '/devolucoes' && operatorHasPermission(operator, 'returns')

/** Where somebody goes who is at a menu path that is not for them; undefined when they may stay. */
export function redirectFrom(path: string, place: Place, menu: readonly MenuRow[]): string | undefined {
  const open = (route: string) => menu.some(row => row.route === route)
  if (open(path) || opensByAddress(path, place) || !mainMenu.some(({ route }) => route === path)) return undefined
  return [place.vertical.posPath, '/', menu[0]?.route].find(route => route && open(route)) ?? '/suporte'
}

export type ClosedBy = 'host' | 'plan' | 'settings' | 'rights'

/** Who could open a screen that is closed here: the Host's people, a larger plan, the settings, or another person. */
export function closedBy(path: string, place: Place): ClosedBy {
  const { vertical } = place
  if (closedByHost(place).includes(path)) return 'host'
  if (path === '/comandas' && vertical.tablesResting) return 'settings'
  return foreignRoutes(vertical).includes(path) ? 'plan' : 'rights'
}

const whyClosedBy: Record<ClosedBy, string> = {
  host: 'não está disponível neste computador',
  plan: 'não faz parte do plano desta empresa',
  settings: 'está desligada em Configurações',
  rights: 'não está liberada para este funcionário',
}

/** What somebody reads who pressed a button that leads to a screen which their menu lacks. */
export function whyClosed(path: string, place: Place, menu: readonly MenuRow[]): string | undefined {
  const row = mainMenu.find(({ route }) => route === path)
  if (!row || menu.includes(row) || opensByAddress(path, place)) return undefined
  return `A tela “${row.label}” ${whyClosedBy[closedBy(path, place)]}`
}

type Gate = (place: Place) => boolean

const always: Gate = () => true
const may =
  (right: string): Gate =>
  ({ operator }) =>
    operatorHasPermission(operator, right)

/**
 * Who may open a path that was reached anyway, and what the others read there. The menu hides most of these already; a
 * typed address, a notice or a stored route comes past it.
 */
const gates: Record<string, [allowed: Gate, notice: string]> = {
  '/retaguarda': [
    place => isOwnerOrAdmin(place.operator) && !isManagedTerminal(place),
    'Retaguarda disponível somente no Host para a gestão',
  ],
  '/autopecas': [
    place => isAdministrator(place.operator) && !closedByHost(place).includes('/autopecas'),
    'A gestão Autopeças fica protegida no Host',
  ],
  '/petshop': [isHostAdministrator, 'A gestão Pet Shop fica protegida no Host'],
  '/devolucoes': [may('returns'), 'Devoluções não liberadas para este operador'],
  '/produtos': [place => !isManagedTerminal(place), 'Catálogo protegido pelo Host'],
  '/delivery': [may('sell'), 'Pedidos não liberados para este operador'],
  '/ifood': [may('sell'), 'Pedidos não liberados para este operador'],
  '/99food': [may('sell'), 'Pedidos não liberados para este operador'],
  '/delivery-relatorios': [may('reports'), 'Relatórios de delivery não liberados para este operador'],
  '/catalogo-whatsapp': [may('settings'), 'Catálogo e WhatsApp disponíveis somente para a administração'],
  '/consumos': [({ operator }) => isAdministrator(operator), 'Consumo interno disponível somente para a administração'],
  '/fiscal': [isHostAdministrator, 'Configuração fiscal exclusiva do Host'],
  '/usuarios': [isHostAdministrator, 'Funcionários e PINs administrados no Host'],
  '/relatorios': [
    ({ operator }) => isManagement(operator),
    'Relatórios disponíveis somente para administrador ou gerente',
  ],
  '/relatorios-entregas': [
    ({ operator }) => isManagement(operator),
    'Relatórios disponíveis somente para administrador ou gerente',
  ],
}

/** The title of the notice that stands in for a screen; undefined where the screen itself may be shown. */
export function refusalAt(path: string, place: Place): string | undefined {
  const [allowed, notice] = (Object.hasOwn(gates, path) && gates[path]) || [always, '']
  return allowed(place) ? undefined : notice
}
