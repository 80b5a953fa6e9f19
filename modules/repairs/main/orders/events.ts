import { repairEvents } from '../../../../main/database/schema/repairs'
import { insertRow } from '../../../../main/database/write-row'
import { state } from '../../../../main/frame/state'

type Event = { status: string; note: string; stamp: string; by?: string }

/** The history of an order, for whoever asks what happened to the device. */
export const noteEvent = (orderId: number, { status, note, stamp, by = '' }: Event): void =>
  void insertRow(state.db, repairEvents, {
    order_id: orderId,
    status,
    note,
    operator_name: by.slice(0, 180),
    created_at: stamp,
  })

export const operatorName = (): string => state.currentOperator?.name || state.currentOperator?.username || ''
