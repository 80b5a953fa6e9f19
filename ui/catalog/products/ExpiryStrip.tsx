/*
 * Turns the expiry summary into a short menu of warnings above which the alert period is named, 30
 * days if the summary gives none. It shows at most the first eight rows in the order in which they
 * come, so the pressing ones have to be in front.
 */
import type { ExpiryRow, ExpirySummary } from '../../../main/stock/lots/expiry'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Head } from '../../shell/kit/figures/Head'
import { formatDate } from '../../shell/words/dates'

/**
 * A missing count is taken as 0, so such a row is not marked as a loss.
 */
const daysOf = ({ days_remaining }: ExpiryRow) => days_remaining ?? 0

const line = (row: ExpiryRow) => {
  const { lot_code, expiration_date } = row
  // Below zero the sign is turned: -3 reads as 3 days past, while 0 still reads as due in 0 days.
  const days = daysOf(row)
  return `${lot_code ? `Lote ${lot_code}` : 'Sem lote'} • ${expiration_date ? formatDate(expiration_date) : 'sem data'} • ${
    days < 0 ? `${-days} dia(s) vencido` : `vence em ${days} dia(s)`
  }`
}

/** What is past its date or soon will be: a press puts it right. */
export function ExpiryStrip({ expiry, onOpen }: { expiry: ExpirySummary; onOpen(row: ExpiryRow): void }) {
  if (!expiry.rows.length) return null
  return (
    <section>
      <Head
        above="CONTROLE POR LOTE"
        title="Produtos vencidos ou próximos da validade"
        below={`${expiry.alertDays ?? 30} dias de antecedência`}
      />
      <div className="menu">
        {expiry.rows.slice(0, 8).map(row => (
          <MenuEntry
            key={`${row.source} ${row.id}`}
            title={
              row.source === 'legacy' ? 'Abrir produto e corrigir a validade' : 'Abrir e editar o lote deste aviso'
            }
            small={<span className={daysOf(row) < 0 ? 'loss' : undefined}>{line(row)}</span>}
            onClick={() => onOpen(row)}
          >
            {row.product_name}
          </MenuEntry>
        ))}
      </div>
    </section>
  )
}
