import { generalReport } from '../../../common/reports/catalogue'
import { isProductReport, isSmartReport } from '../../../common/reports/types'
import { errorMessage } from '../../shell/error-message'
import { openCatalogEntry, requestCatalog } from '../frame/open-report'
import { readBusinessDay } from '../frame/overview'
import { applyReportRequest } from '../run/apply-request'
import { type ReportsState, reports, setReports, setSelection } from '../store'
import { longestSentence, parseReportRequest } from './parse'
import { emptyPlan, type ReportRequestPlan } from './plan'
import { needsRecord, takesHours, validateReportRequest } from './validate'

/** Somebody may write, or choose, faster than the program starts. Without the shop's day they choose the period themselves. */
async function untilDayIsKnown(): Promise<void> {
  if (!reports().today) await readBusinessDay().catch(() => {})
}

/** Reads a sentence. What it doesn't name holds for everybody, so that nothing is left out unseen. */
export async function prepareRequest(sentence: string): Promise<void> {
  const text = String(sentence ?? '').slice(0, longestSentence)
  setReports({ sentence: text, tab: 'library' })
  try {
    await untilDayIsKnown()
    if (reports().sentence !== text) return
    const plan = parseReportRequest(text, { today: reports().today, catalog: requestCatalog() })
    const { preset, dateFrom, dateTo } = plan
    setReports({
      plan,
      planError: '',
      preset,
      dateFrom,
      dateTo,
      operatorNames: [],
      workShifts: [],
      cashDevices: [],
    })
  } catch (failure) {
    setReports({ planError: errorMessage(failure) })
  }
}

type Asked = Pick<ReportsState, 'plan' | 'today' | 'preset' | 'dateFrom' | 'dateTo'>

/** What would be opened now: what was understood and changed since, with the screen's period, and what speaks against it. */
export function planOf({ plan, today, preset, dateFrom, dateTo }: Asked): ReportRequestPlan {
  const asked = plan ?? emptyPlan(today)
  // The stock is that of today. Only who wrote another day has to be told.
  const days =
    asked.type === 'inventory_balance' && !asked.text
      ? { dateFrom: today, dateTo: today }
      : { preset, dateFrom, dateTo }
  return validateReportRequest({ ...asked, today, errors: [], ...days }, requestCatalog())
}

/** One field of it; what was said of it before may hold no longer. */
export function changePlan(change: Partial<ReportRequestPlan>): void {
  setReports(({ plan, today }) => ({ plan: { ...(plan ?? emptyPlan(today)), ...change, warnings: [] } }))
}

const nothingFound = { entityId: 0, entitySearch: '' }

export function changeType(type: string): void {
  changePlan({ type, ...nothingFound, ...(!takesHours(type) && { hourFrom: '', hourTo: '' }) })
}

/** Why it cannot be opened yet; empty when it can. */
export function whatIsMissing(plan: ReportRequestPlan): string {
  if (!plan.type) return 'Escreva o que quer saber ou escolha na lista'
  if (plan.errors[0]) return 'Confira o que está marcado acima'
  if (needsRecord(plan.type) && !plan.entityId)
    return plan.type === 'smart_product' ? 'Escolha o produto' : 'Escolha o fornecedor'
  return ''
}

export function openPlan(): void {
  const plan = planOf(reports())
  if (whatIsMissing(plan)) return
  const { preset, dateFrom, dateTo, operatorNames, workShifts, cashDevices } = reports()
  const { text, today, errors, warnings, entitySearch, ...question } = plan
  const asked = { preset, dateFrom, dateTo, operatorNames, workShifts, cashDevices }
  applyReportRequest({ ...question, ...asked, search: entitySearch })
  // It was about this question alone: the stock's balance is that of all goods again.
  if (!isProductReport(plan.type)) setSelection({ search: '', hourFrom: '', hourTo: '' })
}

/**
 * A press on a report in the list: it opens for the period, the hours and the filters that stand beside it. What the
 * consolidated report holds is chosen there first.
 */
export async function chooseReport(type: string): Promise<void> {
  changeType(type)
  changePlan({ text: '' })
  await untilDayIsKnown()
  // Another one was chosen meanwhile, or the screen left.
  if (reports().plan?.type !== type) return
  const { hourFrom = '', hourTo = '' } = reports().plan ?? {}
  if (isProductReport(type)) setSelection({ hourFrom, hourTo })
  if (isSmartReport(type)) openPlan()
  else if (type !== generalReport.type) openCatalogEntry(type)
}
