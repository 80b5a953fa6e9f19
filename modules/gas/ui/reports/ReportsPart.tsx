/*
 * Holds one query of a start day, an end day and a driver, which Question edits and useReport
 * turns into a report. A changed query is asked by itself after a short rest and then repeated on
 * a timer, so the Consultar button merely asks the same question again at once. Until a report
 * arrives, placeholders fill the figures. An error with no report hides them, while an error after
 * a report leaves the last figures standing below the notice. The export sends the same query, not
 * the figures on the screen.
 */
import '../../../../assets/styles/report.css'
import { FileSpreadsheet } from 'lucide-react'
import { useRef, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { BarChart } from '../../../../ui/shell/kit/figures/BarChart'
import { Figure } from '../../../../ui/shell/kit/figures/Figure'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Total } from '../../../../ui/shell/kit/figures/Total'
import { Skeleton } from '../../../../ui/shell/kit/lists/Skeleton'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { DeliveryReport } from '../../main/records'
import { usePartKeys } from '../frame/keys'
import type { Deliveries } from '../frame/use-deliveries'
import { reaisOf } from '../orders/order'
import { Question } from './Question'
import { useReport } from './use-report'

/**
 * Taken from the report's own rows, so a renamed field there breaks the columns below at compile
 * time.
 */
type Driver = DeliveryReport['byDriver'][number]

/**
 * Amounts arrive as whole cents and become text here, in the cell. The order of this array is the
 * order on the screen.
 */
const columns: Column<Driver>[] = [
  { key: 'name', label: 'Entregador', cell: ({ name }) => name },
  { key: 'orders', label: 'Pedidos', number: true, cell: ({ orders }) => orders },
  { key: 'inTransit', label: 'Em entrega', number: true, cell: ({ inTransit }) => inTransit },
  { key: 'delivered', label: 'Entregues', number: true, cell: ({ delivered }) => delivered },
  { key: 'paid', label: 'Recebido', number: true, cell: ({ paidCents }) => <b>{reaisOf(paidCents)}</b> },
  { key: 'pending', label: 'A receber', number: true, cell: ({ pendingCents }) => reaisOf(pendingCents) },
]

/** What the deliveries of some days brought in, by driver and by way of paying. */
export function ReportsPart({ screen }: { screen: Deliveries }) {
  const { found, busy, run } = screen
  const today = found?.today ?? ''
  // The initial value counts on the first render alone: when found brings another today later, the
  // chosen days stay as they are.
  const [query, setQuery] = useState({ start: today, end: today, driverId: 0 })
  // Both report and error are undefined right after the query changes, because an answer to the
  // former question is held back. That is what brings the placeholders back between two questions.
  const { report, error, reload } = useReport(query)
  const corner = useRef<HTMLButtonElement>(null)
  usePartKeys(screen, { next: corner })

  // The query is the one of the latest render, so days changed a moment ago are exported even if
  // their report has not arrived yet.
  const exportSheet = () =>
    run('export', async () => {
      const answer = await rendererApi.invoke('gas:export', query)
      // An answer without an ok key gives no message here, so the success notice depends on that
      // key being present.
      if ('ok' in answer) notify('Relatório exportado.')
    })

  // The empty object lets the destructuring work before there is a report; summary is then
  // undefined, and so is each figure built from it.
  const { summary } = report ?? {}
  // The test is for a missing value, not a falsy one: 0 cancelled orders shows 0, and undefined
  // shows the placeholder.
  const figure = (name: string, value: string | number | undefined) => (
    <Figure name={name}>{value ?? <Skeleton>000</Skeleton>}</Figure>
  )
  return (
    <>
      <div className="work">
        <Question screen={screen} query={query} error={error} onChange={change => setQuery({ ...query, ...change })} />
        <Notice type="error">{error}</Notice>
        {(report || !error) && (
          <>
            <div className="answer" aria-busy={!report || undefined}>
              {summary ? (
                <Total of={summary.paidCents / 100} />
              ) : (
                <b className="total">
                  <Skeleton>0.000,00</Skeleton>
                </b>
              )}
              <small className="quiet">{report?.note}</small>
            </div>
            <div className="figures">
              {figure('Pedidos', summary?.orders)}
              {figure('Recebidos', summary && reaisOf(summary.paidCents))}
              {figure('A receber', summary && reaisOf(summary.pendingCents))}
              {figure('Cancelados', summary?.cancelled)}
            </div>
            <section>
              <Head title="Por entregador" />
              <Table
                columns={columns}
                rows={report?.byDriver}
                rowKey={({ id }) => id}
                empty="Nenhum pedido no período."
              />
            </section>
          </>
        )}
      </div>
      <section className="aside" aria-label="Por forma de pagamento">
        <Head title="Por forma de pagamento" />
        <BarChart
          bars={(report?.byPayment ?? []).map(({ name, paidCents, pendingCents }) => ({
            label: name,
            detail: pendingCents > 0 && `A receber: ${reaisOf(pendingCents)}`,
            figure: reaisOf(paidCents),
            value: paidCents,
          }))}
        />
        <p className="quiet">As vendas recebidas também aparecem em Vendas, Caixa e nos relatórios gerais do PDV.</p>
        <Keys
          label="Este relatório"
          keys={[{ id: 'export', label: 'Exportar CSV', icon: FileSpreadsheet, disabled: busy !== '' }]}
          onPress={exportSheet}
        />
      </section>
      <NextStep ref={corner} shortcut="Ctrl+Enter" disabled={busy !== ''} onClick={reload}>
        Consultar
      </NextStep>
    </>
  )
}
