/*
 * Holds the state of one label batch and derives from it the request that previewing and printing
 * can use. Settings and product rows load together, and the look, sheet places and selection are
 * filled from them at once. The start position is stored apart from the look, under a key for each
 * kind of sheet, and is joined to it again in config. Edits therefore split into these two stores.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import {
  type LabelConfig,
  type LabelLook,
  type LabelRequest,
  type LabelRow,
  labelDefaults,
  type SheetPlaces,
  sheetOf,
} from '../../common/printing/labels'
import type { ResultOf } from '../../main/program/channels'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { copiesFromStock } from './lines'

export type LabelSettings = ResultOf<'labels:settings'>

/** How many of one line, as typed; nothing is the usual number of copies. */
type Quantities = Readonly<Record<string, string>>

/** What is to be printed: of which products and sizes, how many each, and what the labels look like. */
export function useBatch(productIds: readonly number[]) {
  // The list of products lives on behind the studio, and may choose others.
  const [ids] = useState(productIds)
  const [settings, setSettings] = useState<LabelSettings>()
  const [rows, setRows] = useState<readonly LabelRow[]>([])
  const [failure, setFailure] = useState('')
  const [look, setLook] = useState<LabelLook>(labelDefaults)
  const [places, setPlaces] = useState<SheetPlaces>({})
  const sheet = sheetOf(look)
  // A sheet without a remembered place starts at 1. The memo keeps the same object while nothing
  // changes, which matters because request depends on it.
  const config = useMemo<LabelConfig>(() => ({ ...look, startPosition: places[sheet] ?? 1 }), [look, places, sheet])
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set())
  const [quantities, setQuantities] = useState<Quantities>({})

  useEffect(() => {
    // Turned off by the cleanup, so an answer that arrives after unmounting changes no state.
    let open = true
    Promise.all([rendererApi.invoke('labels:settings'), rendererApi.invoke('labels:products', { ids })]).then(
      ([settings, rows]) => {
        if (!open) return
        setSettings(settings)
        setRows(rows)
        setChosen(new Set(rows.map(({ id }) => id)))
        // Defaults come first, so a field absent from the saved config still has a value.
        setLook({ ...labelDefaults, ...settings.config })
        setPlaces(settings.places)
      },
      failure => open && setFailure(errorMessage(failure)),
    )
    return () => {
      open = false
    }
  }, [ids])

  const edit = useCallback(
    ({ startPosition, ...changes }: Partial<LabelConfig>) => {
      // The position is filed under the sheet as it was before this edit; the other changes go
      // into the look.
      if (startPosition !== undefined) setPlaces(places => ({ ...places, [sheet]: startPosition }))
      setLook(look => ({ ...look, ...changes }))
    },
    [sheet],
  )
  const choose = useCallback(
    (keys: readonly string[], on: boolean) =>
      setChosen(chosen => {
        // A fresh set is needed, as React skips an update that returns the same object.
        const next = new Set(chosen)
        for (const key of keys) on ? next.add(key) : next.delete(key)
        return next
      }),
    [],
  )
  const setQuantity = useCallback(
    (key: string, quantity: string) => setQuantities(quantities => ({ ...quantities, [key]: quantity })),
    [],
  )

  return {
    settings,
    // Before the settings have loaded this does nothing.
    setProfiles: (profiles: LabelSettings['profiles']) =>
      setSettings(settings => settings && { ...settings, profiles }),
    rows,
    failure,
    config,
    setLook,
    edit,
    chosen,
    choose,
    quantities,
    setQuantity,
    usualQuantities: () => setQuantities({}),
    // Overwrites the quantities of the given rows only; other lines keep what was typed.
    onePerPiece: (rows: readonly LabelRow[]) =>
      setQuantities(quantities => ({ ...quantities, ...copiesFromStock(rows) })),
    /** Missing until there is something to print. */
    request: useMemo<LabelRequest | undefined>(
      () => settings && { ...config, ids: [...chosen], quantities },
      [settings, config, chosen, quantities],
    ),
  }
}

export type Batch = ReturnType<typeof useBatch>
