import { create } from 'zustand'
import { focusSearch } from '../../../../ui/pos/focus-search'
import { updateDraft, usePos } from '../../../../ui/pos/state'
import { nameOwner } from './owner'
import type { Suggestion } from './parts/offers'
import { saleKey } from './sale-key'
import type { SaleVehicle } from './sale-vehicle'

/** Which question the finder answers: whose car is it, what fits it, or what does this part fit. */
export type FinderView = 'vehicle' | 'fitting' | 'part'

type Finder = {
  /** The sale that it is open for; another one begins with all the goods. */
  sale: string
  view: FinderView
  suggestions: readonly Suggestion[]
}

export const useFinder = create<Finder>(() => ({ sale: '', view: 'vehicle', suggestions: [] }))

const setFinder = useFinder.setState

export function useFinderOpen(): boolean {
  const sale = usePos(saleKey)
  return useFinder(finder => finder.sale === sale)
}

export function openFinder(view: FinderView): void {
  const sale = saleKey()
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
  const sale = saleKey()
  return () => saleKey() === sale && useFinder.getState().sale === sale
}

export const suggest = (suggestions: readonly Suggestion[]): void => setFinder({ suggestions })

/** From now on the sale is for this car, and the finder shows what fits it. */
export function chooseVehicle(vehicle: SaleVehicle, owner?: unknown): void {
  updateDraft({ vehicleContext: vehicle })
  // What goes with a part for another car is nothing for this one.
  suggest([])
  openFinder('fitting')
  nameOwner(owner)
}

export function clearVehicle(): void {
  updateDraft({ vehicleContext: null })
  setFinder(({ view }) => ({ view: view === 'fitting' ? 'vehicle' : view }))
  focusSearch()
}
