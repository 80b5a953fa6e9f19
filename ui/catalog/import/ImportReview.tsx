/*
 * Lets the user mark which rows of an inspected sheet enter, and set the rules for them. The
 * selection and the options belong to the parent: each tick builds the next selection with the
 * helpers of ./selection and sends it up through onSelect. Only the search text and the page asked
 * for live here. The rows are filtered by the search first and then cut into pages, so the buttons
 * above the list work on everything found and not just on the page in view.
 */
import { useMemo, useState } from 'react'
import type { ProductImportProgress } from '../../../main/catalog/import/commit/commit'
import { Button } from '../../shell/kit/buttons/Button'
import { Check } from '../../shell/kit/choices/Check'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { ProductPhoto } from '../products/ProductPhoto'
import { ImportOptions } from './ImportOptions'
import { ImportProgress } from './ImportProgress'
import type { Options } from './ProductImportWizard'
import {
  allGoods,
  cellOf,
  columnOf,
  foundRows,
  type ImportRow,
  type ImportSelection,
  isMarked,
  type Mapping,
  mark,
  markedCount,
  nothing,
} from './selection'
import type { Inspection } from './use-inspection'

/**
 * Limits how many rows are drawn at once, each with its photo and checkbox. Marking does not
 * depend on it.
 */
const pageSize = 200
const count = (value: number | undefined) => (value ?? 0).toLocaleString('pt-BR')

/** Which rows enter, and by what rules. */
export function ImportReview({
  sheet,
  busy,
  selection,
  onSelect,
  options,
  onOptions,
  progress,
}: {
  sheet: Inspection
  busy: boolean
  selection: ImportSelection
  /**
   * Takes the whole next selection, not a change to it, unlike onOptions below.
   */
  onSelect(selection: ImportSelection): void
  options: Options
  onOptions(change: Partial<Options>): void
  /**
   * Undefined as long as there is nothing to report; the progress section is then left out.
   */
  progress: ProductImportProgress | undefined
}) {
  const { inspection, mapping, checking, error } = sheet
  const { totalRows, importRows, variantPlan, bareRows } = inspection
  const [search, setSearch] = useState('')
  // The page that was asked for, which may lie beyond the last one; the page really shown is
  // worked out below.
  const [asked, setPage] = useState(1)
  // Remembered so that ticking a row or turning a page does not search the whole list again; only
  // new rows, a new mapping or a new search text does.
  const rows = useMemo(() => foundRows(importRows, mapping, search), [importRows, mapping, search])
  // At least one page, so that an empty result still gives page 1 and a first index of 0.
  const pages = Math.max(1, Math.ceil(rows.length / pageSize))
  // The list can become shorter while a late page is open. With 450 rows there are 3 pages, so a
  // request for page 4 shows page 3, which starts at index 400 and holds the last 50 rows.
  const page = Math.min(pages, asked)
  const first = (page - 1) * pageSize
  const shown = rows.slice(first, first + pageSize)
  // Counted against the rows of the whole sheet and not those listed here, since a selection can
  // also cover rows beyond the listed ones.
  const marked = markedCount(selection, totalRows)
  // Names up to five of the given sheet rows, by name, SKU, barcode or, failing these, row number.
  // The numbers are those of the spreadsheet and not positions in importRows, so they are looked
  // up by spreadsheetRow.
  const namesOf = (numbers: readonly number[]) => {
    const named = importRows.filter(({ spreadsheetRow }) => numbers.includes(spreadsheetRow)).slice(0, 5)
    const names = named.map(
      ({ cells, spreadsheetRow }) =>
        cellOf(cells, mapping, 'name') ||
        cellOf(cells, mapping, 'sku') ||
        cellOf(cells, mapping, 'barcode') ||
        `linha ${spreadsheetRow}`,
    )
    // The ellipsis says that some were left out: 8 numbers give five names and "…", 3 numbers that
    // are all found give three names and a full stop. A number that isn't among the listed rows
    // also leads to the ellipsis.
    return `${names.join(', ')}${numbers.length > names.length ? '…' : '.'}`
  }
  // Distinct categories of the sample rows alone, which is why the figure is labelled as a sample.
  // Rows without a category are dropped, or the empty text would count as one more.
  const categories = new Set(inspection.sampleRows.map(cells => cellOf(cells, mapping, 'category')).filter(Boolean))
  // When the plan has grouped no rows, the listed rows that are planned as a variant are counted
  // instead; if that is 0 too, the figure shows a dash.
  const sizes = variantPlan.groupedRows || importRows.filter(({ planned }) => planned?.variant).length
  // The marking button does two different things. With a search it adds the found rows, on every
  // page, to what is already marked. Without one it replaces the selection by all goods except the
  // bare rows, and its label leaves those out of the count too. A search of spaces alone counts as
  // none, and both the label and the action trim it so that they agree.
  return (
    <>
      {progress && <ImportProgress progress={progress} />}
      <div className="figures">
        <Figure name="PRODUTOS MARCADOS" hint={`de ${count(totalRows)} encontrados`}>
          {count(marked)}
        </Figure>
        <Figure name="CATEGORIAS" hint="na amostra">
          {categories.size || '—'}
        </Figure>
        <Figure name="VARIAÇÕES" hint="identificadas no arquivo">
          {sizes ? count(sizes) : '—'}
        </Figure>
        <Figure name="COLUNAS" hint="relacionadas">
          {inspection.fields.filter(({ key }) => columnOf(mapping, key) >= 0).length}
        </Figure>
      </div>
      <Check checked={options.groupVariants} disabled={busy} onChange={groupVariants => onOptions({ groupVariants })}>
        <span className="two">
          Agrupar tamanhos e cores do mesmo modelo
          <small className="quiet" role="status">
            {checking
              ? 'Conferindo modelos e variações…'
              : `${count(variantPlan.groupCount)} modelos com ${count(variantPlan.groupedRows)} linhas de variações. Códigos, preços e estoques ficam em cada variação.`}
          </small>
        </span>
      </Check>
      <small className="quiet">
        Confira abaixo o produto e a variação que serão criados. A referência sozinha não junta produtos diferentes.
        {variantPlan.separateRows > 0 &&
          ` ${count(variantPlan.separateRows)} linhas com nomes iguais serão mantidas separadas pelo código, pois não têm uma grade identificada.`}
      </small>
      <Notice type="error">{error && `Não foi possível conferir: ${error}`}</Notice>
      <section>
        <Head
          above="ESCOLHA O QUE ENTRA"
          title="Produtos começam desmarcados"
          below="Marque somente as linhas que deseja criar ou atualizar. Categorias já existentes serão reaproveitadas."
        >
          <b>{count(marked)} marcado(s)</b>
        </Head>
        <div className="tools">
          <SearchInput
            label="Filtrar linhas"
            placeholder="Buscar produto, código, barras ou categoria"
            // The button that led here is off until something is marked.
            autoFocus
            disabled={busy}
            value={search}
            onChange={text => {
              setSearch(text)
              // A new search starts at its first page. Without this the user would stay on a later
              // page of the new result, past its first matches.
              setPage(1)
            }}
          />
          <Button
            disabled={busy || !rows.length}
            onClick={() =>
              onSelect(
                search.trim()
                  ? mark(
                      selection,
                      rows.map(({ spreadsheetRow }) => spreadsheetRow),
                      true,
                    )
                  : allGoods(bareRows),
              )
            }
          >
            {search.trim() ? 'Marcar filtrados' : `Marcar todos os ${count(totalRows - bareRows.length)}`}
          </Button>
          <Button look="ghost" disabled={busy || !marked} onClick={() => onSelect(nothing)}>
            Desmarcar todos
          </Button>
        </div>
        {bareRows.length > 0 && (
          <small className="quiet">
            {count(bareRows.length)} linha(s) que parecem títulos ou totais ficam de fora de “Marcar todos”:{' '}
            {namesOf(bareRows)} Marque-as se forem produtos.
          </small>
        )}
        {inspection.selectionTruncated && (
          <small className="quiet">
            A conferência individual mostra as primeiras {count(inspection.selectableRows)} linhas. “Marcar todos”
            importa a planilha completa, inclusive as demais.
          </small>
        )}
        <ul className="bill import-rows">
          {shown.map(row => (
            <ImportLine
              key={row.spreadsheetRow}
              row={row}
              mapping={mapping}
              marked={isMarked(selection, row.spreadsheetRow)}
              disabled={busy}
              onMark={on => onSelect(mark(selection, [row.spreadsheetRow], on))}
            />
          ))}
          {!shown.length && <li>Nenhuma linha encontrada com esse filtro.</li>}
        </ul>
        {rows.length > pageSize && (
          <p className="more">
            Mostrando {count(first + 1)}–{count(first + shown.length)} de {count(rows.length)}
            <Button look="ghost" disabled={busy || page === 1} onClick={() => setPage(page - 1)}>
              Anterior
            </Button>
            {page} / {pages}
            <Button look="ghost" disabled={busy || page === pages} onClick={() => setPage(page + 1)}>
              Próxima
            </Button>
          </p>
        )}
      </section>
      <ImportOptions options={options} onOptions={onOptions} busy={busy} />
    </>
  )
}

/**
 * One row of the list with its checkbox, photo, codes and the product it will become. It keeps no
 * state: a tick goes up through onMark, and the parent marks or unmarks just this row.
 */
function ImportLine({
  row: { spreadsheetRow, image_path, planned, cells },
  mapping,
  marked,
  disabled,
  onMark,
}: {
  row: ImportRow
  mapping: Mapping
  marked: boolean
  disabled: boolean
  onMark(on: boolean): void
}) {
  const cell = (field: string) => cellOf(cells, mapping, field)
  // The first of these that is filled in names the row, and the same text names the checkbox for a
  // screen reader.
  const label = cell('name') || cell('sku') || cell('barcode') || 'Linha sem identificação'
  // Empty parts are dropped before joining, so a row with a category and a variant but no
  // subcategory gets one separator between them and not two. If nothing is left, the text is empty
  // and the row says that it has no category.
  const place = [cell('category'), cell('subcategory'), cell('variant_name')].filter(Boolean).join(' • ')
  // A planned row with a variant reads as product → variant, one without as a product of its own.
  // A row that has no plan shows neither.
  return (
    <li>
      <Check checked={marked} disabled={disabled} aria-label={`Importar ${label}`} onChange={onMark} />
      <ProductPhoto product={{ image_path }} alt="Foto do produto" />
      <span className="two">
        {label}
        <small>
          Linha {spreadsheetRow} • {place || 'Sem categoria informada'}
          {planned &&
            ` • ${planned.variant ? `${planned.name} → ${planned.variant}` : `${planned.name} • cadastro separado`}`}
        </small>
      </span>
      <small>
        {cell('sku') || 'Sem SKU'} • {cell('barcode') || 'Sem código de barras'}
      </small>
    </li>
  )
}
