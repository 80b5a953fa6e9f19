/*
 * Turns the rows of a spreadsheet into lines that can be matched with parts and vehicles.
 * readLines hands the first row to lineReader, which finds the place of each column once, then
 * reads the other rows with the function it gets back, yielding after each. Years and vehicle type
 * are settled here, so that matching and storing needn't look at cells.
 */
import { normalizedImportHeader } from '../../../../../common/text'
import { cellText, type SheetRow } from '../../../../../main/catalog/import/reading/cells'
import { shortText, wholeNumber } from '../../../common/values'
import type { VehicleType } from '../../../common/vehicle'
import type { FitmentRow } from '../../records'

/** By which titles a column is known, without accents and signs. */
const titles = {
  code: ['codigo', 'codigo produto', 'codigo interno', 'sku', 'codigo barras', 'codigo de barras', 'oem'],
  product: ['produto', 'nome', 'nome produto'],
  make: ['montadora', 'marca veiculo', 'marca'],
  model: ['modelo', 'modelo veiculo'],
  yearStart: ['ano', 'ano inicial', 'de ano'],
  yearEnd: ['ano final', 'ate ano'],
  type: ['tipo', 'tipo veiculo'],
  version: ['versao'],
  engine: ['motor', 'motorizacao'],
  fuel: ['combustivel'],
  transmission: ['cambio', 'transmissao'],
  doors: ['portas'],
  traction: ['tracao'],
  chassis_start: ['chassi inicial'],
  chassis_end: ['chassi final'],
  position: ['posicao'],
  notes: ['observacoes', 'observacao'],
  restrictions: ['restricoes', 'restricao'],
}
type Column = keyof typeof titles

/** What a sheet says of a fitment. An empty cell says nothing. */
type Said = Pick<
  FitmentRow,
  'engine' | 'fuel' | 'transmission' | 'doors' | 'traction' | 'chassis_start' | 'chassis_end' | 'position' | 'notes'
> & { restrictions: string }
/**
 * Null leaves the value of a known fitment as it was when the line is stored.
 */
export type SaidDetails = { [Name in keyof Said]: Said[Name] | null }

export type SheetLine = {
  /** As the spreadsheet shows it. */
  line: number
  code: string
  product: string
  make: string
  model: string
  type: VehicleType
  /** 0 for every year; null for what is no year. */
  yearStart: number | null
  yearEnd: number
  /**
   * Takes no part in finding a vehicle; it is only stored with one that the line adds.
   */
  version: string
  details: SaidDetails
}

/** The lines of a sheet, its titles first. */
export function* readLines([header, ...rows]: readonly SheetRow[]): Generator<void, SheetLine[]> {
  const lines: SheetLine[] = []
  const read = lineReader(header)
  for (const row of rows) {
    lines.push(read(row))
    yield
  }
  return lines
}

function lineReader(header: SheetRow | undefined): (row: SheetRow) => SheetLine {
  const found = (header?.cells ?? []).map(normalizedTitle)
  // The leftmost cell that bears a known title wins, whatever the order of the list: with SKU in
  // the first column and Código in the second, code is read from SKU. A missing column gets -1,
  // where no cell lies.
  const places = new Map(
    Object.entries(titles).map(([column, known]) => [column, found.findIndex(title => known.includes(title))]),
  )
  return ({ row, cells }) => {
    const text = (column: Column, most: number) => shortText(cellText(cells[places.get(column)!]), most)
    const said = (column: Column, most: number) => text(column, most) || null
    // A blank end takes the start: 2010 and nothing give 2010 to 2010. An end that is no year
    // makes yearStart null, by which matchLines refuses the line.
    const [yearStart, yearEnd] = [yearOf(text('yearStart', 20)), yearOf(text('yearEnd', 20))]
    // Tested as text first, so that an empty cell stays null and isn't handed to wholeNumber.
    const doors = said('doors', 20)
    return {
      line: row,
      code: text('code', 180),
      product: text('product', 240),
      make: text('make', 100),
      model: text('model', 140),
      type: typeOf(text('type', 80)),
      yearStart: yearEnd === null ? null : yearStart,
      yearEnd: Math.max(yearStart ?? 0, yearEnd ?? 0),
      version: text('version', 180),
      details: {
        engine: said('engine', 80),
        fuel: said('fuel', 80),
        transmission: said('transmission', 80),
        doors: doors && wholeNumber(doors),
        traction: said('traction', 40),
        chassis_start: said('chassis_start', 50),
        chassis_end: said('chassis_end', 50),
        position: said('position', 80),
        notes: said('notes', 1000),
        restrictions: said('restrictions', 1000),
      } as SaidDetails,
    }
  }
}

const normalizedTitle = (cell: string | number) => normalizedImportHeader(cellText(cell))

/** "2010 a 2014" in one cell would fit every year if it counted as none, "atual" at the end only the first one. */
function yearOf(text: string): number | null {
  const year = wholeNumber(text)
  // Stands before the range test, which 0 would fail: a blank cell means every year, while 85
  // gives null.
  if (!text || text === '0') return 0
  return year >= 1900 && year <= 2099 ? year : null
}

/**
 * What isn't recognised, an empty cell too, counts as a car. The type is part of the key by which
 * matchLines looks up a model, so it decides which catalog vehicles can fit.
 */
function typeOf(text: string): VehicleType {
  const type = normalizedImportHeader(text)
  if (type.includes('moto')) return 'motorcycle'
  return /caminh|truck/.test(type) ? 'truck' : 'car'
}
