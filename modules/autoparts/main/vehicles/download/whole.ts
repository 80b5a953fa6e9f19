import { setTimeout as wait } from 'node:timers/promises'
import { messageOf } from '../../../../../main/frame/failure'
import { forOperator } from '../../../../../main/frame/operator-message'
import { appendRuntimeLog } from '../../../../../main/frame/runtime-log'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../../main/frame/tenant-context'
import type { VehicleType } from '../../../common/vehicle'
import { chosenType } from '../preferences'
import { downloadYears, forgetMissingYears } from './batch'
import { downloadModels } from './models'
import { endPriceTableRequests } from './sources'

/** A whole catalog on its way: makes, models and the years of each. */
export type CatalogRun = {
  vehicleType: VehicleType
  state: 'running' | 'done' | 'failed'
  processed: number
  created: number
  /** Null until the models are known. */
  remaining: number | null
  /** Models of which the price table knows no year. */
  missing: number
  error: string
}

let latest: CatalogRun | null = null

/** The run that goes on, or else the last one. */
export const catalogRun = (): CatalogRun | null => latest

export function forgetVehicleDownloads(): void {
  endPriceTableRequests()
  forgetMissingYears()
  latest = null
}

/**
 * Begins to fetch a whole catalog and answers at once: it takes many minutes, in which somebody else comes to the till. One
 * run at a time; what an earlier one has stored is not asked for again.
 */
export function startCatalogRun({ vehicleType }: { vehicleType?: unknown } = {}): CatalogRun {
  if (latest?.state === 'running') return latest
  const type = chosenType(vehicleType)
  const run: CatalogRun = {
    vehicleType: type,
    state: 'running',
    processed: 0,
    created: 0,
    remaining: null,
    missing: 0,
    error: '',
  }
  latest = run
  void carryOut(run)
  return run
}

const pauseMs = 80

async function carryOut(run: CatalogRun): Promise<void> {
  const context = tenantRequestContext()
  const { vehicleType } = run
  try {
    run.remaining = (await downloadModels({ vehicleType })).modelCount
    do {
      await wait(pauseMs, undefined, { ref: false })
      assertTenantRequestContext(context)
      const { processed, created, remaining, missing } = await downloadYears({ vehicleType })
      Object.assign(run, { processed: run.processed + processed, created: run.created + created, remaining, missing })
      if (!processed) break
    } while (run.remaining)
    run.state = 'done'
  } catch (error) {
    Object.assign(run, { state: 'failed', error: messageOf(forOperator('autoparts:catalog:download', error)) })
    appendRuntimeLog(`Catálogo de veículos: ${run.error}`)
  }
}
