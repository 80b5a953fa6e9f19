/*
 * Moves between the parts of the deliveries screen, either from a small menu next to a list or
 * from the column shown while nothing is chosen. Both draw on one table, filtered by what the user
 * may see, and switch by calling screen.show. The menu leaves out the part that is open and adds a
 * refresh; the column keeps it and marks it as the current page.
 */
import { ChartNoAxesColumn, ClipboardList, Ellipsis, IdCard, RefreshCw, Truck, UsersRound } from 'lucide-react'
import type { ReactNode } from 'react'
import { MenuEntry } from '../../../../ui/shell/kit/choices/MenuEntry'
import { PopupMenu } from '../../../../ui/shell/kit/choices/PopupMenu'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import type { Deliveries } from './use-deliveries'

/**
 * The order here is the order on screen. The literal types make each tab acceptable to
 * screen.show.
 */
const parts = [
  { tab: 'orders', label: 'Pedidos', icon: ClipboardList },
  { tab: 'routes', label: 'Saídas de entrega', icon: Truck },
  { tab: 'customers', label: 'Clientes', icon: UsersRound },
  { tab: 'drivers', label: 'Entregadores', icon: IdCard },
  { tab: 'reports', label: 'Relatórios', icon: ChartNoAxesColumn },
] as const

/**
 * Reports appear only once the overview has arrived and grants them. With orders open and no such
 * right, the menu offers the refresh, routes, customers and drivers.
 */
const partsFor = ({ found }: Deliveries) => parts.filter(({ tab }) => tab !== 'reports' || found?.canReports)

/** The way to the other parts, whatever stands beside the list. */
export const PartsMenu = ({ screen }: { screen: Deliveries }) => (
  <PopupMenu
    icon={Ellipsis}
    label="Pedidos, clientes, entregadores e relatórios"
    items={[
      { label: 'Atualizar', icon: RefreshCw, disabled: screen.busy !== '', onPress: () => screen.list.load() },
      ...partsFor(screen)
        .filter(({ tab }) => tab !== screen.tab)
        .map(({ tab, ...entry }) => ({ ...entry, onPress: () => screen.show(tab) })),
    ]}
  />
)

/** The column as long as nothing is chosen: where one is, and where else one can go. */
export const Resting = ({
  screen,
  title = 'Pedidos e entregas',
  below = screen.embedded
    ? 'Cliente, pagamento e entregador vinculados. A venda em andamento continua guardada.'
    : 'Gerencie pedidos, recebimentos, clientes e motoboys. Use também o acesso Entregas na frente de caixa.',
  children,
}: {
  /**
   * Has to stand ahead of below in the destructuring, because the default of below reads
   * screen.embedded and defaults are worked out from left to right.
   */
  screen: Deliveries
  title?: string
  below?: string
  children?: ReactNode
}) => (
  <section className="aside" aria-label={title}>
    <Head above="OPERAÇÃO DE ENTREGAS" title={title} below={below} />
    {children}
    <nav className="menu" aria-label="Partes das entregas">
      {partsFor(screen).map(({ tab, label, icon }) => (
        <MenuEntry
          key={tab}
          icon={icon}
          aria-current={tab === screen.tab ? 'page' : undefined}
          onClick={() => screen.show(tab)}
        >
          {label}
        </MenuEntry>
      ))}
    </nav>
  </section>
)
