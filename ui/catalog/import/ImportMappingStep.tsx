/*
 * Draws the step in which the user picks a sheet and its title row, sees how the first rows read,
 * and says which column fills which field. Each choice is handed to the functions that come with
 * the sheet prop, and the preview is drawn from the inspection and mapping in that same prop. The
 * step keeps no copy of them; its only own state is whether the fields without a column are listed
 * too. While busy is set the selects are locked.
 */
import { useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Head } from '../../shell/kit/figures/Head'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { formatMoneyPrecise, formatQuantity3 } from '../../shell/words/formats'
import { ProductPhoto } from '../products/ProductPhoto'
import { cellOf, columnOf, unusedColumns } from './selection'
import type { Inspection } from './use-inspection'

/**
 * Taken from the inspection's own type, so a figure column can only name a field that the
 * inspection really delivers.
 */
type Figures = Inspection['inspection']['sampleFigures'][number]
/**
 * One preview row: the raw cells give the texts, and figures the numbers already read from them. A
 * row may have no figures, and its number columns then show a dash.
 */
type Sample = { at: number; cells: readonly string[]; figures: Figures | undefined; image_path: string }

/** What each column of the sheet is, and how its first rows read with that. */
export function ImportMappingStep({ sheet, busy }: { sheet: Inspection; busy: boolean }) {
  const { inspection, mapping, map, read, typeHeaderRow } = sheet
  const [all, setAll] = useState(false)
  // Required fields stay listed even without a column, so that they can be filled in; the others
  // wait until they have one or until all is switched on. Column 0 is a real column, which is why
  // the test is >= 0 and not a plain truth test.
  const fields = inspection.fields.filter(({ key, required }) => all || required || columnOf(mapping, key) >= 0)
  // The three lists are joined by position: the sample at index 2 takes its figures and its photo
  // from index 2 of the other two. They must therefore keep the same row order. Cutting from the
  // start leaves the indexes as they were.
  const samples: Sample[] = inspection.sampleRows.slice(0, 8).map((cells, at) => ({
    at,
    cells,
    figures: inspection.sampleFigures[at],
    image_path: inspection.importRows[at]?.image_path ?? '',
  }))
  // Makes a column of plain text from the mapping. The missing text stands in for an empty cell as
  // well as for a field without a column; for the unit it is the sheet's own unit, or UN when
  // there is none.
  const column = (field: string, label: string, missing: string): Column<Sample> => ({
    key: field,
    label,
    cell: ({ cells }) => cellOf(cells, mapping, field) || missing,
  })
  /** As it will be stored, for "3.299" is a telephone's price in one list and three reais in another. */
  const figure = (field: keyof Figures, label: string, show: (value: number) => string): Column<Sample> => ({
    key: field,
    label,
    number: true,
    // The loose comparison catches both null and undefined, so a figure that could not be read
    // shows a dash while a real 0 is still formatted as a number.
    cell: ({ figures }) => (figures?.[field] == null ? '—' : show(figures[field])),
  })
  const unused = unusedColumns(inspection, mapping)
  return (
    <>
      <div className="fields">
        <Field label="Aba da planilha">
          <select
            className="input"
            disabled={busy}
            value={inspection.sheetName}
            onChange={event => read({ sheetName: event.target.value })}
          >
            {inspection.sheetNames.map(name => (
              <option key={name}>{name}</option>
            ))}
          </select>
        </Field>
        <Field label="Linha dos títulos">
          <NumberInput
            ariaLabel="Linha dos títulos"
            min={1}
            max={50}
            decimals={0}
            value={inspection.headerRow}
            onValueChange={typeHeaderRow}
          />
        </Field>
        <Head
          above="LEITURA DETECTADA"
          title={`${inspection.headers.length} coluna(s) • ${inspection.totalRows} produto(s)`}
          below="Você pode corrigir qualquer relação abaixo."
        />
      </div>
      {unused.length > 0 && (
        <small className="quiet">
          Ficam de fora: {unused.join(', ')}. Se precisar de alguma, escolha-a abaixo, no campo que ela preenche.
        </small>
      )}
      <section>
        <Head above="PRÉVIA REAL" title="Confira antes de continuar" below={`Primeiras ${samples.length} linhas`} />
        <Table
          rows={samples}
          rowKey={({ at }) => at}
          columns={[
            {
              key: 'name',
              label: 'Produto',
              cell: ({ cells, image_path }) => (
                <span className="product-name">
                  <ProductPhoto product={{ image_path }} />
                  <span className="two">
                    {cellOf(cells, mapping, 'name') || 'Sem nome'}
                    <small className="quiet">{cellOf(cells, mapping, 'sku')}</small>
                  </span>
                </span>
              ),
            },
            column('category', 'Categoria', '—'),
            column('unit', 'Unidade', inspection.unit || 'UN'),
            figure('cost', 'Custo', formatMoneyPrecise),
            figure('price', 'Preço', formatMoneyPrecise),
            figure('stock', 'Estoque', formatQuantity3),
            column('ncm', 'NCM', '—'),
            column('variant_name', 'Variação', '—'),
          ]}
        />
      </section>
      <div className="fields">
        <Head above="DE → PARA" title="O que significa cada coluna?" below="* obrigatório" />
        {fields.map(({ key, label, required }) => (
          <Field key={key} label={required ? `${label} *` : label}>
            <select
              className="input"
              disabled={busy}
              value={columnOf(mapping, key) >= 0 ? columnOf(mapping, key) : ''}
              onChange={event => map(key, event.target.value)}
            >
              <option value="">Não importar</option>
              {inspection.headers.map(header => (
                <option key={header.index} value={header.index}>
                  {header.label}
                </option>
              ))}
            </select>
          </Field>
        ))}
      </div>
      <Button look="ghost" onClick={() => setAll(!all)}>
        {all ? 'Mostrar somente colunas identificadas' : 'Adicionar outras colunas: tamanho, cor e demais campos'}
      </Button>
    </>
  )
}
