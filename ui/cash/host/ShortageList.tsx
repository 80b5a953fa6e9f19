/*
 * Loads the unreviewed closings with missing money when the dialog opens and lists them as buttons
 * that hand the chosen session to the parent. `loadShortages` walks the pages, and the effect
 * gives it the request function and a way to learn that nobody waits any more. Until the list is
 * there, the headline uses the count and sum the parent already knows. A retry only raises a
 * counter, which runs the effect again.
 */
import { useEffect, useState } from 'react'
import { currency } from '../../../common/money'
import type { HostCashSession } from '../../../common/selling/cash-host'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { Head } from '../../shell/kit/figures/Head'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Loading } from '../../shell/kit/lists/Loading'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { formatDateTimeShort } from '../../shell/words/dates'
import { keyOf, loadShortages } from './sessions'

/** Every closing with missing money that nobody has checked yet, whatever period the centre shows. */
export function ShortageList({
  known,
  onPick,
  onClose,
}: {
  /** What the centre counts, until the list is there. */
  known: { count: number; cents: number }
  /**
   * The session comes from this list's own loading, so it need not be among the rows the centre
   * currently shows.
   */
  onPick(session: HostCashSession): void
  onClose(): void
}) {
  // Undefined means still loading, while an empty array means the search finished and found
  // nothing. The two lead to different screens.
  const [rows, setRows] = useState<HostCashSession[]>()
  const [error, setError] = useState('')
  const [attempt, setAttempt] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt loads it again.
  useEffect(() => {
    // Belongs to this run of the effect alone, so a retry gets a fresh flag and cannot revive the
    // run before it.
    let cancelled = false
    setRows(undefined)
    setError('')
    loadShortages(
      request => rendererApi.invoke('host:operations', request),
      () => cancelled,
    ).then(
      found => found && setRows(found),
      failure => cancelled || setError(errorMessage(failure, 'Não foi possível carregar os fechamentos.')),
    )
    // Runs on closing and before another attempt. It stops the paging after the request under way,
    // and keeps a late failure from replacing the state of a newer run.
    return () => {
      cancelled = true
    }
  }, [attempt])

  // Shortages are stored as negative cents; flipped here, -250 becomes 250.
  const missing = (session: HostCashSession) => -(session.difference_cents ?? 0)
  // Differences of -250 and -1000 add up to 1250 cents, shown as 12.50. The known sum is used with
  // the same positive sign.
  const cents = rows ? rows.reduce((sum, session) => sum + missing(session), 0) : known.cents

  // The error is tested before the missing rows, because a failed load leaves `rows` undefined and
  // would otherwise look like endless loading.
  return (
    <Dialog
      title="Caixas com dinheiro faltando"
      wide
      onClose={onClose}
      actions={<Button onClick={onClose}>Fechar lista</Button>}
    >
      <Head
        above="CONFERÊNCIA DO HOST"
        title={`${rows?.length ?? known.count} fechamento(s) para conferir`}
        below="Selecione um caixa para ver o operador, o turno, o dinheiro esperado e o valor informado."
      >
        <b>− {currency(cents / 100)}</b>
      </Head>
      {error ? (
        <RequestFailed error={error} onRetry={() => setAttempt(attempt + 1)} />
      ) : !rows ? (
        <Loading title="Carregando fechamentos de todo o histórico…" />
      ) : rows.length ? (
        <div className="menu">
          {rows.map(session => (
            <button key={keyOf(session)} type="button" onClick={() => onPick(session)}>
              <span className="two">
                <b>
                  {session.register_code ? `Caixa ${session.register_code}` : session.device_name || 'Caixa'} •{' '}
                  {session.operator_name || 'Operador'} • {session.shift_label || 'Turno não informado'}
                </b>
                <small className="quiet">
                  {session.closed_at ? formatDateTimeShort(session.closed_at) : 'Fechamento pendente'} •{' '}
                  {session.sale_count ?? 0} venda(s) • esperado {currency((session.expected_cents ?? 0) / 100)}
                </small>
              </span>
              <b className="cash-end">Falta {currency(missing(session) / 100)}</b>
            </button>
          ))}
        </div>
      ) : (
        <EmptyState
          title="Nenhum fechamento com dinheiro faltando"
          text="Todos os fechamentos disponíveis foram consultados, independentemente do período da central."
        />
      )}
    </Dialog>
  )
}
