/*
 * Holds the chosen parts and vehicles and runs the three ways of linking them. The choices are
 * replaced by new collections instead of being changed in place, so React sees each change and
 * renders again. Every action goes through the same runner, which supplies the busy state shown on
 * the buttons.
 */
import { useState } from 'react'
import { rendererApi } from '../../../../../ui/shell/client'
import { notify } from '../../../../../ui/shell/kit/notices/notify'
import { useRun } from '../../../../../ui/shell/use-run'
import type { FitmentImport } from '../../../main/parts/sheet/import'
import type { FoundPart, ListedVehicle } from '../../../main/records'

/** The parts and cars that were chosen, and the ways to link them. After each the parts are listed anew. */
export function useLinking(loadParts: () => void) {
  // Names by id, in the order of choosing; copying relies on that order.
  const [parts, setParts] = useState<ReadonlyMap<number, string>>(new Map())
  const [cars, setCars] = useState<ReadonlySet<number>>(new Set())
  const [wrongLines, setWrongLines] = useState<FitmentImport['errors']>([])
  const { busy, run } = useRun()
  const productIds = [...parts.keys()]

  return {
    parts,
    cars,
    busy,
    wrongLines,
    forgetWrongLines: () => setWrongLines([]),

    togglePart({ id, name }: FoundPart) {
      const next = new Map(parts)
      // Deleting tells whether the part was there, so one call both tests and removes. A part
      // taken out and chosen again goes to the end.
      if (!next.delete(id)) next.set(id, name)
      setParts(next)
    },

    chooseCars(vehicles: readonly ListedVehicle[], on: boolean) {
      const next = new Set(cars)
      for (const { id } of vehicles) on ? next.add(id) : next.delete(id)
      setCars(next)
    },

    link: (details: object) =>
      run('link', async () => {
        // The ids come last, so no field of the details can replace them.
        const request = { ...details, productIds, vehicleIds: [...cars] }
        const { links } = await rendererApi.invoke('autoparts:fitments:save', request)
        notify(`${links} aplicações técnicas vinculadas com sucesso.`)
        // The parts stay chosen, ready for other vehicles.
        setCars(new Set())
        loadParts()
      }),

    /** Gives the other parts the cars of the first one. */
    copy: () =>
      run('copy', async () => {
        // Parts chosen as 7, 3, 9 make 7 the source and 3 and 9 the targets.
        const [sourceProductId = 0, ...targetProductIds] = productIds
        const { links } = await rendererApi.invoke('autoparts:fitments:copy', { sourceProductId, targetProductIds })
        notify(`${links} aplicação(ões) copiadas da primeira peça para as demais.`)
        loadParts()
      }),

    importSheet: () =>
      run('import', async () => {
        const { canceled, linked, created, errors } = await rendererApi.invoke('autoparts:fitments:import')
        // Closing the file choice leaves the list and any earlier wrong lines as they were.
        if (canceled) return
        const review = errors.length ? ` e ${errors.length} linha(s) para revisar` : ''
        notify(`${linked} aplicação(ões) importada(s), ${created} veículo(s) criado(s)${review}.`)
        // An import without errors sets an empty list, so no dialog opens.
        setWrongLines(errors)
        loadParts()
      }),
  }
}
