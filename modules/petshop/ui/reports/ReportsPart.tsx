import '../../../../assets/styles/report.css'
import { useRef, useState } from 'react'
import { currency } from '../../../../common/money'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { PopupPanel } from '../../../../ui/shell/kit/choices/PopupPanel'
import { DateInput } from '../../../../ui/shell/kit/fields/DateInput'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { BarChart } from '../../../../ui/shell/kit/figures/BarChart'
import { Figure } from '../../../../ui/shell/kit/figures/Figure'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Total } from '../../../../ui/shell/kit/figures/Total'
import { Skeleton } from '../../../../ui/shell/kit/lists/Skeleton'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { useRequest } from '../../../../ui/shell/request'
import { useDebouncedValue } from '../../../../ui/shell/use-debounced-value'
import { formatShortDate } from '../../../../ui/shell/words/dates'
import type { PetReport } from '../../main/reports/summary'
import { type Period, type Petshop, useNews } from '../frame/use-petshop'

type Service = PetReport['byService'][number]

const columns: Column<Service>[] = [
  {
    key: 'service',
    label: 'Serviço',
    cell: ({ service_name, quantity }) => (
      <span className="two">
        <span>{service_name}</span>
        <small className="quiet">{quantity} atendimento(s)</small>
      </span>
    ),
  },
  { key: 'total', label: 'Total', number: true, cell: ({ total }) => <b>{moneyText(total)}</b> },
]

/** What was done for animals in some days, by whom, and what it brought in. */
export function ReportsPart({ screen }: { screen: Petshop }) {
  const { period, setPeriod } = screen
  const { data, error, busy, reload } = useRequest('petshop:reports:summary', useDebouncedValue(period, 180))
  useNews(screen, reload)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ next: corner })
  const { totals } = data ?? {}
  const figure = (name: string, value: number | undefined) => (
    <Figure name={name}>{value ?? <Skeleton>000</Skeleton>}</Figure>
  )
  return (
    <>
      <div className="work">
        <Question period={period} onPeriod={setPeriod} error={error} />
        <Notice type="error">{error}</Notice>
        <div className="answer" aria-busy={busy || undefined}>
          {totals ? (
            <Total of={totals.sales_revenue} />
          ) : (
            <b className="total">
              <Skeleton>0.000,00</Skeleton>
            </b>
          )}
          <p>
            <b>
              {totals ? `${totals.fiscal_pending} • ${currency(totals.fiscal_pending_total)}` : <Skeleton>00</Skeleton>}
            </b>
            <small className="quiet">NFS-e pendentes</small>
          </p>
        </div>
        <div className="figures">
          {figure('Atendimentos', totals?.appointments)}
          {figure('Pets atendidos', totals?.pets_served)}
          {figure('Concluídos', totals && (totals.completed ?? 0))}
          {figure('Cancelados / faltas', totals && (totals.cancelled ?? 0) + (totals.no_show ?? 0))}
        </div>
        <section>
          <Head title="Serviços no período" />
          <Table
            columns={columns}
            rows={data?.byService}
            rowKey={({ service_name }) => service_name}
            empty="Nenhum atendimento concluído no período."
          />
        </section>
      </div>
      <section className="aside" aria-label="Desempenho profissional">
        <Head title="Desempenho profissional" />
        <BarChart
          bars={(data?.professionals ?? []).map(({ professional, appointments, total }) => ({
            label: professional,
            detail: `${appointments} atendimento(s)`,
            figure: moneyText(total),
            value: total,
          }))}
        />
      </section>
      <NextStep ref={corner} shortcut="Ctrl+Enter" busy={busy && !!data} onClick={reload}>
        Aplicar período
      </NextStep>
    </>
  )
}

/** The days that are answered. Their words open the fields that change them. */
function Question({ period, error, onPeriod }: { period: Period; error: string; onPeriod(period: Period): void }) {
  const [open, setOpen] = useState(false)
  const { from, to } = period
  const withYear = from.slice(0, 4) !== to.slice(0, 4)
  const day = (name: keyof Period, label: string) => (
    <Field label={label}>
      <DateInput className="input" value={period[name]} onDate={date => onPeriod({ ...period, [name]: date })} />
    </Field>
  )
  return (
    <header className="question">
      <h1>Vendas vinculadas</h1>
      <PopupPanel
        label={`de ${formatShortDate(from, withYear)} a ${formatShortDate(to, withYear)}`}
        name="Período"
        className="period-panel"
        open={open}
        onOpen={setOpen}
      >
        <div className="fields">
          {day('from', 'Data inicial')}
          {day('to', 'Data final')}
        </div>
        <Notice type="error">{error}</Notice>
      </PopupPanel>
    </header>
  )
}
