/*
 * Holds the state behind the model list: the paged search, the one group that is open, and the
 * years fetched so far. Rows from the search become groups; toggling a group opens it and fetches
 * its years once, and `years` then prefers the fetched ones to those the search found. Groups are
 * known by their key throughout, so fetched years outlast a change of page or search.
 */
import { useMemo, useRef, useState } from 'react'
import { rendererApi } from '../../../../../ui/shell/client'
import { errorMessage } from '../../../../../ui/shell/error-message'
import { notify } from '../../../../../ui/shell/kit/notices/notify'
import { usePagedList } from '../../../../../ui/shell/use-paged-list'
import { type VehicleType, yearIn } from '../../../common/vehicle'
import type { ListedVehicle } from '../../../main/records'
import { findVehicles, isBaseModel, vehiclePage } from '../../vehicle/find'
import { isYear, type ModelGroup, modelGroups, yearsOf } from './groups'

type Asked = { search: string; page: number; pageSize: number; vehicleType: VehicleType | '' }

/** The catalog's models a page at a time, and the years of the one that is open. */
export function useModels(pageSize: number, noYears: string) {
  const list = usePagedList(
    { search: '', page: 1, pageSize, vehicleType: '' } as Asked,
    ({ search, page, pageSize, vehicleType }, requestId) =>
      vehiclePage({
        // "Uno 2012" asks for a year, "Uno" for a model.
        ...{ query: search.trim(), baseModelsOnly: !yearIn(search), page, pageSize, requestId },
        ...(vehicleType && { vehicleType }),
      }),
    { typingPauseMs: 260 },
  )
  const groups = useMemo(() => list.rows && modelGroups(list.rows), [list.rows])
  const [open, setOpen] = useState<string>()
  const [loaded, setLoaded] = useState<ReadonlyMap<string, readonly ListedVehicle[]>>(new Map())
  const [loading, setLoading] = useState<ReadonlySet<string>>(new Set())
  // Changes at once, unlike state, so a second toggle before the next render already sees the
  // question under way. `loading` is its copy for drawing.
  const asking = useRef(new Set<string>())

  async function toggle({ key, base }: ModelGroup) {
    if (open === key) return setOpen(undefined)
    setOpen(key)
    // An empty answer is stored too and isn't asked for again; a failed one isn't, so opening the
    // model again retries.
    if (loaded.has(key) || asking.current.has(key)) return
    asking.current.add(key)
    setLoading(new Set(asking.current))
    try {
      const years = yearsOf(base, await askYears(base))
      // Questions for several models can overlap, so each answer is added to the newest map.
      setLoaded(known => new Map(known).set(key, years))
      if (!years.length) notify(noYears, 'error')
    } catch (failure) {
      // Closes the model only if it is still the open one; the user may have opened another
      // meanwhile.
      setOpen(opened => (opened === key ? undefined : opened))
      notify(errorMessage(failure), 'error')
    } finally {
      asking.current.delete(key)
      setLoading(new Set(asking.current))
    }
  }

  return {
    ...list,
    groups,
    /** Another question begins with every model closed. */
    ask(change: Partial<Asked>) {
      setOpen(undefined)
      list.ask(change)
    },
    isOpen: ({ key }: ModelGroup) => key === open,
    isLoading: ({ key }: ModelGroup) => loading.has(key),
    years: ({ key, rows }: ModelGroup): readonly ListedVehicle[] => loaded.get(key) ?? rows.filter(isYear),
    toggle,
  }
}

export type Models = ReturnType<typeof useModels>

async function askYears(base: ListedVehicle): Promise<readonly ListedVehicle[]> {
  // A base model has its years synced by its id. Other rows are looked up by make and model, which
  // can bring in more than the one car, hence yearsOf in toggle.
  if (isBaseModel(base))
    return (await rendererApi.invoke('autoparts:catalog:sync-years', { vehicleId: base.id })).vehicles
  const { vehicle_type: vehicleType, make, model } = base
  return findVehicles({ vehicleType, make, model })
}
