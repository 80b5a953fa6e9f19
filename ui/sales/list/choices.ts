import type { SalesFacets, SalesPage } from '../../../main/sales-history/list/types'
import { formatIsoDate } from '../../shell/words/dates'
import type { SalesFilters, SalesPeriod } from './filters'
import { shiftOf } from './row'

export type ChosenField = keyof Pick<
  SalesFilters,
  'source' | 'payment' | 'status' | 'device' | 'register' | 'operator' | 'shift'
>
export type SalesChoice = readonly [value: string, label: string]
export type FilterField = { field: ChosenField; label: string; choices: readonly SalesChoice[] }

export const periods: readonly { value: SalesPeriod; label: string }[] = [
  { value: 'today', label: 'Hoje' },
  { value: 'week', label: 'Últimos 7 dias' },
  { value: 'month', label: 'Últimos 30 dias' },
  { value: 'year', label: 'Último ano' },
  { value: 'all', label: 'Todo o histórico' },
  { value: 'custom', label: 'Escolher datas' },
]

const places: readonly [ChosenField, string, keyof SalesFacets, all: string, before?: string][] = [
  ['device', 'Computador', 'devices', 'Todos computadores'],
  ['register', 'Caixa', 'registers', 'Todos caixas', 'Caixa '],
  ['operator', 'Operador', 'operators', 'Todos operadores'],
  ['shift', 'Turno', 'shifts', 'Todos turnos'],
]

/** What the list can be asked for, besides words, dates and a payment method. The first choice of each asks nothing. */
export function filterFields(page: SalesPage | undefined, isAdministrator: boolean): FilterField[] {
  const fields: FilterField[] = [
    {
      field: 'payment',
      label: 'Situação do pagamento',
      choices: [
        ['all', 'Pagos e pendentes'],
        ['paid', 'Pagos'],
        ['pending', 'Pendentes'],
      ],
    },
    {
      field: 'status',
      label: 'Situação da venda',
      choices: [
        ['all', 'Situação da venda'],
        ['completed', 'Concluídas'],
        ['cancelled', 'Canceladas'],
      ],
    },
  ]
  // A register's sales were made at the counter.
  if (page?.salesScope === 'history')
    fields.unshift({
      field: 'source',
      label: 'Origem',
      choices: [
        ['all', 'PDV + online'],
        ['pdv', 'Somente PDV'],
        ['online', 'Somente online'],
      ],
    })
  if (isAdministrator)
    for (const [field, label, facet, all, before = ''] of places)
      fields.push({
        field,
        label,
        choices: [
          ['', all],
          ...(page?.facets[facet] ?? []).map(({ value, label: name }) => {
            const words = name || value
            return [value, before + (field === 'shift' ? shiftOf(words) : words)] as const
          }),
        ],
      })
  return fields
}

/** Each of them that is set, in words, with what takes it away. */
export const chosenFilters = (filters: SalesFilters, fields: readonly FilterField[]) =>
  fields.flatMap(({ field, choices }) => {
    const nothing = choices[0]![0]
    const value = filters[field]
    if (value === nothing) return []
    const words = choices.find(([known]) => known === value)?.[1] ?? value
    return [{ words, without: { [field]: nothing } as Partial<SalesFilters> }]
  })

/** The days that the list covers. */
export function rangeText({ period }: SalesFilters, page: SalesPage | undefined): string {
  if (period === 'all') return 'Todo o período'
  const { dateFrom, dateTo } = page?.range ?? {}
  return dateFrom ? `${formatIsoDate(dateFrom)} a ${formatIsoDate(dateTo)}` : 'Período selecionado'
}
