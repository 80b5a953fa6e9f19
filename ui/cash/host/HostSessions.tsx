/*
 * Draws the Host's table with one row for each session it is given, and keeps no state of its own.
 * The parent owns the selection and hears of each tick and button press through the callbacks. The
 * predicates from `./sessions` steer a row: an open session can only be closed, a pending one can
 * be ticked and reviewed, and a reviewed one can be opened again for a look or an adjustment. Two
 * helpers fill the denser cells, one with the sales figures and one with how far a decision has
 * travelled to the register.
 */
import { currency } from '../../../common/money'
import type { HostCashSession } from '../../../common/selling/cash-host'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Tag } from '../../shell/kit/figures/Tag'
import { formatDateTimeShort } from '../../shell/words/dates'
import { cashReviewStatusLabel, isReviewed, reviewTone } from '../review/state'
import { roleName } from '../session/CashSessionCard'
import { isOpen, isPending, isShort, keyOf, registerName } from './sessions'

/** The sessions of all registers, with what the Host can do about each. */
export function HostSessions({
  sessions,
  selected,
  onSelect,
  onClose,
  onReview,
}: {
  sessions: readonly HostCashSession[]
  /**
   * Holds the strings that `keyOf` builds, not bare session ids, because rows are looked up here
   * by that key.
   */
  selected: ReadonlySet<string>
  onSelect(session: HostCashSession, on: boolean): void
  /**
   * Called from the row button for open sessions only.
   */
  onClose(session: HostCashSession): void
  /**
   * Called for every session that is not open, so the receiver must also cope with one that is
   * already reviewed.
   */
  onReview(session: HostCashSession): void
}) {
  return (
    <table className="table cash-table">
      <thead>
        <tr>
          <td />
          <th scope="col">Caixa / operador</th>
          <th scope="col">Turno e horários</th>
          <th scope="col" className="n">
            Vendas
          </th>
          <th scope="col">Conferência</th>
          <th scope="col">Ações do Host</th>
        </tr>
      </thead>
      <tbody>
        {sessions.map(session => {
          // Device and local session id together, so session 7 of two registers gives two
          // different keys. React's row identity and the selection both rest on it.
          const key = keyOf(session)
          // The review status wins over the cash status. An open session without a review status
          // is therefore tagged by `open`, and one with neither counts as `pending_review`. An
          // empty text falls through like a missing one.
          const state = session.review_status || session.cash_status || 'pending_review'
          return (
            <tr key={key} aria-selected={selected.has(key) || undefined} data-short={isShort(session) || undefined}>
              <td>
                {isPending(session) && (
                  <label className="check">
                    <input
                      type="checkbox"
                      aria-label={`Selecionar ${registerName(session)} ${session.operator_name ?? ''}`.trim()}
                      checked={selected.has(key)}
                      onChange={({ target }) => onSelect(session, target.checked)}
                    />
                  </label>
                )}
              </td>
              <td>
                <span className="two">
                  <b>{registerName(session)}</b>
                  <small className="quiet">
                    {session.register_code ? `Caixa ${session.register_code}` : 'Caixa local'} •{' '}
                    {session.operator_name || 'Operador'}
                  </small>
                  <small className="quiet">
                    {roleName(session.operator_role)} • {session.online ? 'online' : 'offline'}
                  </small>
                </span>
              </td>
              <td>
                <span className="two">
                  {session.shift_label || 'Turno não informado'}
                  <small className="quiet">Abriu {formatDateTimeShort(session.opened_at)}</small>
                  <small className="quiet">
                    {session.closed_at ? `Fechou ${formatDateTimeShort(session.closed_at)}` : 'Ainda em operação'}
                  </small>
                </span>
              </td>
              <Sales of={session} />
              <td>
                <span className="two">
                  <span>
                    <Tag type={reviewTone(state)}>{cashReviewStatusLabel(state)}</Tag>
                  </span>
                  {session.reviewed_by && <small className="quiet">por {session.reviewed_by}</small>}
                  <Delivery of={session} />
                </span>
              </td>
              <td>
                {isOpen(session) ? (
                  <Button onClick={() => onClose(session)}>Fechar</Button>
                ) : (
                  <Button onClick={() => onReview(session)}>{isPending(session) ? 'Conferir' : 'Ver / ajustar'}</Button>
                )}
              </td>
            </tr>
          )
        })}
      </tbody>
    </table>
  )
}

/**
 * The sales cell mixes two units: the fields ending in `_cents` are divided by 100, while the
 * gross amounts of the payment breakdown are used as reais just as they come. Below the figures
 * stands exactly one line: the partial note while the session is open, the missing amount when it
 * is short, or else the plain difference.
 */
function Sales({ of: session }: { of: HostCashSession }) {
  const paid = session.details?.paymentBreakdown
  // Debit and credit are shown as one sum, where a missing side counts as zero: 20 debit and no
  // credit gives 20.
  const cards = (paid?.debit?.gross ?? 0) + (paid?.credit?.gross ?? 0)
  // Negative means money is missing. With -150 cents this is -1.5, and the short line flips the
  // sign to show 1.50. A difference of -1 cent is not short and appears as an ordinary difference.
  const difference = (session.difference_cents ?? 0) / 100
  return (
    <td className="n">
      <span className="two">
        {moneyText((session.total_sales_cents ?? 0) / 100)}
        <small className="quiet">
          {session.sale_count ?? 0} venda(s) • Dinheiro {currency(paid?.cash?.gross)} • PIX {currency(paid?.pix?.gross)}{' '}
          • Cartões {currency(cards)}
        </small>
        {isOpen(session) ? (
          <small className="quiet">Parcial em tempo real</small>
        ) : isShort(session) ? (
          <small className="short">DINHEIRO FALTANDO {currency(-difference)}</small>
        ) : (
          <small className="quiet">Diferença {currency(difference)}</small>
        )}
      </span>
    </td>
  )
}

/**
 * Looked up by the register's answer to a close, and only once that answer is no longer pending. A
 * status without an entry here falls back to the text that the cloud has confirmed the closing.
 */
const closeDeliveries: Record<string, string> = {
  applied: 'Fechamento confirmado no computador',
  failed: 'Fechado no Cloud • computador tentará novamente',
}
/**
 * The same for a review. The `waiting` that `applyHostReviews` sets needs no entry, since it comes
 * together with the pending flag, which is tested first.
 */
const reviewDeliveries: Record<string, string> = {
  applied: 'Confirmado também no caixa',
  failed: 'Conferência salva • terminal não confirmou. Verifique a conexão.',
}

/** Whether the register itself knows what was decided here. */
function Delivery({ of: session }: { of: HostCashSession }) {
  // Without a cloud confirmation or a device status there is no sign of a remote close, so a
  // session closed at the register itself gets no line about it. The review line below is decided
  // separately, so both can appear.
  const closedFromHere = !isOpen(session) && (session.close_cloud_confirmed_at || session.close_device_ack_status)
  return (
    <>
      {closedFromHere && (
        <small className="quiet">
          {session.close_pending_device_ack
            ? 'Fechado no Cloud • aguardando o computador'
            : (closeDeliveries[session.close_device_ack_status ?? ''] ?? 'Fechamento confirmado no Cloud')}
        </small>
      )}
      {!isOpen(session) && isReviewed(session) && (
        <small className="quiet">
          {session.review_pending_device_ack
            ? 'Conferência salva • aguardando sincronização do terminal'
            : (reviewDeliveries[session.review_device_ack_status ?? ''] ?? 'Confirmado no Cloud')}
        </small>
      )}
    </>
  )
}
