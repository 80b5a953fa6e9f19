import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { DocumentsAway } from '../../../../main/stock/away/documents'
import { isCharged } from '../../common/states'
import type { RepairOrderRow } from '../records'
import { storedItems } from './items'
import { orderRow } from './read'

/** The parts are in the device. One that was handed over for nothing takes them along. */
export const isRepaired = ({ status }: Pick<RepairOrderRow, 'status'>): boolean =>
  status === 'ready' || status === 'delivered'

/** Parts in devices that wait for their owners. */
export const repairsAway: DocumentsAway = {
  kind: 'os',
  where: 'em consertos prontos',
  open: () =>
    statement<number>(
      state.db,
      "SELECT id FROM technical_service_orders WHERE status = 'ready' AND COALESCE(paid_at, '') = ''",
    )
      .pluck()
      .all(),
  lines(id) {
    const order = orderRow(id)
    if (!order || !isRepaired(order) || isCharged(order)) return []
    return storedItems(id).map(({ id: _, ...item }) => ({ ...item, id: item.product_id, name: item.description }))
  },
}
