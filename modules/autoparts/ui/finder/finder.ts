import { create } from 'zustand'
import { type Fields, idOf } from '../../../../common/fields'
import { toFront, withDelivery } from '../../../../ui/checkout/sale/parties'
import { checkoutCustomer543 } from '../../../../ui/fiscal/sale/customer'
import { focusSearch } from '../../../../ui/pos/focus-search'
import { type PosState, pos, updateDraft, usePos } from '../../../../ui/pos/state'
import { rendererApi } from '../../../../ui/shell/client'
import type { Suggestion } from './parts/offers'
import type { SaleVehicle } from './sale-vehicle'

/** Which question the finder answers: whose car is it, what fits it, or what does this part fit. */
export type FinderView = 'vehicle' | 'fitting' | 'part'

type Finder = {
  /** The sale that it is open for; another one begins with all the goods. */
  sale: string
  view: FinderView
  suggestions: readonly Suggestion[]
  /** Whom a car has brought into which sale. */
  brought: { sale: string; customer: number }
}

export const useFinder = create<Finder>(() => ({
  sale: '',
  view: 'vehicle',
  suggestions: [],
  brought: { sale: '', customer: 0 },
}))

const setFinder = useFinder.setState

export const saleKey = ({ activeTabId, draft }: Pick<PosState, 'activeTabId' | 'draft'>): string =>
  `${activeTabId}:${draft.startedAt}`

export function useFinderOpen(): boolean {
  const sale = usePos(saleKey)
  return useFinder(finder => finder.sale === sale)
}

export function openFinder(view: FinderView): void {
  const sale = saleKey(pos())
  const another = useFinder.getState().sale !== sale
  setFinder({ sale, view, ...(another && { suggestions: [] }) })
  focusSearch()
}

export function closeFinder(): void {
  setFinder({ sale: '', suggestions: [] })
  focusSearch()
}

/** For which sale something is being asked. An answer that comes when another one is on the screen is nobody's. */
export function finderTarget(): () => boolean {
  const sale = saleKey(pos())
  return () => saleKey(pos()) === sale && useFinder.getState().sale === sale
}

export const suggest = (suggestions: readonly Suggestion[]): void => setFinder({ suggestions })

/** From now on the sale is for this car, and the finder shows what fits it. */
export function chooseVehicle(vehicle: SaleVehicle, owner: unknown = 0): void {
  updateDraft({ vehicleContext: vehicle })
  // What goes with a part for another car is nothing for this one.
  suggest([])
  openFinder('fitting')
  if (idOf(owner)) nameOwner(idOf(owner))
}

export function clearVehicle(): void {
  updateDraft({ vehicleContext: null })
  setFinder(({ view }) => ({ view: view === 'fitting' ? 'vehicle' : view }))
  focusSearch()
}

/** Whose car it is buys, as long as nobody else was named: whom another car has brought was nobody's choice. */
async function nameOwner(id: number): Promise<void> {
  const sale = saleKey(pos())
  const { vehicleContext } = pos().draft
  const isOpen = () => {
    const { customer, cpfRequested, vehicleContext: now } = pos().draft
    const { brought } = useFinder.getState()
    const known = idOf(customer.id)
    const chosen = known ? known !== brought.customer || brought.sale !== sale : Boolean(customer.name)
    return sale === saleKey(pos()) && now === vehicleContext && !chosen && !customer.dirty && !cpfRequested
  }
  if (!isOpen()) return
  // Without an answer the sale stays nobody's, as before.
  const row = await rendererApi.invoke('checkout:customer-get', { id }).catch(() => null)
  if (!row || !isOpen()) return
  toFront(row as Fields)
  updateDraft({ customer: withDelivery(checkoutCustomer543(row)) })
  setFinder({ brought: { sale, customer: id } })
}
