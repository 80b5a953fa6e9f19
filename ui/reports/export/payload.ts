import { textOf } from '../../../common/fields'
import type { ReportExportPayload, ReportFilterItem, ReportResult } from '../../../common/reports/result'
import { isCurrent, isProductReport } from '../../../common/reports/types'
import { rendererApi } from '../../shell/client'
import { dataColumns } from '../dialog/essential-columns'
import { asksEveryDebt } from '../frame/period'
import { askReport } from '../run/ask-report'
import { shownRows } from '../run/shown-rows'
import { type ProductSelection, type ReportsState, reports } from '../store'
import { type ChosenNames, chosenFilters, mostNamed } from './chosen-filters'

/**
 * The open report, asked for once more: all of its rows, as the dialog searches, orders and shows them. What is chosen
 * meanwhile belongs to the next one.
 */
export async function buildReportExportPayload(): Promise<ReportExportPayload> {
  const state = reports()
  const { type, title } = state.open!
  const [fresh, names] = await Promise.all([askReport(type, { all: true }), namesOf(type, state.selection)])
  if (!fresh?.rows) throw new Error('Não foi possível atualizar o relatório. Tente novamente.')
  const balance = type === 'inventory_balance'
  const everyDebt = asksEveryDebt(type, state)
  const ofNoDays = balance || everyDebt
  const { found } = shownRows(type, fresh, state.view)
  return {
    type,
    periodLabel: isCurrent(type) ? 'Situação atual dos cadastros' : everyDebt ? 'Tudo o que está em aberto' : '',
    title: title || 'Relatório',
    // The day's summary is of the last day alone.
    dateFrom: ofNoDays ? '' : type === 'daily' ? state.dateTo : state.dateFrom,
    dateTo: ofNoDays ? '' : state.dateTo,
    generatedAt: fresh.generatedAt ?? new Date().toISOString(),
    dataScopeLabel: fresh.dataScopeLabel || (balance ? 'Estoque registrado neste computador' : ''),
    summary: fresh.summary ?? [],
    selectedFilters: [
      ...chosenFilters(type, state, names),
      ...searched(state, found.length, fresh),
      ...(fresh.selectedFilters ?? []),
    ],
    columns: state.view.columns.flatMap(key => dataColumns(fresh).find(column => column.key === key) ?? []),
    rows: found,
    sections: fresh.sections ?? [],
  }
}

/** The search leaves rows out; the headline figures go on counting them. */
function searched({ view: { search } }: ReportsState, found: number, { rows }: ReportResult): ReportFilterItem[] {
  if (!search.trim()) return []
  const [some, all] = [found, rows.length].map(count => count.toLocaleString('pt-BR'))
  const value = found < rows.length ? `${search} (${some} de ${all} linhas; os indicadores são de todas)` : search
  return [{ label: 'Busca no resultado', value }]
}

async function namesOf(type: string, { productIds, supplierIds }: ProductSelection): Promise<ChosenNames> {
  if (!isProductReport(type)) return { products: [], suppliers: [] }
  const products = productIds.slice(0, mostNamed).map(async id => {
    // Gone since it was chosen: what was sold of it still counts.
    const product = await rendererApi.invoke('products:get', { id }).catch(() => null)
    return textOf(product?.name) || `Produto #${id}`
  })
  const suppliers = supplierIds.length
    ? await rendererApi.invoke('db:list', { table: 'suppliers', limit: 10_000 }).catch(() => [])
    : []
  return {
    products: await Promise.all(products),
    suppliers: supplierIds
      .slice(0, mostNamed)
      .map(id => textOf(suppliers.find(supplier => supplier.id === id)?.name) || `Fornecedor #${id}`),
  }
}
