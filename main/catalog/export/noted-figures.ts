import type { stream } from 'exceljs'
import { numberOf, textOf } from '../../../common/fields'
import { tenantRequestContext } from '../../frame/tenant-context'
import { sharedCatalogKeyForProduct } from '../../sync/catalog/keys'
import type { ImportField } from '../import/fields'
import { cellText, type Workbook } from '../import/reading/cells'
import type { ProductRow, VariantRow } from '../product-rows'

/*
 * An exported sheet holds the stock and the costs of its moment. Meanwhile the shop sells and buys. So the file also
 * notes, on a page that nobody sees, what was written: a cell that still says so when the sheet comes back says nothing.
 */

/** The page of the workbook that holds the notes. */
const notesSheet = 'Valores exportados'

const sizeKey = ({ cloud_sync_key, id }: VariantRow) => `v:${textOf(cloud_sync_key) || id}`

const keyOf = (product: ProductRow | null, variant: VariantRow | null): string =>
  variant ? sizeKey(variant) : product ? sharedCatalogKeyForProduct(product) : ''

/** Never empty: a company that has no account yet has a file all the same. */
const companyMark = () => `empresa:${tenantRequestContext().tenantId}`

type Note = [key: string, stock: number, cost: number]

export class FigureNotes {
  readonly #notes = new Map<string, Note>()

  add(product: ProductRow, variants: readonly VariantRow[]): void {
    for (const row of [null, ...variants]) {
      const key = keyOf(product, row)
      const { stock, cost } = row ?? product
      this.#notes.set(key, [key, stock, cost])
    }
  }

  *write(workbook: stream.xlsx.WorkbookWriter): Generator<void, void> {
    const sheet = workbook.addWorksheet(notesSheet, { state: 'veryHidden' })
    sheet.addRow([companyMark()]).commit()
    for (const note of this.#notes.values()) {
      sheet.addRow(note).commit()
      yield
    }
    sheet.commit()
  }
}

const noted: Partial<Record<ImportField, 1 | 2>> = { stock: 1, variant_stock: 1, cost: 2, variant_cost: 2 }

/** What an export of this company wrote; other sheets have no notes. */
export class NotedFigures {
  private constructor(private readonly notes: ReadonlyMap<string, Note>) {}

  static async read(workbook: Workbook): Promise<NotedFigures | undefined> {
    if (!workbook.hiddenNames?.includes(notesSheet)) return undefined
    const [company, ...rows] = await workbook.rows(notesSheet, value => value)
    if (cellText(company?.cells[0]) !== companyMark()) return undefined
    const notes = rows.map(({ cells }): Note => [cellText(cells[0]), numberOf(cells[1]), numberOf(cells[2])])
    return new NotedFigures(new Map(notes.map(note => [note[0], note])))
  }

  /** The cell says what the export wrote there. */
  isUntouched(field: ImportField, text: string, product: ProductRow | null, variant: VariantRow | null): boolean {
    const at = noted[field]
    const note = at && this.notes.get(keyOf(product, field.startsWith('variant_') ? variant : null))
    return Boolean(at && note && text && Math.abs(numberOf(text) - note[at]) < 1e-9)
  }
}
