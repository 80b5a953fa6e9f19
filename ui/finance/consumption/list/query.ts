import type { ConsumptionFilter } from '../../../../common/finance/consumption'
import { formatIsoDate } from '../../../shell/words/dates'

/** Which records are listed. An end that is empty is open. */
export type ConsumptionQuery = Required<Omit<ConsumptionFilter, 'subjectId'>>

export const ofDays = (dateFrom: string, dateTo = dateFrom): ConsumptionQuery => ({
  dateFrom,
  dateTo,
  subjectType: '',
  status: '',
  search: '',
})

export const kindChoices: readonly [ConsumptionQuery['subjectType'], string][] = [
  ['', 'Todos'],
  ['employee', 'Funcionários'],
  ['customer', 'Clientes'],
  ['other', 'Avulsos'],
]

export const statusChoices: readonly [ConsumptionQuery['status'], string][] = [
  ['', 'Todos'],
  ['active', 'Ativos'],
  ['cancelled', 'Cancelados'],
]

function periodText({ dateFrom, dateTo }: ConsumptionQuery): string {
  if (!dateFrom) return dateTo && `até ${formatIsoDate(dateTo)}`
  if (dateFrom === dateTo) return formatIsoDate(dateFrom)
  return dateTo ? `${formatIsoDate(dateFrom)} a ${formatIsoDate(dateTo)}` : `desde ${formatIsoDate(dateFrom)}`
}

/** Each filter that is set, in words, with what takes it away. */
export function activeFilters(query: ConsumptionQuery): { words: string; without: Partial<ConsumptionQuery> }[] {
  const wordsOf = <Value>(choices: readonly (readonly [Value, string])[], value: Value) =>
    (value && choices.find(([known]) => known === value)?.[1]) || ''
  return [
    { words: periodText(query), without: { dateFrom: '', dateTo: '' } },
    { words: wordsOf(kindChoices, query.subjectType), without: { subjectType: '' } as const },
    { words: wordsOf(statusChoices, query.status), without: { status: '' } as const },
  ].filter(({ words }) => words)
}
