/*
 * Shows each open cash register as a card and lets the `remote` flag of its row decide what can be
 * done with it. A remote row puts itself into `closing`, which mounts the dialog that closes it
 * from here; a local row links to the cash page instead. Once the dialog reports success, the
 * choice is dropped and `onChanged` tells the parent that its data is out of date. The figures on
 * a card come from `figuresOf`, which gives a local register more lines than a remote one.
 */
import { useState } from 'react'
import { numberOf } from '../../../common/fields'
import type { DashboardManagement, OpenCashRow } from '../../../common/reports/dashboard'
import { paidAsMade, paidSales } from '../../../common/reports/holds'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { useNow } from '../../shell/use-now'
import { Way } from '../Way'
import { openDurationText, openedAtText } from '../words'
import { RemoteCashCloseDialog } from './RemoteCashCloseDialog'

/** Who has a register open, here and elsewhere, since when, and what lies in it. */
export function OpenRegisters({
  of: { openCashRows, openCashCount },
  onChanged,
}: {
  of: DashboardManagement
  onChanged(): void
}) {
  // One moment serves for all rows, so their durations are measured against the same clock.
  const now = useNow(60_000)
  // Holds the row itself and not its id, so an open dialog keeps its register even when a
  // refreshed list no longer contains it.
  const [closing, setClosing] = useState<OpenCashRow>()
  return (
    <section>
      <Head title="CAIXAS EM ANDAMENTO" below={`${openCashCount} aberto(s)`} />
      {openCashRows.length === 0 && (
        <p className="quiet">
          <b>Nenhum caixa aberto</b>
          <br />A próxima abertura aparecerá aqui.
        </p>
      )}
      <ul className="registers">
        {openCashRows.map(row => (
          <li key={row.id}>
            <p className="two">
              <b>{row.operator_name || 'Operador'}</b>
              <small className="quiet">
                {row.device_name || row.work_shift_label || 'Caixa principal'}
                {row.register_code && ` • Caixa ${row.register_code}`}
              </small>
              <small className="quiet">
                ABERTO EM {openedAtText(row.opened_at)} • {openDurationText(row.opened_at, now)}
              </small>
            </p>
            <p className="two">
              <span>
                <Tag type={row.online ? 'success' : 'warning'}>
                  {row.online ? 'CAIXA ABERTO' : 'AGUARDANDO CONEXÃO'}
                </Tag>
              </span>
              <small className="quiet">{row.remote ? 'SINCRONIZADO PELO HOST' : 'NESTE COMPUTADOR'}</small>
            </p>
            {row.remote ? (
              <Button onClick={() => setClosing(row)}>Fechar este caixa</Button>
            ) : (
              <Way to="/caixa" className="btn">
                Abrir detalhes do caixa
              </Way>
            )}
            <dl>
              {figuresOf(row).map(([name, figure]) => (
                <div key={name}>
                  <dt>{name}</dt>
                  <dd>{figure}</dd>
                </div>
              ))}
            </dl>
          </li>
        ))}
      </ul>
      {closing && (
        <RemoteCashCloseDialog
          row={closing}
          onClose={() => setClosing(undefined)}
          onDone={() => {
            setClosing(undefined)
            onChanged()
          }}
        />
      )}
    </section>
  )
}

/** What was put in and taken out is known of a register of this computer alone. */
function figuresOf(row: OpenCashRow): [name: string, figure: string | number][] {
  // The names double as React keys, so no two may be alike within a card. An expected amount of 0
  // is shown as 0; only null or undefined falls back to the opening amount.
  const all: [string, string | number][] = [
    ['VENDAS', numberOf(row.sale_count)],
    // Of another register the cloud tells the day.
    [`VENDIDO • ${row.remote ? paidSales : paidAsMade}`, moneyText(row.sales_total)],
    ['GAVETA ESPERADA', moneyText(row.expected_amount ?? row.opening_amount)],
  ]
  // A remote card ends after three figures, a local one has six.
  if (!row.remote)
    all.push(
      ['FUNDO INICIAL', moneyText(row.opening_amount)],
      ['SUPRIMENTOS', moneyText(row.supplies)],
      ['SANGRIAS', moneyText(row.withdrawals)],
    )
  return all
}
