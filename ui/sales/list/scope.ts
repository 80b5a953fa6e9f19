import { textOf } from '../../../common/fields'
import type { CashBreakdownRow, SalesPage } from '../../../main/sales-history/list/types'
import { formatDayAndTime, formatIsoDate } from '../../shell/words/dates'
import { isScope, type SalesViewScope } from './filters'

/** What the main process shows, which for a cashier is the own register whatever was asked. */
export function scopeInForce(page: SalesPage | undefined, asked: SalesViewScope): SalesViewScope {
  const scope = page?.salesScope
  return isScope(scope) ? scope : asked
}

export function scopeLabel(scope: SalesViewScope, page: SalesPage | undefined): string {
  if (scope === 'history') return 'Todo o histórico'
  if (scope === 'open_cash') return 'Todos os caixas abertos da empresa'
  const cash = page?.scopeMeta.currentCash
  if (!cash) return 'Nenhum caixa aberto neste computador'
  return `Caixa ${textOf(cash.register_code) || 'Principal'} • ${textOf(cash.operator_name) || 'Operador'}`
}

/** Why there is nothing to see: without an open register no filter would help. */
export const nothingFound = (scope: SalesViewScope, page: SalesPage | undefined, isTerminal: boolean) =>
  scope === 'current_cash' && !page?.scopeMeta.currentCash
    ? { title: scopeLabel(scope, page), text: 'Abra o caixa para começar a acompanhar as vendas desta sessão.' }
    : {
        title: 'Nenhum registro encontrado',
        text: isTerminal
          ? 'Altere os filtros. Vendas de outro caixa aparecem nele e no computador Host.'
          : 'Altere os filtros. Novos pedidos online aparecem automaticamente.',
      }

/** Below the title of the chart. */
export function chartPeriod(scope: SalesViewScope, page: SalesPage | undefined): string {
  if (scope !== 'history') return scopeLabel(scope, page)
  const { dateFrom, dateTo } = page?.range ?? {}
  return dateFrom ? `${formatIsoDate(dateFrom)} até ${formatIsoDate(dateTo)}` : 'Todo o histórico disponível'
}

/** One register, and whose it is since when. */
export const registerOf = (cash: CashBreakdownRow) => ({
  name: `${textOf(cash.device_name) || 'Este computador'} • Caixa ${textOf(cash.register_code) || 'Principal'}`,
  keeper:
    (textOf(cash.operator_name) || 'Operador') +
    (cash.opened_at ? ` • aberto ${formatDayAndTime(cash.opened_at)}` : ''),
})
