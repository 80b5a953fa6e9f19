import { create } from 'zustand'
import type { ResultOf } from '../../../../main/program/channels'
import { rendererApi } from '../../../../ui/shell/client'
import { errorMessage } from '../../../../ui/shell/error-message'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { VehicleType } from '../../common/vehicle'
import type { CatalogRun } from '../../main/vehicles/download/whole'
import { vehicleTypePlural } from '../vehicle/words'

type Preferences = Pick<
  ResultOf<'autoparts:catalog-preferences:get'>,
  'configured' | 'vehicleTypes' | 'labels' | 'cloudSynced'
>

/** The company's catalogs, for every part of the screen; what is downloaded goes on while one works elsewhere. */
export const useCatalogs = create<{
  preferences?: Preferences
  run: CatalogRun | null
  /** Grows with every change of the vehicles that no list made itself. */
  changes: number
}>(() => ({ run: null, changes: 0 }))

const { getState, setState } = useCatalogs

export const allowedTypes = (preferences: Preferences | undefined): VehicleType[] =>
  preferences?.vehicleTypes ?? ['car']

export const vehiclesChanged = (): void => setState(({ changes }) => ({ changes: changes + 1 }))

/** What this computer knows shows at once; the cloud may take its time. Undefined where the answer stayed out. */
export async function loadCatalogs(): Promise<Preferences | undefined> {
  if (!getState().preferences)
    rendererApi.invoke('autoparts:summary').then(
      ({ preferences: known }) =>
        setState(({ preferences }) => ({ preferences: preferences ?? { ...known, cloudSynced: false } })),
      () => {},
    )
  try {
    const preferences = await rendererApi.invoke('autoparts:catalog-preferences:get')
    setState({ preferences })
    return preferences
  } catch (failure) {
    notify(errorMessage(failure), 'error')
    return undefined
  }
}

export function catalogsSaved(preferences: Preferences): void {
  setState({ preferences })
  vehiclesChanged()
}

const lookMs = 900
let watching = false

/** Follows the download that is under way, whoever began it, and says at its end what came of it. */
export async function watchDownload(): Promise<void> {
  if (watching) return
  watching = true
  try {
    for (;;) {
      const run = await rendererApi.invoke('autoparts:catalog:progress')
      const before = getState().run
      setState({ run })
      if (run?.state !== 'running') {
        if (run && before?.state === 'running') tellEnd(run)
        return
      }
      await new Promise(done => setTimeout(done, lookMs))
    }
  } catch {
    // Whoever is at the till now may not ask: the download goes on without being watched.
  } finally {
    watching = false
  }
}

function tellEnd({ state, processed, created, missing, error }: CatalogRun): void {
  vehiclesChanged()
  if (state === 'failed') {
    notify(error, 'error', 8000)
    return
  }
  const lacking = missing ? ` ${missing} modelo(s) ficaram sem ano na tabela.` : ''
  notify(
    `Catálogo completo: ${processed} modelo(s) e ${created} ano(s)/combustíveis sincronizados.${lacking}`,
    lacking ? 'warning' : 'success',
    6000,
  )
}

export async function downloadAll(vehicleType: VehicleType): Promise<void> {
  try {
    setState({ run: await rendererApi.invoke('autoparts:catalog:download', { vehicleType }) })
    await watchDownload()
  } catch (failure) {
    notify(errorMessage(failure), 'error')
  }
}

export async function downloadModelsOf(vehicleType: VehicleType): Promise<void> {
  try {
    const { modelCount } = await rendererApi.invoke('autoparts:catalog:sync', { vehicleType })
    notify(`${modelCount} modelos de ${vehicleTypePlural(vehicleType)} sincronizados.`)
    vehiclesChanged()
  } catch (failure) {
    notify(errorMessage(failure), 'error')
  }
}
