import { useEffect, useState } from 'react'
import type { ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../../ui/shell/client'
import { usePagedList } from '../../../../ui/shell/use-paged-list'
import type { VehicleType } from '../../common/vehicle'
import { vehiclePage } from '../vehicle/find'
import { allowedTypes, useCatalogs } from './store'

type Facets = ResultOf<'autoparts:facets'>

const first = { search: '', page: 1, pageSize: 20, vehicleType: 'car' as VehicleType }

/** The kind that is asked for, or the first one that the company has chosen. */
function listedType(asked: VehicleType): VehicleType {
  const allowed = allowedTypes(useCatalogs.getState().preferences)
  return allowed.includes(asked) ? asked : allowed[0]!
}

/** The vehicles of one kind, a page at a time, and the one that stands beside them. */
export function useVehicles() {
  const { preferences, changes } = useCatalogs()
  const list = usePagedList(
    first,
    ({ search: query, vehicleType, page, pageSize }, requestId) =>
      vehiclePage({ query, vehicleType: listedType(vehicleType), page, pageSize, requestId }),
    { typingPauseMs: 180 },
  )
  const [facets, setFacets] = useState<Facets>()
  const [chosenId, choose] = useState<number>()
  const { load } = list
  useEffect(
    () =>
      useCatalogs.subscribe((now, before) => {
        const [types, former] = [now, before].map(({ preferences }) => String(allowedTypes(preferences)))
        if (now.changes !== before.changes || types !== former) load()
      }),
    [load],
  )

  // The makes change with the vehicles, not with what is typed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: other vehicles are another answer.
  useEffect(() => {
    let asks = true
    rendererApi.invoke('autoparts:facets').then(
      facets => asks && setFacets(facets),
      () => {},
    )
    return () => {
      asks = false
    }
  }, [changes, preferences])

  const vehicleType = listedType(list.query.vehicleType)
  return {
    ...list,
    vehicleType,
    allowed: allowedTypes(preferences),
    makes: (facets?.makes ?? []).filter(({ vehicle_type }) => vehicle_type === vehicleType),
    chosen: list.rows?.find(({ id }) => id === chosenId),
    choose,
  }
}

export type Vehicles = ReturnType<typeof useVehicles>
