import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../../main/frame/tenant-context'
import { wholeNumber } from '../../../common/values'
import type { VehicleType } from '../../../common/vehicle'
import type { VehicleRow } from '../../records'
import { chosenType } from '../preferences'
import { NoYears } from './sources'
import { fetchYears } from './years'

/** Of each kind the models that this run has asked for in vain: it asks none a second time. */
const withoutYears = new Map<VehicleType, Set<number>>()

export const beginRun = (type: VehicleType): void => void withoutYears.delete(type)

export const forgetMissingYears = (): void => withoutYears.clear()

const from = `FROM autoparts_vehicles base
  WHERE vehicle_type = @type AND source = 'fipe' AND source_year_id = '' AND active = 1
    AND id NOT IN (SELECT value FROM json_each(@asked))
    AND NOT EXISTS (
      SELECT 1 FROM autoparts_vehicles year
      WHERE year.vehicle_type = base.vehicle_type AND year.source = 'fipe' AND year.source_brand_id = base.source_brand_id
        AND year.source_model_id = base.source_model_id AND year.source_year_id <> '' AND year.active = 1)`

/**
 * Fetches the years of the next few models of a kind; whoever wants them all asks again until `remaining` is 0. What some
 * models lack holds up none of the others: only where nothing comes any more the run ends with a failure.
 */
export async function downloadYears(given: { vehicleType?: unknown; limit?: unknown } = {}) {
  const size = Math.min(20, Math.max(1, wholeNumber(given.limit) || 8))
  const type = chosenType(given.vehicleType)
  const missing = withoutYears.get(type) ?? new Set()
  withoutYears.set(type, missing)
  const values = () => ({ type, asked: JSON.stringify([...missing]) })
  const models = statement<VehicleRow>(state.db, `SELECT * ${from} ORDER BY make, model, id LIMIT @size`).all({
    ...values(),
    size,
  })
  const context = tenantRequestContext()
  let created = 0
  const failures: NoYears[] = []
  for (const model of models) {
    // The models are this company's: another one may have been opened since the last answer.
    assertTenantRequestContext(context)
    try {
      const { count, usable } = await fetchYears(model)
      created += count
      if (!usable) missing.add(model.id)
    } catch (error) {
      if (!(error instanceof NoYears)) throw error
      failures.push(error)
      missing.add(model.id)
    }
  }
  assertTenantRequestContext(context)
  // At the very end those may be left of which the table knows no years; that is an answer, too.
  if (
    models.length &&
    failures.length === models.length &&
    (models.length === size || !failures.every(({ answered }) => answered))
  )
    throw failures[0]!
  const remaining = statement<number>(state.db, `SELECT count(*) ${from}`).pluck().get(values()) as number
  return {
    ok: true,
    vehicleType: type,
    processed: models.length,
    created,
    remaining,
    complete: remaining === 0,
    /** Models of which no year could be had in this run. */
    missing: missing.size,
  }
}
