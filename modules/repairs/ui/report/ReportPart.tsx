import '../../../../assets/styles/report.css'
import { FileDown, Printer, Wrench } from 'lucide-react'
import { useRef, useState } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { PopupPanel } from '../../../../ui/shell/kit/choices/PopupPanel'
import { DateInput } from '../../../../ui/shell/kit/fields/DateInput'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { BarChart } from '../../../../ui/shell/kit/figures/BarChart'
import { Figure } from '../../../../ui/shell/kit/figures/Figure'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Total } from '../../../../ui/shell/kit/figures/Total'
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { formatShortDate } from '../../../../ui/shell/words/dates'
import type { RepairFigures } from '../../main/records'
import { ShopFigures } from '../list/ShopFigures'
import { statusText } from '../words'
import { ReportTable } from './ReportTable'
import type { ReportState } from './use-report'

const pageSize = 50

/** What came in on some days, what it brought and what is still to be charged. */
export function ReportPart({
  report: { period, change, report, busy, ask, print, savePdf },
  figures,
  onOrders,
}: {
  report: ReportState
  figures: RepairFigures | undefined
  onOrders(): void
}) {
  const [open, setOpen] = useState(false)
  const [asked, turn] = useState(1)
  const corner = useRef<HTMLButtonElement>(null)
  const { totals, rows, byStatus } = report ?? {}
  const pages = Math.max(1, Math.ceil((rows?.length ?? 0) / pageSize))
  const page = Math.min(asked, pages)
  useListKeys({ next: corner, turn: { page, pages, go: turn } })
  const press: Record<string, () => unknown> = { print, pdf: savePdf }
  return (
    <>
      <div className="work">
        <ShopFigures of={figures} />
        <header className="question">
          <h1>Relatório da assistência</h1>
          <PopupPanel
            label={`de ${formatShortDate(period.from)} a ${formatShortDate(period.to)}`}
            name="Período"
            className="repair-period"
            open={open}
            onOpen={setOpen}
          >
            <div className="fields">
              <Field label="De">
                <DateInput className="input" value={period.from} onDate={from => change({ from })} />
              </Field>
              <Field label="Até">
                <DateInput className="input" value={period.to} onDate={to => change({ to })} />
              </Field>
            </div>
          </PopupPanel>
          <Button icon={Wrench} onClick={onOrders}>
            Ver ordens
          </Button>
        </header>
        <div className="answer" aria-busy={busy || undefined}>
          <Total of={totals?.billed ?? 0} />
        </div>
        <div className="figures">
          <Figure name="Ordens no período">{totals?.orders ?? 0}</Figure>
          <Figure name="Em aberto">{totals?.open ?? 0}</Figure>
          <Figure name="Receita cobrada">{moneyText(totals?.billed ?? 0)}</Figure>
          <Figure name="A cobrar">{moneyText(totals?.pending ?? 0)}</Figure>
        </div>
        <ReportTable rows={rows?.slice((page - 1) * pageSize, page * pageSize)} />
        {pages > 1 && <Pagination page={page} pages={pages} total={rows!.length} pageSize={pageSize} onPage={turn} />}
      </div>
      <section className="aside" aria-label="Por status">
        <Head above="ANÁLISE DA OPERAÇÃO" title="Como estão as ordens do período" />
        <BarChart
          bars={(byStatus ?? []).map(({ status, count }) => ({
            label: statusText(status),
            figure: count,
            value: count,
          }))}
        />
        <Keys
          label="Este relatório"
          keys={[
            { id: 'print', label: 'Imprimir', icon: Printer, disabled: busy },
            { id: 'pdf', label: 'PDF', icon: FileDown, disabled: busy },
          ]}
          onPress={key => press[key]?.()}
        />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        disabled={busy}
        onClick={() => {
          setOpen(false)
          ask()
        }}
      >
        Gerar relatório
      </NextStep>
    </>
  )
}
