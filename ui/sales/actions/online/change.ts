import { create } from 'zustand'
import type { Fields } from '../../../../common/fields'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { notify, tellsFailure } from '../../../shell/kit/notices/notify'
import { detailIn, type OrderAction, type OrderAnswer, orderActions, orderNumberOf } from './order'

/* Changes of an order show at once. What is stored takes their place as soon as it is read again. */

type Shown = { id: SaleDetailAnswer['sale']['id']; answer?: Partial<SaleDetailAnswer>; patch: Fields }

const changed = create<{ order: Shown | null }>(() => ({ order: null }))

/** Whether the change of this order is still on its way to where it is stored. */
export const useIsSyncing = (id: unknown): boolean => changed(({ order }) => order?.id === id)

/** An opened sale with what was just done to it. */
export function useWithOrderChange(details: SaleDetailAnswer | undefined): SaleDetailAnswer | undefined {
  const { order } = changed()
  if (!details || order?.id !== details.sale.id) return details
  // No step changes what was ordered.
  const now = { ...details, ...order.answer, items: details.items }
  return { ...now, sale: { ...now.sale, ...order.patch, id: order.id }, order: { ...now.order, ...order.patch } }
}

/** The stored order needs a moment: after a failure it is only read, after a change it may still be written. */
const rereadAfterMs = { failure: 200, change: 500 }

type Asked = { details: SaleDetailAnswer; refresh(): Promise<void> }

async function change({ details, refresh }: Asked, patch: Fields, done: string, ask: () => Promise<OrderAnswer>) {
  const mine: Shown = { id: details.sale.id, patch }
  changed.setState({ order: mine })
  const last = () => changed.getState().order?.patch === patch
  let wait = rereadAfterMs.change
  try {
    const answer = detailIn(await ask())
    if (answer && last()) changed.setState({ order: { ...mine, answer, patch } })
    // What is left to do about its money has been told just now.
    if (!tellsFailure()) notify(done)
  } catch (failure) {
    notify(errorMessage(failure), 'error')
    wait = rereadAfterMs.failure
  }
  await new Promise(next => setTimeout(next, wait))
  await refresh().catch(() => {})
  if (last()) changed.setState({ order: null })
}

export function runOrderAction(asked: Asked, action: OrderAction, operator: string, reason?: string): Promise<void> {
  const id = orderNumberOf(asked.details)
  const { patch, done } = orderActions[action]
  return change(asked, { ...patch }, done, () =>
    rendererApi.invoke('storefront:order-action', {
      id,
      action,
      operator: operator || 'PDV',
      ...(reason && { reason }),
    }),
  )
}

const doneWords: Record<string, string> = {
  created: 'Pedido voltou para recebido.',
  cancellation_requested: 'Cancelamento solicitado registrado.',
}

/** A status that no action leads to goes straight to the cloud. */
export function setOrderStatus(asked: Asked, status: string, operator: string): Promise<void> {
  const id = orderNumberOf(asked.details)
  const message = `Atualizado pelo PDV por ${operator || 'operador'}`
  return change(asked, { status }, doneWords[status] ?? 'Status do pedido atualizado.', () =>
    rendererApi.invoke('storefront:order-status', { id, status, message }),
  )
}
