import type { stream } from 'exceljs'
import { textOf } from '../../../common/fields'
import { type ImportField, movingFields } from '../import/fields'
import { type Cell, cellText, type Workbook } from '../import/reading/cells'
import { sharedCatalogKeyForProduct } from '../keys/keys'
import type { ProductRow, VariantRow } from '../product-rows'
import { type ExportedProduct, exportedCell, type saysCell } from './cells'
import { readNotes, writeNotes } from './notes-page'

const sizeKey = ({ cloud_sync_key, id }: VariantRow) => `v:${textOf(cloud_sync_key) || id}`

const keyOf = (product: ProductRow | null, variant: VariantRow | null): string =>
  variant ? sizeKey(variant) : product ? sharedCatalogKeyForProduct(product) : ''

const ofSize = (field: string) => field.startsWith('variant_')

/** A size has its figures in the places of its product's. */
const placeOf = (field: ImportField) => (ofSize(field) ? field.slice('variant_'.length) : field)

/** What a sheet notes that says nothing of its places: those of earlier versions. */
const usualPlaces = ['stock', 'cost']
const places = [...new Set([...usualPlaces, ...movingFields.map(placeOf), 'unit'])]

/** What an export writes of the figures that move by themselves. */
export class FigureNotes {
  readonly #notes = new Map<string, Cell[]>()

  add(product: ExportedProduct, variants: readonly VariantRow[]): void {
    for (const row of [null, ...variants]) {
      const key = keyOf(product, row)
      const note: Cell[] = [key, ...places.map(() => '')]
      for (const field of movingFields)
        if (ofSize(field) === (row !== null))
          note[places.indexOf(placeOf(field)) + 1] = exportedCell(field, product, row)
      if (!row) note[places.indexOf('unit') + 1] = exportedCell('unit', product, null)
      this.#notes.set(key, note)
    }
  }

  write(workbook: stream.xlsx.WorkbookWriter): Generator<void, void> {
    return writeNotes(workbook, this.#notes.values(), places)
  }
}

/** What an export of this company wrote; other sheets have no notes. */
export class NotedFigures {
  private constructor(
    private readonly places: readonly string[],
    private readonly notes: ReadonlyMap<string, Cell[]>,
  ) {}

  static async read(workbook: Workbook, isExport: boolean): Promise<NotedFigures | undefined> {
    const read = await readNotes(workbook, 'produtos', isExport)
    if (!read) return undefined
    const notes = read.notes.map((cells): [string, Cell[]] => [cellText(cells[0]), cells.slice(1)])
    return new NotedFigures(read.titles.length ? read.titles : usualPlaces, new Map(notes))
  }

  /** The unit in which the product was counted then, where it is another one now. */
  formerUnit(product: ProductRow): string {
    const unit = cellText(this.notes.get(keyOf(product, null))?.[this.places.indexOf('unit')])
    return unit === textOf(product.unit) ? '' : unit
  }

  /** The cell says what the export wrote there. */
  isUntouched(
    field: ImportField,
    text: string,
    says: typeof saysCell,
    product: ProductRow | null,
    variant: VariantRow | null,
  ): boolean {
    if (!text || !movingFields.includes(field)) return false
    const note = this.notes.get(keyOf(product, ofSize(field) ? variant : null))?.[this.places.indexOf(placeOf(field))]
    if (note === undefined) return false
    return says(text, note) || (typeof note === 'number' && Math.abs(Number(text) - note) < 1e-9)
  }
}
