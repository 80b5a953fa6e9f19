import '../../../assets/styles/office.css'
import './repairs.css'
import { useState } from 'react'
import { OrderEditor } from './editor/OrderEditor'
import { useOpening } from './editor/use-opening'
import { OrdersPart } from './list/OrdersPart'
import { useOrders } from './list/use-orders'
import { ReportPart } from './report/ReportPart'
import { useReport } from './report/use-report'
import { useOrderActions } from './use-order-actions'

/** Devices that customers leave to be repaired: taken in, followed, charged and handed back. */
export function RepairsScreen() {
  const [view, show] = useState<'orders' | 'reports'>('orders')
  const orders = useOrders()
  const actions = useOrderActions()
  const opening = useOpening()
  const report = useReport()
  const { opened } = opening
  return (
    <main className="split office with-sum repairs">
      {view === 'orders' ? (
        <OrdersPart
          orders={orders}
          actions={actions}
          onOpen={opening.open}
          onReports={() => {
            show('reports')
            report.ask()
          }}
        />
      ) : (
        <ReportPart report={report} figures={orders.found?.figures} onOrders={() => show('orders')} />
      )}
      {opened && (
        <OrderEditor
          key={opened.key}
          order={opened.order}
          options={opened.options}
          actions={actions}
          onSaved={order => {
            orders.choose(order)
            return orders.refresh()
          }}
          onClose={opening.close}
        />
      )}
    </main>
  )
}
