import type { stream } from 'exceljs'
import { numberOf, textOf } from '../../../common/fields'
import type { ImportField } from '../import/fields'
import { cellText, type Workbook } from '../import/reading/cells'
import { sharedCatalogKeyForProduct } from '../keys/keys'
import type { ProductRow, VariantRow } from '../product-rows'
import { readNotes, writeNotes } from './notes-page'

const sizeKey = ({ cloud_sync_key, id }: VariantRow) => `v:${textOf(cloud_sync_key) || id}`

const keyOf = (product: ProductRow | null, variant: VariantRow | null): string =>
  variant ? sizeKey(variant) : product ? sharedCatalogKeyForProduct(product) : ''

type Note = [key: string, stock: number, cost: number]

/** The stock and the costs that an export writes. */
export class FigureNotes {
  readonly #notes = new Map<string, Note>()

  add(product: ProductRow, variants: readonly VariantRow[]): void {
    for (const row of [null, ...variants]) {
      const key = keyOf(product, row)
      const { stock, cost } = row ?? product
      this.#notes.set(key, [key, stock, cost])
    }
  }

  write(workbook: stream.xlsx.WorkbookWriter): Generator<void, void> {
    return writeNotes(workbook, this.#notes.values())
  }
}

const noted: Partial<Record<ImportField, 1 | 2>> = { stock: 1, variant_stock: 1, cost: 2, variant_cost: 2 }

/** What an export of this company wrote; other sheets have no notes. */
export class NotedFigures {
  private constructor(private readonly notes: ReadonlyMap<string, Note>) {}

  static async read(workbook: Workbook): Promise<NotedFigures | undefined> {
    const rows = await readNotes(workbook)
    const notes = rows?.map((cells): Note => [cellText(cells[0]), numberOf(cells[1]), numberOf(cells[2])])
    return notes && new NotedFigures(new Map(notes.map(note => [note[0], note])))
  }

  /** The cell says what the export wrote there. */
  isUntouched(field: ImportField, text: string, product: ProductRow | null, variant: VariantRow | null): boolean {
    const at = noted[field]
    const note = at && this.notes.get(keyOf(product, field.startsWith('variant_') ? variant : null))
    return Boolean(at && note && text && Math.abs(numberOf(text) - note[at]) < 1e-9)
  }
}
