import type { CreditSummaryQuery } from '../../../main/credit/summary/types'

export type StatusFilter = NonNullable<CreditSummaryQuery['status']>
type SourceFilter = NonNullable<CreditSummaryQuery['source']>

/** Which installments are listed. Of whom the address says. */
export type ListQuery = { search: string; status: StatusFilter; source: SourceFilter }

export const allInstallments: ListQuery = { search: '', status: 'all', source: 'all' }

export const statusChoices: readonly [StatusFilter, string][] = [
  ['all', 'Todas as parcelas'],
  ['cancelled', 'Canceladas'],
  ['overdue', 'Vencidas'],
  ['due_soon', 'Vence em breve'],
  ['open', 'Em aberto'],
  ['paid', 'Pagas'],
]

export const sourceChoices: readonly [SourceFilter, string][] = [
  ['all', 'Todas as origens'],
  ['imported', 'Somente importadas'],
  ['manual_debt', 'Lançadas manualmente'],
  ['sale', 'Somente vendas fiadas'],
]

/** What a link to the screen asks for; a word that nobody knows asks for everything. */
export const statusOfLink = (text: string | null): StatusFilter =>
  statusChoices.find(([status]) => status === text)?.[0] ?? 'all'

/** Each filter that is set, in words, with what takes it away. */
export function activeFilters({ status, source }: ListQuery): { words: string; without: Partial<ListQuery> }[] {
  const set = <Value>(choices: readonly (readonly [Value, string])[], value: Value, without: Partial<ListQuery>) =>
    choices.slice(1).flatMap(([known, words]) => (known === value ? [{ words, without }] : []))
  return [...set(statusChoices, status, { status: 'all' }), ...set(sourceChoices, source, { source: 'all' })]
}
