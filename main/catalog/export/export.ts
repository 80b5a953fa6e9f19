/*
 * Exports the catalog to an Excel workbook that is streamed to disk row by row instead of being
 * built in memory. The operator's path goes to `replaceChosen`, which runs the writer, and
 * afterwards `keepNotes` reads the finished file back. Inside the writer the sheets follow a fixed
 * order: the pass over Produtos collects both the ids that have variants, which feed Variações,
 * and the figures for the hidden notes page, which therefore comes last. The row writer and the
 * notes are generators run through `inTurns`, and the tenant context is asserted again as the
 * pages of products go by.
 */
import { once } from 'node:events'
import { open } from 'node:fs/promises'
import { join } from 'node:path'
import type { stream, Worksheet } from 'exceljs'
import { idOf, isSet } from '../../../common/fields'
import { statement } from '../../database/statements'
import { replaceChosen } from '../../frame/chosen-file'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import type { CategoryRow } from '../categories'
import { importFields, sheetFields } from '../import/fields'
import { type ProductRow, productsByIds, type VariantRow, variantsByProduct } from '../product-rows'
import { type ExportedProduct, exportedCell } from './cells'
import { FigureNotes } from './noted-figures'
import { keepNotes } from './notes-page'
import { productOrder } from './order'

/** One object for all cells: the library keeps styles by object. */
const numberStyle = { numFmt: '#,##0.00' }

const guide = [
  ['IMPORTAÇÃO INTELIGENTE QUORVOONLINE'],
  [
    'A aba Produtos é completa e pode ser reimportada diretamente. Ela já inclui produtos, estoque, fiscal, catálogo online e variações.',
  ],
  ['Você pode mudar os nomes e a ordem das colunas. O assistente mostra o relacionamento antes de importar.'],
  [
    'Produto já cadastrado',
    'O sistema reconhece por barras/GTIN, SKU ou nome + categoria. Células vazias preservam os dados atuais; somente informações preenchidas são atualizadas.',
  ],
  [
    'Grades e variações',
    'Produtos com grade aparecem em mais de uma linha. Não apague as colunas da variação se quiser restaurar a grade ao importar.',
  ],
  [
    'Fiscal por produto',
    'Preencha NCM e, quando aplicável, CEST/GTIN. Os padrões centrais continuam sendo usados quando o item não possui exceção.',
  ],
  ['Fotos', 'Aceita caminho absoluto, caminho relativo à planilha ou URL HTTPS.'],
]

/** Lets the operator choose a file and writes the whole catalog into it, as the import reads it back. */
export async function exportProducts() {
  const path = await state.desktop.chooseTarget({
    title: 'Exportar produtos, categorias e variações',
    path: join(state.desktop.folder('documents'), `QuorvoOnline-Catalogo-${now().slice(0, 10)}.xlsx`),
    filter: { name: 'Planilha do Excel', extensions: ['xlsx'] },
  })
  if (!path) return { canceled: true as const }
  const counts = await replaceChosen('sheet', path, exportProductCatalog)
  // Has to follow `replaceChosen`, because it opens the finished workbook to copy its hidden page.
  // It logs its own failures instead of throwing, so the export still reports success.
  await keepNotes('produtos', path)
  return { ok: true as const, filePath: path, ...counts }
}

async function exportProductCatalog(path: string) {
  const context = tenantRequestContext()
  const library = await import('exceljs').catch(() => {
    throw new Error('O exportador de planilhas não está disponível nesta instalação.')
  })
  // Loading the library was a wait, so the context is checked again before the file is opened.
  assertTenantRequestContext(context)
  const file = (await open(path, 'w')).createWriteStream()
  // A disk that is full or gone ends the work wherever it is.
  const failed = once(file, 'close').then(() => {
    if (file.errored) throw file.errored
  })
  // The stream can fail while rows are still being written and nobody awaits `failed` yet. This
  // handler keeps Node from treating that as an unhandled rejection; the awaits below still
  // receive the error.
  failed.catch(() => {})
  try {
    const workbook = new library.default.stream.xlsx.WorkbookWriter({ stream: file, useStyles: true })
    const counts = await writeCatalog(workbook, context)
    // A commit may stay pending once its stream has broken, so the race lets the stream's error
    // end the wait. The second await holds the result back until the file is closed.
    await Promise.race([workbook.commit(), failed])
    await failed
    return counts
  } catch (error) {
    // Left open, the unfinished file would stand in the way of the next export.
    file.destroy()
    // Waits for the file to close, and drops the stream's own error so that the caller gets the
    // one that came first.
    await failed.catch(() => {})
    throw error
  }
}

async function writeCatalog(workbook: stream.xlsx.WorkbookWriter, context: TenantRequestContext) {
  const ids = await inTurns(productOrder())
  const products = productSheet(workbook, 'Produtos')
  const notes = new FigureNotes()
  const all = await inTurns(
    writeProducts(products, ids, context, (variants, product) => {
      // The notes are gathered here because this pass visits all the products, while the next one
      // sees just those with variants. The `[null]` gives a product without variants its single
      // row.
      notes.add(product, variants)
      return variants.length ? variants : [null]
    }),
  )
  const variants = productSheet(workbook, 'Variações')
  const { rows } = await inTurns(writeProducts(variants, all.withVariants, context, own => own))
  const categories = writeCategories(workbook.addWorksheet('Categorias'))
  const help = workbook.addWorksheet('Como importar')
  for (const row of guide) help.addRow(row).commit()
  help.commit()
  await inTurns(notes.write(workbook))
  return { count: all.products, categories, variants: rows }
}

function productSheet(workbook: stream.xlsx.WorkbookWriter, name: string): Worksheet {
  const sheet = workbook.addWorksheet(name)
  sheet.columns = importFields.map(field => ({
    width: field === 'name' ? 48 : field.startsWith('variant_') ? 24 : 20,
  }))
  // The titles and the cells of `writeRow` both follow `importFields`, which keeps every value
  // under its own title.
  sheet.addRow(importFields.map(field => sheetFields[field].label)).commit()
  return sheet
}

/** Writes the rows that each product has in this sheet: one for each variant, or one without. */
function* writeProducts(
  sheet: Worksheet,
  ids: readonly number[],
  context: TenantRequestContext,
  rowsOf: (variants: VariantRow[], product: ProductRow) => (VariantRow | null)[],
) {
  const withVariants: number[] = []
  let products = 0
  let rows = 0
  for (let at = 0; at < ids.length; at += 100) {
    // Other work can run at each `yield`, so the context is checked again for every page. With 250
    // ids the pages hold 100, 100 and 50.
    assertTenantRequestContext(context)
    const page = ids.slice(at, at + 100)
    const found = productsByIds(page)
    const variants = variantsByProduct(page)
    const suppliers = supplierNames([...found.values()].map(product => idOf(product.supplier_id)))
    for (const id of page) {
      const product: ExportedProduct | undefined = found.get(id)
      // An id that the lookup no longer finds, such as one removed since the sorting, is skipped
      // and not counted.
      if (!product) continue
      product.supplier_name = suppliers.get(idOf(product.supplier_id))
      const own = variants.get(id)!.sort((a, b) => a.sort_order - b.sort_order || a.id - b.id)
      products++
      if (own.length) withVariants.push(id)
      for (const variant of rowsOf(own, product)) {
        writeRow(sheet, product, variant)
        rows++
        yield
      }
    }
  }
  // The title takes row 1, so 20 rows of data end at row 21. The filter must be set before the
  // commit, which finishes the sheet.
  sheet.autoFilter = { from: { row: 1, column: 1 }, to: { row: rows + 1, column: importFields.length } }
  sheet.commit()
  return { products, rows, withVariants }
}

/** Texts are written as texts: a name that looks like a formula is never run, and comes back as it was. */
function writeRow(sheet: Worksheet, product: ExportedProduct, variant: VariantRow | null): void {
  const cells = importFields.map(field => exportedCell(field, product, variant))
  // An empty text becomes `undefined`, which leaves the cell blank but keeps its position, so
  // later values stay in their columns.
  const row = sheet.addRow(cells.map(value => (value === '' ? undefined : value)))
  for (const [column, value] of cells.entries())
    if (typeof value === 'number') row.getCell(column + 1).style = numberStyle
  row.commit()
}

function supplierNames(ids: readonly number[]): Map<number, string> {
  // The ids travel as one JSON array, so the same SQL serves any number of them.
  const rows = statement<{ id: number; name: string }>(
    state.db,
    'SELECT id, name FROM suppliers WHERE id IN (SELECT value FROM json_each(?))',
  ).all(JSON.stringify([...new Set(ids)]))
  return new Map(rows.map(({ id, name }) => [id, name]))
}

function writeCategories(sheet: Worksheet): number {
  // A main category has no parent and stands under its own name. The `IS NOT NULL` term is 0 for
  // it and 1 for its subcategories, so Bebidas comes before Sucos, which belongs to it.
  const rows = statement<CategoryRow & { main: string }>(
    state.db,
    `SELECT c.*, COALESCE(p.name, c.name) AS main FROM categories c LEFT JOIN categories p ON p.id = c.parent_id
     WHERE COALESCE(c.deleted_at, '') = ''
     ORDER BY pdv_fold(COALESCE(p.name, c.name)), c.parent_id IS NOT NULL, pdv_fold(c.name), c.id`,
  ).all()
  sheet.addRow(['Tipo', 'Categoria principal', 'Subcategoria', 'Descrição', 'Cor', 'Ordem', 'Ativa']).commit()
  for (const { main, name, parent_id, description, color, sort_order, active } of rows) {
    const kind = parent_id ? 'Subcategoria' : 'Categoria principal'
    const flag = isSet(active) ? 'S' : 'N'
    sheet.addRow([kind, main, parent_id ? name : '', description ?? '', color ?? '', sort_order ?? 0, flag]).commit()
  }
  sheet.commit()
  return rows.length
}
