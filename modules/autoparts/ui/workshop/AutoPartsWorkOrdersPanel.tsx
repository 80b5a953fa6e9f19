import { Head } from '../../../../ui/shell/kit/figures/Head'
import { RecordsScreen } from '../list/RecordsScreen'
import { Board } from './Board'
import { ChosenOrder } from './ChosenOrder'
import { OrderEditor } from './editor/OrderEditor'
import { OverOrders } from './OverOrders'
import { useOrders } from './use-orders'

/** Every car in the workshop, from check-in to delivery, and below them those that have left it. */
export function AutoPartsWorkOrdersPanel() {
  const orders = useOrders()
  const { found, chosen, choose, busy } = orders
  const hidden = found ? found.board.total - found.board.rows.length : 0
  return (
    <RecordsScreen
      records={orders}
      page={found?.over}
      search={{ label: 'Buscar ordem de serviço', placeholder: 'OS, cliente, placa, veículo ou defeito' }}
      count={found && `${found.board.total + found.over.total} ordem(ns)`}
      add="Nova ordem de serviço"
      saved="Ordem de serviço salva."
      resting={
        <section className="aside" aria-label="Oficina">
          <Head title="Ordem de serviço do check-in à entrega" />
        </section>
      }
      beside={(order, corner, open) => <ChosenOrder key={order.id} order={order} corner={corner} onOpen={open} />}
      editor={(order, onSaved, onClose) => <OrderEditor order={order} onSaved={onSaved} onClose={onClose} />}
    >
      {open => (
        <>
          <Board found={found?.board} busy={busy} chosen={chosen?.id} onChoose={choose} onOpen={open} />
          {hidden > 0 && (
            <small className="quiet">Mais {hidden} ordem(ns) na oficina: busque pela placa ou pelo cliente.</small>
          )}
          <OverOrders orders={orders} onOpen={open} />
        </>
      )}
    </RecordsScreen>
  )
}
