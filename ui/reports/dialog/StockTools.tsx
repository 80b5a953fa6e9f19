/*
 * Draws three selects for the order, availability and unit of the stock balance. Each shows its
 * value from the selection in the store and writes a change back there, together with page 1.
 */
import { type Fields, listOf, textOf } from '../../../common/fields'
import type { ReportResult } from '../../../common/reports/result'
import { Options } from '../../shell/kit/fields/ChoiceField'
import { type ProductSelection, setSelection, useReports } from '../store'

/**
 * The first of each pair is the value kept in the selection. The export's chosen-filters.ts words
 * the same keys for documents, so a new one is needed there too.
 */
const orders = [
  ['name_asc', 'Nome A–Z'],
  ['name_desc', 'Nome Z–A'],
  ['stock_desc', 'Maior estoque primeiro'],
  ['stock_asc', 'Menor estoque primeiro'],
  ['attention', 'Precisam de atenção'],
] as const

const availability = [
  ['all', 'Todos os produtos'],
  ['available', 'Com estoque'],
  ['low', 'No mínimo ou abaixo'],
  ['zero', 'Sem estoque'],
  ['negative', 'Estoque negativo'],
] as const

const unitsIn = (list: unknown) => listOf(list).map(({ unit }: Fields) => textOf(unit))

/** Order and choice of the stock's balance: the main process pages it, so it is asked again. */
export function StockTools({ result }: { result: ReportResult }) {
  const { sortBy, stockStatus, unit } = useReports(state => state.selection)
  // The chosen unit goes in first, so that its select keeps a matching option even when neither
  // totals nor rows name it. With "KG" chosen and rows in "UN", "KG" and "", the list is "KG",
  // "UN"; the empty value has its own entry below.
  const units = [...new Set([unit, ...unitsIn(result.totals?.units), ...unitsIn(result.rows)])].filter(Boolean).sort()
  const choice = (
    name: 'sortBy' | 'stockStatus' | 'unit',
    label: string,
    value: string,
    choices: readonly (readonly [string, string])[],
  ) => (
    <select
      className="input"
      aria-label={label}
      title={label}
      value={value}
      onChange={event => setSelection({ [name]: event.target.value, page: 1 } as Partial<ProductSelection>)}
    >
      <Options of={choices} />
    </select>
  )
  return (
    <>
      {choice('sortBy', 'Ordenar', sortBy, orders)}
      {choice('stockStatus', 'Disponibilidade', stockStatus, availability)}
      {choice('unit', 'Unidade', unit, [['', 'Todas as unidades'], ...units.map(unit => [unit, unit] as const)])}
    </>
  )
}
