/*
 * Turns the state of the reports screen into the pairs of label and value that a document prints
 * about its question. chosenFilters puts them together by report type: goods for product reports,
 * then people, stock and costs where they apply. The helpers work on plain pairs, which become
 * objects only at the end, and the order of the pairs is the order of the output.
 */
import { textOf } from '../../../common/fields'
import type { ReportFilterItem } from '../../../common/reports/result'
import { filtersOf, isProductReport, takesCosts } from '../../../common/reports/types'
import { workShiftPresets } from '../../access/shifts/work-shift-table'
import { costWords } from '../frame/scope-words'
import { groupings } from '../products/Filters'
import type { ReportsState } from '../store'

type Entry = [label: string, value: string]

export const mostNamed = 12

/** "Rita, Ana"; of very many the first twelve. */
function named(names: readonly string[], none = '', all = names.length): string {
  // The count of what was chosen is passed apart from the names, as the caller may hold names for
  // only some of it. With 15 chosen and twelve named, " e mais 3" follows.
  const others = all > mostNamed ? ` e mais ${all - mostNamed}` : ''
  // The word for "none" appears only if there are neither names nor a remainder.
  return names.slice(0, mostNamed).join(', ') + others || none
}

/** Whom a report is about: said only where that narrows it. */
function peopleOf(type: string, state: ReportsState): Entry[] {
  if (filtersOf(type) === 'none') return []
  const { operatorNames, workShifts, cashDevices, operatorOptions, cashOptions } = state
  // A value that no option knows any more, or whose label is empty, is said as it stands, so that
  // a filter in force doesn't vanish from the document.
  const names = (values: readonly string[], nameOf: (value: string) => unknown) =>
    named(values.map(value => textOf(nameOf(value)) || value))
  const entries: Entry[] = [
    ['Funcionários', names(operatorNames, name => operatorOptions.find(({ value }) => value === name)?.name)],
    ['Turnos', names(workShifts, code => workShiftPresets.find(shift => shift.code === code)?.label)],
    ['Caixas', names(cashDevices, device => cashOptions.find(({ value }) => value === device)?.label)],
  ]
  if (isProductReport(type)) return entries.filter(([, value]) => value)
  return entries.map(([label, value]) => [label, value || 'Todos'])
}

/** The names of what was chosen by its number, as far as they are said. */
export type ChosenNames = { products: readonly string[]; suppliers: readonly string[] }

/**
 * Products and suppliers are kept in the selection as numbers, so their names come from outside,
 * while their count is taken from the numbers.
 */
function goodsOf(type: string, { selection }: ReportsState, names: ChosenNames): Entry[] {
  const { categories, subcategories, collections, genders, sizes, colors } = selection
  const { productIds, supplierIds, search, hourFrom, hourTo } = selection
  // This report is always grouped by supplier, whatever grouping the selection still holds.
  const groupBy = type === 'suppliers_sold' ? 'supplier' : selection.groupBy
  const sold = type !== 'inventory_balance'
  // These are left out when empty. Hours open at one end are filled up to the whole day: only
  // "12:00" as the end gives "00:00 até 12:00". A stock balance has no hours, even if the
  // selection still holds some.
  const entries: Entry[] = [
    ['Coleções', named(collections)],
    ['Público', named(genders)],
    ['Tamanhos', named(sizes)],
    ['Cores', named(colors)],
    ['Busca', search],
    ['Horário', sold && (hourFrom || hourTo) ? `${hourFrom || '00:00'} até ${hourTo || '23:59'}` : ''],
  ]
  // The first five are said even when nothing was chosen, each with its word for no limit.
  return [
    ['Categorias', named(categories, 'Todas')],
    ['Subcategorias', named(subcategories, 'Todas')],
    ['Produtos', named(names.products, 'Todos', productIds.length)],
    ['Fornecedores', named(names.suppliers, 'Todos', supplierIds.length)],
    ['Agrupamento', groupings(true, true).find(([key]) => key === groupBy)?.[1] ?? 'Produto'],
    ...entries.filter(([, value]) => value),
  ]
}

/**
 * Has to cover each value that sortBy can take, and the same goes for availability and
 * stockStatus. The wording is this document's own and differs in places from the selects in
 * StockTools.tsx.
 */
const orders = {
  name_asc: 'Nome A–Z',
  name_desc: 'Nome Z–A',
  stock_desc: 'Maior estoque',
  stock_asc: 'Menor estoque',
  attention: 'Precisam de atenção',
}
const availability = {
  all: 'Todos',
  low: 'Abaixo do mínimo',
  zero: 'Sem estoque',
  negative: 'Negativo',
  available: 'Disponível',
}

const stockOf = ({ selection: { sortBy, stockStatus, unit } }: ReportsState): Entry[] => [
  ['Ordenação', orders[sortBy]],
  ['Estoque', availability[stockStatus]],
  ['Unidade', unit || 'Todas'],
]

/** What a document says about how its report was asked for. */
export function chosenFilters(type: string, state: ReportsState, names: ChosenNames): ReportFilterItem[] {
  // False for a report that takes no costs; that, like empty words, leaves the line out below.
  const costs = takesCosts(type) && costWords(state)
  const entries: Entry[] = [
    ...(type === 'products' ? [['Base', 'Catálogo atual'] as Entry] : []),
    ...(isProductReport(type) ? goodsOf(type, state, names) : []),
    ...peopleOf(type, state),
    ...(type === 'inventory_balance' ? stockOf(state) : []),
    ...(costs ? [['Resultado', costs] as Entry] : []),
  ]
  return entries.map(([label, value]) => ({ label, value }))
}
