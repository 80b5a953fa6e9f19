import './finder.css'
import type { ReactNode } from 'react'
import { usePos } from '../../../../ui/pos/state'
import { useFinder, useFinderOpen } from './finder'
import { FittingParts } from './parts/FittingParts'
import { PartSearch } from './parts/PartSearch'
import { carOf } from './sale-vehicle'
import { VehicleSearch } from './vehicle/VehicleSearch'

/** Where the goods stand: all of them, or what fits the sale's car as long as somebody looks for that. */
export function PartShelves({ children }: { children: ReactNode }) {
  const vehicle = usePos(state => state.draft.vehicleContext)
  const view = useFinder(state => state.view)
  if (!useFinderOpen()) return children
  if (view === 'part') return <PartSearch />
  if (view === 'vehicle' || !vehicle) return <VehicleSearch />
  return <FittingParts key={JSON.stringify(carOf(vehicle))} vehicle={vehicle} />
}

/** Cars and their parts are looked for in a field of their own. */
export const OwnSearch = ({ children }: { children: ReactNode }) => (useFinderOpen() ? null : children)
