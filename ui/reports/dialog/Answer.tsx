/*
 * Draws the upper part of an open report: the question, the figure that answers it, a second
 * figure beside it, and a chart. Everything is read from the reports store, where running a report
 * leaves its result, error and time. A result that is already there stays visible during a refresh
 * or after a failure, and placeholders appear only where there is no figure yet.
 */
import '../run/run.css'
import { RefreshCw } from 'lucide-react'
import type { ReportResult, ReportSummaryItem } from '../../../common/reports/result'
import { withFullStop } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Total } from '../../shell/kit/figures/Total'
import { Skeleton } from '../../shell/kit/lists/Skeleton'
import { Notice } from '../../shell/kit/notices/Notice'
import { Question } from '../frame/Question'
import { refreshOpenReport, takesPeriod } from '../run/run-report'
import { onShopClock } from '../run/shop-clock'
import { formatReportValue } from '../run/values'
import { type OpenReport, useReports } from '../store'
import { ReportInsightChart } from './chart/InsightChart'
import { isOverTime } from './chart/over-time'
import { daysBefore, useChartPoints } from './chart/use-chart-points'
import { headlineOf, questionWords } from './headline'
import { useSlow } from './use-slow'

/** A mere count is named after what was counted. */
const nameOf = (answer: ReportSummaryItem | undefined, title: string) =>
  !answer || ['Registros', 'Linhas encontradas'].includes(answer.label) ? title : answer.label

/** Only what is earned or lost is good or bad. */
function toneOf({ label, value }: ReportSummaryItem): string | undefined {
  // Goes by the label, in any letter case and anywhere within it. "Lucro bruto" with -10 is a
  // loss, with 0 a gain; a label without either word gets no colour at all.
  if (!/lucro|variação/i.test(label)) return undefined
  return Number(value) < 0 ? 'loss' : 'gain'
}

/**
 * `onShopClock` is applied before formatting, so the time shown follows the shop and not simply
 * the stored moment.
 */
const timeOf = (moment: string) =>
  new Date(onShopClock(moment)).toLocaleTimeString('pt-BR', { hour: '2-digit', minute: '2-digit' })

const ofStock = 'Saldo deste computador • atualização a cada 5 s'

/**
 * A report without a period is about the stock as it stands, so it names that instead of the data
 * scope. An empty scope label is filtered out, which keeps a stray bullet from the end.
 */
const readWords = (type: string, moment: string, { dataScopeLabel }: ReportResult) =>
  [`Consultado às ${timeOf(moment)}`, takesPeriod(type) ? dataScopeLabel : ofStock].filter(Boolean).join(' • ')

/** What was asked, with the words that can be changed; one figure that answers it; and how it went day by day. */
export function Answer({ open: { type, title } }: { open: OpenReport }) {
  const result = useReports(state => state.result)
  const running = useReports(state => state.running)
  // A first run counts as busy at once, whereas a refresh passes through `useSlow` first.
  const busy = useSlow(useReports(state => state.refreshing)) || running
  const exporting = useReports(state => !!state.exporting)
  const error = useReports(state => state.error)
  const generatedAt = useReports(state => state.generatedAt)
  // Without a result both are undefined, and the parts below have to cope with that.
  const { answer, beside } = result ? headlineOf(type, result) : {}
  // The words are added only if the stored question belongs to this type; otherwise another
  // report's filters would be read into this title.
  const asked = useReports(({ question }) => (question?.type === type ? questionWords(question) : ''))
  const points = useChartPoints(type, result)
  const before = useReports(daysBefore)
  return (
    <>
      <Question
        words={busy && !answer ? <Skeleton>Total vendido</Skeleton> : nameOf(answer, title) + asked}
        type={type}
      />
      {error && (
        <div className="more">
          <Notice type="error">
            {result ? `${withFullStop(error)} Os dados anteriores não foram atualizados.` : error}
          </Notice>
          <Button onClick={refreshOpenReport}>Tentar novamente</Button>
        </div>
      )}
      <div className="answer" aria-busy={busy || undefined}>
        <Figure of={answer} coming={busy} />
        <p>
          {beside && (
            <>
              <b className={toneOf(beside)}>{formatReportValue(beside.value, beside.type)}</b>
              <span>{beside.label}</span>
            </>
          )}
          <small className="quiet" role="status">
            {busy
              ? 'Consultando dados…'
              : result && [answer?.hint, readWords(type, generatedAt, result)].filter(Boolean).join(' • ')}
          </small>
        </p>
        {(result || busy) && (
          <Button look="ghost" icon={RefreshCw} busy={busy} disabled={exporting} onClick={refreshOpenReport}>
            Atualizar agora
          </Button>
        )}
      </div>
      {isOverTime(points) ? (
        <ReportInsightChart rows={points} compact />
      ) : (
        type === 'sales' &&
        isOverTime(before) && (
          <div className="chart-coming">
            <ReportInsightChart rows={before} compact />
          </div>
        )
      )}
    </>
  )
}

/**
 * Without an item there is a placeholder while data is on its way, and nothing at all once it
 * isn't.
 */
function Figure({ of: item, coming }: { of: ReportSummaryItem | undefined; coming: boolean }) {
  if (!item)
    return coming ? (
      <b className="total">
        <Skeleton>0.000,00</Skeleton>
      </b>
    ) : null
  if (item.type === 'money') return <Total of={Number(item.value)} />
  // The item's own type wins. Failing that, a plain number is formatted as a number, and anything
  // else is left to the formatter without a type.
  const figure = formatReportValue(item.value, item.type ?? (typeof item.value === 'number' ? 'number' : undefined))
  // More than eight characters get the `long` class: "1.234.567" has nine and gets it, "123.456"
  // has seven and doesn't.
  return <b className={figure.length > 8 ? 'total long' : 'total'}>{figure}</b>
}
