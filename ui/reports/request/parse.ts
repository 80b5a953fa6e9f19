import { shiftDate } from '../../../common/dates'
import type { ReportChoice } from '../../../common/reports/catalogue'
import { isCalendarDate } from '../../shell/words/dates'
import { foldWords } from '../../shell/words/formats'
import { periodChoices } from '../frame/period'
import { datesInFigures } from './dates-in-figures'
import { emptyPlan, type ReportRequestPlan } from './plan'
import { takesHours, validateReportRequest } from './validate'
import { periodWords, type ReadPeriod, reportKeywords } from './words'

/** As long as the field where it is written. */
export const longestSentence = 500

const clock = String.raw`(\d{1,2})(?::(\d{2})|h(\d{2})?)?`
/** "das 14h às 18h". What goes on as a date is none. */
const hourRange = new RegExp(String.raw`\b(?:das?|entre|de)\s+${clock}\s*(?:ate|as|e|-)\s*${clock}(?![\d/-])`)
const oneHour = /\d\s*h(?:\d{2})?\b|\b\d{1,2}:\d{2}\b/
const namesHour = /horario|\bdas? \d{1,2} (?:ate|as)\b/
const dates = /(?<![\w/])(?:(\d{4})-(\d{2})-(\d{2})|(\d{1,2})\/(\d{1,2})(?:\/(\d{2,4}))?)(?![\w/])/g
const dayCount = /(?:ultim[oa]s|ha|a)(?: mais de)? (\d+) (dia|semana|mes)/
/** Who has owed for a month is none of those whose debts fell due in the last one. */
const owedFor = /\bha (?:mais de )?\d/
const daysIn: Record<string, number> = { dia: 1, semana: 7, mes: 30 }
/** Where the name of a product or supplier ends and the rest of the sentence goes on. "Água de 500ml" is still a name. */
const afterName =
  /(?:^|,? )(?:(?:nos|a partir|ate) )?(?:complet[oa]|d(?:e|as?) (?:\d|\d+(?:[/:h-]| (?:as?|ate|e) )\S*)|\d+\/\d+\/\d+|do dia|entre|desde|[nd]es[st][ea]|es[st][ea] (?:semana|mes|ano)|[dn]a semana|semana passada|[dn]o (?:mes|ano)|(?:mes|ano) passado|hoje|ontem|anteontem|ultimos)\b.*/

/** Reads what somebody wants to know, in everyday words: which report, which days, which hours. */
export function parseReportRequest(
  sentence: string,
  { today, catalog }: { today: string; catalog: readonly ReportChoice[] },
): ReportRequestPlan {
  if (!isCalendarDate(today)) throw new Error('Aguarde a data da empresa carregar.')
  const text = sentence.slice(0, longestSentence).trim()
  const words = foldWords(text)
  const times = datesInFigures(words, today)
  const range = hourRange.exec(times)
  const type = typeOf(words, catalog, !!range)
  const count = dayCount.exec(words)
  const days = count ? Math.min(3650, Math.max(1, Number(count[1]) * daysIn[count[2]!]!)) : 30
  const plan: ReportRequestPlan = {
    ...emptyPlan(today),
    text,
    type,
    days,
    ...(!(type === 'credit' && owedFor.test(words)) && periodOf(times, today, count ? days : 0)),
    warnings: type ? [] : ['Escolha abaixo qual relatório você quer consultar.'],
  }
  if (!range && takesHours(type) && oneHour.test(words)) plan.warnings.push('Informe abaixo a hora inicial e a final.')
  if (range) {
    const [, hour, minutes, after, hourTo, minutesTo, afterTo] = range
    plan.hourFrom = timeOf(hour!, minutes ?? after)
    plan.hourTo = timeOf(hourTo!, minutesTo ?? afterTo)
  }
  if (type === 'smart_employees') plan.active = activeOf(words)
  if (type === 'smart_product') plan.entitySearch = nameAfter('produto ', times)
  if (type === 'smart_supplier') plan.entitySearch = nameAfter('fornecedor ', times)
  return validateReportRequest(plan, catalog)
}

function typeOf(words: string, catalog: readonly ReportChoice[], hours: boolean): string {
  const offered = (type: string) => catalog.some(entry => entry.type === type)
  const named = catalog
    .filter(({ title }) => words.includes(foldWords(title)))
    .reduce((longest, entry) => (entry.title.length > longest.title.length ? entry : longest), { type: '', title: '' })
  const type =
    named.type ||
    reportKeywords.find(
      ([type, ...starts]) => offered(type) && starts.some(start => new RegExp(`\\b${start}`).test(words)),
    )?.[0] ||
    ''
  // Their brothers that know the hours.
  if (type === 'sales' && offered('smart_sales') && (hours || oneHour.test(words) || namesHour.test(words)))
    return 'smart_sales'
  if (type === 'best_sellers' && offered('smart_best') && hours) return 'smart_best'
  return type
}

function periodOf(words: string, today: string, lastDays: number): ReadPeriod {
  const [first, last = first] = [...words.matchAll(dates)].map(found => dateOf(found, today))
  if (first && last) {
    // From a day on, without a word about the end.
    const open = first === last && /\b(?:desde|a partir de)\b/.test(words) && first <= today
    return { preset: 'custom', dateFrom: first, dateTo: open ? today : last }
  }
  const named = periodWords.find(([pattern]) => pattern.test(words))?.[1](today)
  const period = named ?? { preset: 'all' as const, dateFrom: today, dateTo: today }
  if (!lastDays) return period
  const preset = periodChoices.find(({ value }) => value === `last${lastDays}`)?.value
  return {
    preset: (period.dateTo === today && preset) || 'custom',
    dateFrom: shiftDate(today, 1 - lastDays),
    dateTo: period.dateTo,
  }
}

/** Whether the calendar has it is checked later, and said. */
function dateOf([whole, isoYear, , , day = '', month = '', year]: RegExpExecArray, today: string): string {
  if (isoYear) return whole
  const inFull = year?.length === 2 ? `20${year}` : (year ?? today.slice(0, 4))
  return [inFull, month.padStart(2, '0'), day.padStart(2, '0')].join('-')
}

const timeOf = (hour: string, minutes = '00') => `${hour.padStart(2, '0')}:${minutes}`

function activeOf(words: string): ReportRequestPlan['active'] {
  if (words.includes('ativos e inativos')) return 'all'
  if (words.includes('inativ')) return 'inactive'
  return words.includes('ativ') ? 'active' : 'all'
}

function nameAfter(word: string, words: string): string {
  const at = words.indexOf(word)
  if (at < 0) return ''
  return words
    .slice(at + word.length)
    .replace(afterName, '')
    .replace(/^["']|["']$/g, '')
    .trim()
}
