import { useCallback, useEffect, useRef, useState } from 'react'
import type { Page } from '../../../../main/frame/paging'
import type { ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { VehicleType } from '../../common/vehicle'
import type { ListedVehicle } from '../../main/records'
import { vehiclePage } from '../vehicle/find'
import { allowedTypes, useCatalogs } from './store'

type Asked = { vehicleType: VehicleType; query: string; page: number; pageSize: number }
type Facets = ResultOf<'autoparts:facets'>

const typingPauseMs = 180

/** The vehicles of one kind, a page at a time, and the one that stands beside them. */
export function useVehicles() {
  const { preferences, changes } = useCatalogs()
  const allowed = allowedTypes(preferences)
  const [asked, setAsked] = useState<Asked>({ vehicleType: 'car', query: '', page: 1, pageSize: 20 })
  const [found, setFound] = useState<Page<ListedVehicle> & { of: Asked }>()
  const [facets, setFacets] = useState<Facets>()
  const [status, setStatus] = useState({ busy: true, error: '' })
  const [chosenId, choose] = useState<number>()
  const latest = useRef(0)

  const vehicleType = allowed.includes(asked.vehicleType) ? asked.vehicleType : (allowed[0] ?? 'car')
  const { query, page, pageSize } = asked

  const refresh = useCallback(async () => {
    const mine = ++latest.current
    setStatus({ busy: true, error: '' })
    try {
      const answer = await vehiclePage({ vehicleType, query, page, pageSize, requestId: String(mine) })
      if (mine !== latest.current) return
      setFound({ ...answer, of: { vehicleType, query, page, pageSize } })
      // The list may have become shorter than the page that was asked for.
      if (answer.page !== page) setAsked(known => ({ ...known, page: answer.page || 1 }))
      setStatus({ busy: false, error: '' })
    } catch (failure) {
      if (mine !== latest.current) return
      const error = errorMessage(failure)
      notify(error, 'error')
      setStatus({ busy: false, error })
    }
  }, [vehicleType, query, page, pageSize])

  // biome-ignore lint/correctness/useExhaustiveDependencies: other vehicles are another answer.
  useEffect(() => {
    const timer = setTimeout(refresh, typingPauseMs)
    return () => {
      clearTimeout(timer)
      latest.current++
    }
  }, [refresh, changes])

  // The makes change with the vehicles, not with what is typed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: as above.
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

  const ask = useCallback((change: Partial<Asked>) => setAsked(known => ({ ...known, page: 1, ...change })), [])
  const of = found?.of
  return {
    asked: { ...asked, vehicleType },
    ask,
    allowed,
    found,
    makes: (facets?.makes ?? []).filter(({ vehicle_type }) => vehicle_type === vehicleType),
    answered: of?.query === query && of.vehicleType === vehicleType && of.page === page,
    ...status,
    chosen: found?.rows.find(({ id }) => id === chosenId),
    choose,
    refresh,
  }
}

export type Vehicles = ReturnType<typeof useVehicles>
