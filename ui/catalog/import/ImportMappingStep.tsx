import { useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Head } from '../../shell/kit/figures/Head'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { ProductPhoto } from '../products/ProductPhoto'
import { cellOf, columnOf } from './selection'
import type { Inspection } from './use-inspection'

type Sample = { at: number; cells: readonly string[]; image_path: string }

/** What each column of the sheet is, and how its first rows read with that. */
export function ImportMappingStep({ sheet, busy }: { sheet: Inspection; busy: boolean }) {
  const { inspection, mapping, map, read, typeHeaderRow } = sheet
  const [all, setAll] = useState(false)
  const fields = inspection.fields.filter(({ key, required }) => all || required || columnOf(mapping, key) >= 0)
  const samples: Sample[] = inspection.sampleRows
    .slice(0, 8)
    .map((cells, at) => ({ at, cells, image_path: inspection.importRows[at]?.image_path ?? '' }))
  const column = (field: string, label: string, missing: string, number = false): Column<Sample> => ({
    key: field,
    label,
    number,
    cell: ({ cells }) => cellOf(cells, mapping, field) || missing,
  })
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
            column('unit', 'Unidade', 'UN'),
            column('cost', 'Custo', '—', true),
            column('price', 'Preço', '—', true),
            column('stock', 'Estoque', '—', true),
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
