import { foldSearchText } from '../../../../../common/text'
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import type { VehicleType } from '../../../common/vehicle'
import type { ProductRow, VehicleRow } from '../../records'
import type { SaidDetails, SheetLine } from './lines'

/** A vehicle that lines mean: of the catalog, or one that the first of them brings. */
export type Meant = { id: number; yearStart: number; yearEnd: number; from?: SheetLine }
type Link = { product: number; vehicle: Meant; details: SaidDetails }
export type LineError = { line: number; error: string }
export type Matched = { links: Link[]; errors: LineError[]; newVehicles: Meant[] }

const rowsAtOnce = 400

/**
 * Finds the part and the vehicle of every line. The catalog is read once for all of them, a piece at a time, and of it only
 * what some line names is kept.
 */
export function* matchLines(lines: readonly SheetLine[]): Generator<void, Matched> {
  const products = yield* productsNamedIn(lines)
  const vehicles = yield* vehiclesNamedIn(lines)
  const matched: Matched = { links: [], errors: [], newVehicles: [] }
  for (const line of lines) {
    const refuse = (error: string) => matched.errors.push({ line: line.line, error })
    const product =
      (line.code && products.codes.get(keyOf(line.code))) || (line.product && products.names.get(keyOf(line.product)))
    if (!product) refuse('Produto não encontrado')
    else if (!line.make || !line.model) refuse('Montadora/modelo ausente')
    else if (line.yearStart === null) refuse('Ano inválido')
    else {
      const known = vehicles.get(modelOf(line.type, line.make, line.model))!
      let vehicle = known.find(({ yearStart, yearEnd }) => holds(yearStart, yearEnd, line.yearStart!))
      if (!vehicle) {
        vehicle = { id: 0, yearStart: line.yearStart, yearEnd: line.yearEnd, from: line }
        known.push(vehicle)
        matched.newVehicles.push(vehicle)
      }
      matched.links.push({ product, vehicle, details: line.details })
    }
    yield
  }
  return matched
}

/** One without years stands for all of its model's. */
const holds = (from: number, to: number, year: number) => !from || (year >= from && year <= (to || from))

const keyOf = (text: string) => text.trim().toLowerCase()
const modelOf = (type: VehicleType, make: string, model: string) =>
  [type, foldSearchText(make), foldSearchText(model)].join('\n')

type Named = Pick<ProductRow, 'id' | 'name' | 'barcode' | 'sku' | 'part_number' | 'oem_code' | 'manufacturer_code'>

function* productsNamedIn(lines: readonly SheetLine[]) {
  const wanted = {
    codes: new Set(lines.map(({ code }) => keyOf(code))),
    names: new Set(lines.map(({ product }) => keyOf(product))),
  }
  const codes = new Map<string, number>()
  const names = new Map<string, number>()
  const read = `SELECT id, name, barcode, sku, part_number, oem_code, manufacturer_code FROM products
    WHERE id > ? AND active = 1 AND COALESCE(deleted_at, '') = '' ORDER BY id LIMIT ${rowsAtOnce}`
  yield* eachPiece<Named>(read, ({ id, name, ...marks }) => {
    // The first one keeps what several have.
    for (const mark of Object.values(marks).map(value => keyOf(value ?? '')))
      if (mark && wanted.codes.has(mark) && !codes.has(mark)) codes.set(mark, id)
    const title = keyOf(name)
    if (wanted.names.has(title) && !names.has(title)) names.set(title, id)
  })
  return { codes, names }
}

type Listed = Pick<VehicleRow, 'id' | 'make' | 'model' | 'year_start' | 'year_end' | 'source'> & {
  vehicle_type: VehicleType
}

/** The vehicles of each model that some line names, those of the public table first. */
function* vehiclesNamedIn(lines: readonly SheetLine[]): Generator<void, Map<string, Meant[]>> {
  const found = new Map<string, (Meant & { listed?: boolean })[]>(
    lines.map(({ type, make, model }) => [modelOf(type, make, model), []]),
  )
  const read = `SELECT id, vehicle_type, make, model, year_start, year_end, source FROM autoparts_vehicles
    WHERE id > ? AND active = 1 ORDER BY id LIMIT ${rowsAtOnce}`
  yield* eachPiece<Listed>(read, ({ id, vehicle_type, make, model, source, ...row }) => {
    const known = found.get(modelOf(vehicle_type, make, model))
    known?.push({ id, yearStart: row.year_start, yearEnd: row.year_end, listed: source === 'fipe' })
  })
  for (const known of found.values()) known.sort((one, other) => Number(other.listed) - Number(one.listed))
  return found
}

/** Hands over the rows of a query that begins behind an id and ends soon. */
function* eachPiece<Row extends { id: number }>(read: string, take: (row: Row) => void): Generator<void, void> {
  for (let after = 0; ; ) {
    const rows = statement<Row>(state.db, read).all(after)
    for (const row of rows) take(row)
    if (rows.length < rowsAtOnce) return
    after = rows.at(-1)!.id
    yield
  }
}
