/*
 * Downloads the makes and models of one vehicle kind and stores them as rows without a year, while
 * `note` keeps the state of that sync in `autoparts_catalog_sync`. `downloadModels` asks for the
 * makes, then make by make for the models, and stores each make before it asks for the next, so
 * what came before a failure stays. The tenant context taken at the start is checked again between
 * the waits, because the answers belong to the company that was open then.
 */
import { textOf } from '../../../../../common/fields'
import { statement } from '../../../../../main/database/statements'
import { now } from '../../../../../main/frame/clock'
import { messageOf } from '../../../../../main/frame/failure'
import { forOperator } from '../../../../../main/frame/operator-message'
import { state } from '../../../../../main/frame/state'
import {
  assertTenantRequestContext,
  tenantContextChanged,
  tenantRequestContext,
  tenantTransitionError,
} from '../../../../../main/frame/tenant-context'
import type { VehicleType } from '../../../common/vehicle'
import { chosenType } from '../preferences'
import { beginRun } from './batch'
import { brandsOf, catalogNames, modelsOf } from './sources'
import { writeDownloaded } from './write'

type State = { status: 'syncing' | 'ready' | 'error'; error?: string; brands?: number; models?: number }

/** Counts stay as they were until a download ends well. */
function note(type: VehicleType, { status, error = '', brands = 0, models = 0 }: State): void {
  // There is one row for each kind. `error` is empty unless given, so noting `syncing` also clears
  // the last failure.
  statement(
    state.db,
    `INSERT INTO autoparts_catalog_sync (vehicle_type, status, last_error, updated_at) VALUES (@type, @status, @error, @at)
     ON CONFLICT (vehicle_type) DO UPDATE SET status = @status, last_error = @error, updated_at = @at`,
  ).run({ type, status, error: error.slice(0, 500), at: now() })
  // `synced_at` copies the `updated_at` that the statement above has just set; later failures move
  // only `updated_at`, so it keeps the time of the last good download.
  if (status === 'ready')
    statement(
      state.db,
      `UPDATE autoparts_catalog_sync SET source = 'fipe', brand_count = ?, model_count = ?, synced_at = updated_at
       WHERE vehicle_type = ?`,
    ).run(brands, models, type)
}

/** Fills the catalog of one kind with its makes and models. Their years come later, or one by one. */
export async function downloadModels(asked: { vehicleType?: unknown; brandId?: unknown } = {}) {
  const type = chosenType(asked.vehicleType)
  const context = tenantRequestContext()
  // Models that were asked for years in vain may be asked again after a new sync.
  beginRun(type)
  note(type, { status: 'syncing' })
  try {
    const { brands, source } = await brandsOf(type, textOf(asked.brandId))
    let modelCount = 0
    for (const brand of brands) {
      assertTenantRequestContext(context)
      const models = await modelsOf(type, brand)
      // No `source_year_id` is given here: `writeDownloaded` fills in an empty one, and that marks
      // a row as the model itself and not one of its years.
      const rows = models.map(({ id, name }) => ({
        vehicle_type: type,
        make: brand.name.slice(0, 100),
        model: name.slice(0, 140),
        source_brand_id: brand.id.slice(0, 60),
        source_model_id: id.slice(0, 60),
      }))
      await writeDownloaded(rows, context)
      // Counts what the source listed, including models that were already stored and did not
      // change.
      modelCount += models.length
    }
    assertTenantRequestContext(context)
    note(type, { status: 'ready', brands: brands.length, models: modelCount })
    return { ok: true, vehicleType: type, brandCount: brands.length, modelCount, source }
  } catch (error) {
    // Has to come before `note`: the failure belongs to the company that was left, and must not be
    // noted for the one now open.
    if (tenantContextChanged(context)) throw tenantTransitionError()
    const reason = messageOf(forOperator('autoparts:catalog:sync', error))
    note(type, { status: 'error', error: reason })
    throw new Error(
      `Não foi possível sincronizar ${catalogNames[type].plural} agora. O cadastro manual continua disponível. ${reason}`,
      { cause: error },
    )
  }
}
