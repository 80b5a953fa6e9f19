import { textOf } from '../../../../../common/fields'
import type { ListedVehicle } from '../../../main/records'

/** One model in a list: its own row, and the rows of single years that were found with it. */
export type ModelGroup = {
  key: string
  base: ListedVehicle
  rows: readonly ListedVehicle[]
  hasYears: boolean
}

const folded = (...parts: unknown[]) => parts.map(part => textOf(part).toLowerCase()).join('\n')

/** Two versions that were typed by hand are two cars; those of the price table are years of one. */
const keyOf = ({ vehicle_type, make, model, version, source }: ListedVehicle) =>
  folded(vehicle_type, make, model, source === 'fipe' ? '' : version)

export function modelGroups(rows: readonly ListedVehicle[]): ModelGroup[] {
  const groups = new Map<string, ListedVehicle[]>()
  for (const row of rows) groups.set(keyOf(row), [...(groups.get(keyOf(row)) ?? []), row])
  return [...groups].map(([key, rows]) => {
    const base = rows.findLast(({ year_start }) => !year_start) ?? rows[0]!
    return { key, base, rows, hasYears: base.source === 'fipe' || rows.some(isYear) }
  })
}

export const isYear = ({ year_start }: ListedVehicle): boolean => year_start > 0

/** Of an answer the years of just this model. */
export const yearsOf = (base: ListedVehicle, rows: readonly ListedVehicle[]): ListedVehicle[] =>
  rows.filter(row => {
    const same: (keyof ListedVehicle)[] = ['make', 'model']
    if (base.source === 'fipe') same.push('source_brand_id', 'source_model_id')
    else same.push('version')
    return isYear(row) && same.every(column => row[column] === base[column])
  })
