import '../../../assets/styles/office.css'
import './deliveries.css'
import { useRef } from 'react'
import type { Fields } from '../../../common/fields'
import { pressListKey } from '../../../ui/shell/kit/lists/use-list-keys'
import { useSearchFocus } from '../../../ui/shell/words/use-search-focus'
import { CustomersPart } from './customers/CustomersPart'
import { DriversPart } from './drivers/DriversPart'
import { Layers } from './frame/Layers'
import { type Deliveries, useDeliveries } from './frame/use-deliveries'
import { OrdersPart } from './orders/OrdersPart'
import { ReportsPart } from './reports/ReportsPart'
import { RoutesPart } from './routes/RoutesPart'

export type DeliveriesTab = 'orders' | 'routes' | 'customers' | 'drivers' | 'reports'

export type DeliveriesScreenProps = {
  initialTab?: DeliveriesTab
  /** An order to open at once. */
  initialOrderId?: number
  /** Whose history to show at once. */
  initialCustomer?: Fields
  /** It stands in a dialog of the till, over a sale that goes on afterwards. */
  embedded?: boolean
  /** Begins a delivery for this customer, or for one who is still to be chosen. Without it, the till is opened for that. */
  onNewOrder?(customer?: Fields): void
}

const parts: Record<DeliveriesTab, (props: { screen: Deliveries }) => React.ReactNode> = {
  orders: OrdersPart,
  routes: RoutesPart,
  customers: CustomersPart,
  drivers: DriversPart,
  reports: ReportsPart,
}

/** What leaves the shop and with whom, what comes back for it, and who should be called. */
export function DeliveriesScreen(props: DeliveriesScreenProps) {
  const screen = useDeliveries(props)
  const { found, tab, route, busy, keys, embedded } = screen
  // Where a part has no search, the screen hears the next key itself.
  const frame = useRef<HTMLDivElement>(null)
  useSearchFocus([found, tab, route, busy], frame)
  // Who may see what is known with the first answer.
  const Part = parts[found ? tab : 'orders']
  const content = (
    <>
      <Part screen={screen} />
      <Layers screen={screen} />
    </>
  )
  if (!embedded) return <main className="split office with-sum deliveries">{content}</main>
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to what stands inside.
    <div
      ref={frame}
      className="split office with-sum deliveries embedded"
      tabIndex={-1}
      onKeyDown={event => pressListKey(keys.current, event)}
    >
      {content}
    </div>
  )
}
