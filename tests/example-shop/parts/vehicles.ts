/*
 * Holds a fixed table of vehicle models and writes it to the vehicle table of the database. Each
 * model gets one row without years and one more for each year it was built. The returned objects
 * join the model to the ids of those rows, and other code uses the objects themselves as map keys,
 * so they should be passed on and not copied.
 */
import { partVehicles } from '../../../main/database/schema/autoparts'
import { insertRow } from '../../../main/database/write-row'
import { now } from '../../../main/frame/clock'
import { state } from '../../../main/frame/state'
import type { VehicleType } from '../../../modules/autoparts/common/vehicle'

/**
 * Both years count: since is the first year of the model and until the last.
 */
export type Model = {
  type: VehicleType
  make: string
  model: string
  engine: string
  fuel: string
  since: number
  until: number
}

// biome-ignore format: a table is read line by line.
const table: [VehicleType, make: string, model: string, engine: string, fuel: string, since: number, until: number][] = [
  ['car', 'Corima', 'Pardal', '1.0', 'Flex', 2008, 2021],
  ['car', 'Corima', 'Sabiá', '1.4', 'Flex', 2012, 2024],
  ['car', 'Corima', 'Tucano', '1.8', 'Flex', 2010, 2018],
  ['car', 'Veltra', 'Brisa', '1.0', 'Flex', 2006, 2023],
  ['car', 'Veltra', 'Duna', '1.6', 'Flex', 2014, 2026],
  ['car', 'Nauta', 'Maré', '1.6', 'Gasolina', 2002, 2012],
  ['car', 'Nauta', 'Onda', '2.0', 'Flex', 2015, 2026],
  ['car', 'Nauta', 'Cais Furgão', '1.8', 'Diesel', 2011, 2022],
  ['motorcycle', 'Zunido', 'ZR 125', '125 cc', 'Gasolina', 2009, 2020],
  ['motorcycle', 'Zunido', 'ZR 160', '160 cc', 'Flex', 2016, 2026],
  ['motorcycle', 'Zunido', 'Trilha 250', '250 cc', 'Flex', 2013, 2025],
  ['motorcycle', 'Faísca', 'Urbana 110', '110 cc', 'Gasolina', 2011, 2024],
  ['motorcycle', 'Faísca', 'Estrada 300', '300 cc', 'Flex', 2018, 2026],
  ['truck', 'Bisão', 'B 8.160', '3.8', 'Diesel', 2012, 2024],
  ['truck', 'Bisão', 'B 24.280', '6.9', 'Diesel', 2013, 2026],
  ['truck', 'Jequitibá', 'JQ 1719', '4.8', 'Diesel', 2009, 2023],
  ['truck', 'Jequitibá', 'JQ 2544', '12.8', 'Diesel', 2014, 2026],
]

export const models: readonly Model[] = table.map(([type, make, model, engine, fuel, since, until]) => ({
  type,
  make,
  model,
  engine,
  fuel,
  since,
  until,
}))

export type KnownModel = Model & {
  /** Fits every year. */
  id: number
  /** By year. */
  years: Map<number, number>
}

/** As the price table brings them: each model once for all of its years, and once for each. */
export function listVehicles(): KnownModel[] {
  const stamp = now()
  // A make's number is its place of first appearance plus one, so Corima is 1, Veltra 2 and Nauta
  // 3. A new make put in the middle of the table shifts the numbers after it.
  const makes = [...new Set(models.map(({ make }) => make))]
  return models.map((model, at) => {
    // Cars carry the engine in the name, as in "Pardal 1.0". For motorcycles and trucks the engine
    // is left out and trim removes the space that remains. The first model gets source id 100, the
    // last of the 17 gets 116.
    const row = {
      vehicle_type: model.type,
      make: model.make,
      model: `${model.model} ${model.type === 'car' ? model.engine : ''}`.trim(),
      fuel: model.fuel,
      source: 'fipe',
      source_brand_id: String(1 + makes.indexOf(model.make)),
      source_model_id: String(100 + at),
      created_at: stamp,
      updated_at: stamp,
    }
    const id = insertRow(state.db, partVehicles, row)
    const years = new Map<number, number>()
    // The last year is included: 2008 to 2021 gives 14 rows besides the general one. The fields of
    // the year are spread over the same row, so they share its make, model and source ids.
    for (let year = model.since; year <= model.until; year++) {
      const ofYear = { version: `${year} ${model.fuel}`, year_start: year, year_end: year, source_year_id: `${year}-1` }
      years.set(year, insertRow(state.db, partVehicles, { ...row, ...ofYear }))
    }
    // The name in the result stays as in the table, without the engine that was added for the row.
    return { ...model, id, years }
  })
}
