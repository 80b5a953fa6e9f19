/*
 * Lists the cash sessions page by page, with filters, and lets an owner or administrator review
 * closings singly or several at once. The rows come from the parent through history; filters and
 * paging go back to it through lists, and onRefresh asks for new rows after a review. The panel
 * itself holds only the selection, the unfolded row and the open dialogs. Restricted rows get one
 * protected cell in place of their amounts. A linked closing opens the same review dialog, even
 * when it is not among the rows on screen.
 */
import { RefreshCw } from 'lucide-react'
import { Fragment, useEffect, useRef, useState } from 'react'
import { currency } from '../../../common/money'
import { paidAsMade } from '../../../common/reports/holds'
import type { CashHistoryPage, CashHistoryRow, CashSessionSummary } from '../../../common/selling/cash'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Field } from '../../shell/kit/fields/Field'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { Skeleton } from '../../shell/kit/lists/Skeleton'
import { isOwnerOrAdmin } from '../../shell/layout/access'
import { useShell } from '../../shell/layout/shell'
import { formatDateTimeShort } from '../../shell/words/dates'
import { CashFilters } from '../lists/CashFilters'
import type { CashLists } from '../lists/filters'
import { useSelection } from '../lists/use-selection'
import type { SavedReview } from '../review/SavedReviewNotice'
import { cashReviewStatusLabel, isReviewed, reviewTone } from '../review/state'
import { MovementLines } from '../session/MovementLines'
import { HistoryBulkReview } from './HistoryBulkReview'
import { ReviewDialog } from './ReviewDialog'

export type HistoryPanelProps = {
  lists: CashLists
  registers: readonly string[]
  history: CashHistoryPage | undefined
  busy: boolean
  /** The closing that a link leads to, or 0. */
  linkedSession: number
  onRefresh(): unknown
  onReviewed(review: SavedReview): void
}

/**
 * An open session is not pending: there is nothing to check until it is closed. A closing already
 * reviewed is not either, though its dialog can still be opened.
 */
const isPending = ({ session }: CashHistoryRow) => session.status === 'closed' && !isReviewed(session)

/** Every session of this computer, for good; the owner checks the closings here. */
export function HistoryPanel({
  lists,
  registers,
  history,
  busy,
  linkedSession,
  onRefresh,
  onReviewed,
}: HistoryPanelProps) {
  const { operator } = useShell('operator')
  const administrator = isOwnerOrAdmin(operator)
  // Before history arrives this is a new empty array on each render, which makes the effect of
  // useLinkedReview run again; its handled ref keeps that from asking twice.
  const rows = history?.rows ?? []
  // Only the pending closings of the page on screen. For other operators the list is empty, and
  // neither checkboxes nor bulk buttons are rendered.
  const selectable = administrator ? rows.filter(isPending).map(({ session }) => session.id) : []
  const { selected, allSelected, select, clear } = useSelection(lists.sight, selectable)
  const [unfolded, setUnfolded] = useState(0)
  // The whole closing is kept and not its id, because one that a link leads to may be missing from
  // rows.
  const [reviewing, setReviewing] = useState<CashSessionSummary | null>(null)
  const [bulk, setBulk] = useState(false)
  // The hook must run on every render, so for anybody but an owner or administrator it is given 0,
  // at which it does nothing.
  useLinkedReview(administrator ? linkedSession : 0, rows, setReviewing)

  // Counts what the filter finds and not the rows of this page, which is how an empty page is told
  // from a filter that finds nothing.
  const total = history?.total ?? 0

  return (
    <section>
      <Head
        above="HISTÓRICO PERMANENTE"
        title={administrator ? 'Fechamentos deste computador' : 'Meus últimos caixas'}
        below={`Total vendido ${paidAsMade}`}
      >
        <Button look="ghost" icon={RefreshCw} busy={busy} onClick={onRefresh}>
          Atualizar
        </Button>
      </Head>
      <CashFilters
        lists={lists}
        registers={registers}
        count={`${total} sessão(ões) encontrada(s)`}
        words={{ from: 'Data inicial', to: 'Data final', register: 'Caixa', everyRegister: 'Todos' }}
      >
        <Field label="Por página">
          <select
            className="input"
            value={lists.history.pageSize}
            onChange={({ target }) => lists.turnHistory({ page: 1, pageSize: Number(target.value) })}
          >
            {[...new Set([8, 12, 20, lists.history.pageSize])].map(size => (
              <option key={size}>{size}</option>
            ))}
          </select>
        </Field>
      </CashFilters>
      {administrator && (
        <div className="cash-actions">
          <Button disabled={!selectable.length} onClick={() => select(selectable, !allSelected)}>
            {allSelected ? 'Desmarcar página' : 'Selecionar página'}
          </Button>
          <Button disabled={!selected.size} onClick={() => setBulk(true)}>
            Conferir selecionados ({selected.size})
          </Button>
        </div>
      )}
      <table className="table cash-table" aria-busy={!history || undefined}>
        <thead>
          <tr>
            {administrator && <td />}
            <th scope="col">Operador</th>
            {[
              'Dinheiro',
              'Pix contado',
              'Débito contado',
              'Crédito contado',
              'Total vendido',
              'Sangrias e adições',
            ].map(name => (
              <th key={name} scope="col" className="n">
                {name}
              </th>
            ))}
            <th scope="col">Conferência</th>
          </tr>
        </thead>
        <tbody>
          {!history && (
            <tr>
              <td colSpan={9}>
                <Skeleton>Os fechamentos deste computador estão chegando</Skeleton>
              </td>
            </tr>
          )}
          {rows.map(row => {
            const { id } = row.session
            // Null stands for a restricted row, and whatever needs amounts hangs on it: the money
            // cells, the review button, the history button and the unfolded part. Identity, state
            // and checkbox do not.
            const summary = row.restricted ? null : row
            return (
              <Fragment key={id}>
                <tr
                  aria-selected={selected.has(id) || undefined}
                  data-short={(summary?.difference ?? 0) < -0.009 || undefined}
                >
                  {administrator && (
                    <td>
                      {isPending(row) && (
                        <label className="check">
                          <input
                            type="checkbox"
                            aria-label={`Selecionar caixa ${id}`}
                            checked={selected.has(id)}
                            onChange={({ target }) => select([id], target.checked)}
                          />
                        </label>
                      )}
                    </td>
                  )}
                  <Identity of={row} />
                  {summary ? (
                    <Amounts of={summary} />
                  ) : (
                    <td colSpan={6}>Valores protegidos • aguardando conferência do Host</td>
                  )}
                  <td>
                    <div className="cash-state">
                      <Tag type={reviewTone(row.session.review_status)}>
                        {row.session.status === 'open'
                          ? 'Em andamento'
                          : cashReviewStatusLabel(row.session.review_status)}
                      </Tag>
                      {row.session.reviewed_by && <small className="quiet">por {row.session.reviewed_by}</small>}
                      {administrator && summary && (
                        <>
                          {row.session.status !== 'open' && (
                            <Button look="ghost" onClick={() => setReviewing(summary)}>
                              {isPending(row) ? 'Conferir' : 'Ver / ajustar'}
                            </Button>
                          )}
                          <Button
                            look="ghost"
                            aria-expanded={unfolded === id}
                            onClick={() => setUnfolded(unfolded === id ? 0 : id)}
                          >
                            {unfolded === id ? 'Ocultar histórico' : 'Ver histórico completo'}
                          </Button>
                        </>
                      )}
                    </div>
                  </td>
                </tr>
                {administrator && summary && unfolded === id && (
                  <tr className="cash-unfolded">
                    <td colSpan={9}>
                      <SessionMovements of={summary} />
                    </td>
                  </tr>
                )}
              </Fragment>
            )
          })}
        </tbody>
      </table>
      {history && !rows.length && (
        <EmptyState
          title={total ? 'Nenhum fechamento nesta página' : 'Nenhum caixa neste filtro'}
          text={
            total
              ? 'Navegue para outra página ou atualize a lista.'
              : 'Escolha outro dia, caixa ou situação de conferência. Use “Todo histórico” para remover o período.'
          }
        />
      )}
      <Pagination
        page={lists.history.page}
        pages={history?.pages ?? 1}
        total={total}
        pageSize={lists.history.pageSize}
        loading={busy}
        onPage={page => lists.turnHistory({ page })}
        onSize={pageSize => lists.turnHistory({ page: 1, pageSize })}
      />

      {reviewing && (
        <ReviewDialog
          key={reviewing.session.id}
          closing={reviewing}
          onClose={() => setReviewing(null)}
          onDone={review => {
            // The dialog is closed first, then the saved review is passed up, and the reload comes
            // last so that the row can show its new state.
            setReviewing(null)
            onReviewed(review)
            onRefresh()
          }}
        />
      )}
      {bulk && (
        <HistoryBulkReview
          closings={rows.filter(({ session }) => selected.has(session.id))}
          onClose={() => setBulk(false)}
          onDone={() => {
            // The selection is emptied along with the dialog, as its closings have just been
            // reviewed and should not be sent again.
            setBulk(false)
            clear()
            onRefresh()
          }}
        />
      )}
    </section>
  )
}

/** A notice or a search result leads to one closing, which may lie on another page of the list. */
function useLinkedReview(id: number, rows: readonly CashHistoryRow[], open: (closing: CashSessionSummary) => void) {
  // Closed again, it does not open a second time while the address still names it.
  const handled = useRef(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: tried again when other rows arrive.
  useEffect(() => {
    // With a link to 42 the first run sets handled to 42, and later runs caused by new rows stop
    // here. A different id passes and is handled in its turn.
    if (!id || handled.current === id) return
    // Set before the request and not after it, so rows that arrive meanwhile do not start a second
    // one.
    handled.current = id
    // A usable row on screen saves a request. One that is absent, restricted or not closed falls
    // through to the request below, whose answer decides.
    const listed = rows.find(({ session }) => session.id === id)
    if (listed && !listed.restricted && listed.session.status === 'closed') return open(listed)
    rendererApi.invoke('cash:summary', { sessionId: id }).then(
      found => {
        // The answer has to meet the same conditions as a listed row. If it does not, or is empty,
        // handled goes back to 0 and the next change of id or rows asks again.
        if (found && !found.restricted && found.session.status === 'closed') open(found)
        else handled.current = 0
      },
      () => {
        // A failure is not shown; it only allows another try when the effect runs next.
        handled.current = 0
      },
    )
  }, [id, rows])
}

/**
 * The sale count is left out of a restricted row, which names the pending check instead. Whether
 * closed_at is set decides between the closing time and 'em aberto'.
 */
function Identity({ of: row }: { of: CashHistoryRow }) {
  const { session } = row
  return (
    <td>
      <span className="two">
        <b>{session.operator_name}</b>
        <small className="quiet">
          {formatDateTimeShort(session.opened_at)}{' '}
          {session.closed_at ? `• fechado ${formatDateTimeShort(session.closed_at)}` : '• em aberto'}
        </small>
        <small className="quiet">
          {row.restricted
            ? `Caixa #${session.id} • conferência pendente`
            : `${row.saleCount} venda(s) • caixa #${session.id}`}
        </small>
      </span>
    </td>
  )
}

/**
 * Gives six cells, in the order of the six headings between operator and review; the protected
 * cell of a restricted row spans the same six. A column added here has to be added to the headings
 * and to that span, and to the full-width rows, which span nine.
 */
function Amounts({ of: summary }: { of: CashSessionSummary }) {
  const { closingMethods: closed, methodBalances: balances, session } = summary
  // Negative means that cash is missing. The limit of -0.009 lies just under one cent, so a
  // rounding remainder of -0.004 is ignored, while -0.01 shows 'Dinheiro faltando' with the sign
  // turned. A surplus gets no line here.
  const difference = summary.difference ?? 0
  const cell = (amount: string, line: string, more?: string, missing?: string) => (
    <td className="n">
      <span className="two">
        {amount}
        <small>{line}</small>
        {more && <small>{more}</small>}
        {missing && <small className="short">{missing}</small>}
      </span>
    </td>
  )
  // The cash cell prefers the amount in closingMethods, then the closing_amount of the session,
  // and with neither shows the expected one. With ?? a counted 0 stays 0 and is not replaced. Pix,
  // debit and credit fall back to their balance in the same way.
  return (
    <>
      {cell(
        moneyText(closed.cash ?? session.closing_amount ?? summary.drawerExpected),
        `esperado ${currency(summary.drawerExpected)}`,
        undefined,
        difference < -0.009 ? `Dinheiro faltando: ${currency(-difference)}` : undefined,
      )}
      {(['pix', 'debit', 'credit'] as const).map(method => (
        <Fragment key={method}>
          {cell(moneyText(closed[method] ?? balances[method]), `após sangrias ${currency(balances[method])}`)}
        </Fragment>
      ))}
      {cell(
        moneyText(summary.salesTotal),
        `Bruto ${currency(summary.grossTotal)}`,
        `Fiado ${currency(summary.fiadoSold.totalDue)} • Outros ${currency(closed.other)}`,
      )}
      {cell(
        `− ${moneyText(summary.withdrawals)}`,
        `Adições + ${currency(summary.supplies)}`,
        `${summary.movementDetails.length} movimentação(ões)`,
      )}
    </>
  )
}

/**
 * The part unfolded under a row: the movements first, then the sums of the drawer. It reads
 * cashSupplies and cashWithdrawals, where Amounts reads supplies and withdrawals, so the figures
 * of the two need not be equal.
 */
function SessionMovements({ of: summary }: { of: CashSessionSummary }) {
  const { session } = summary
  return (
    <>
      <Head
        above={`HISTÓRICO DO FECHAMENTO #${session.id}`}
        title="Sangrias, suprimentos, horários e responsáveis"
        below={`${formatDateTimeShort(session.opened_at)} • ${session.closed_at ? formatDateTimeShort(session.closed_at) : 'em aberto'}`}
      />
      <MovementLines
        movements={summary.movementDetails}
        operator={session.operator_name}
        empty="Nenhuma sangria ou adição foi registrada neste turno."
      />
      <dl className="bill">
        <Line name="Fundo inicial">{moneyText(summary.openingAmount)}</Line>
        <Line name="Dinheiro recebido">{moneyText(summary.cashReceived)}</Line>
        <Line name="Adições">{moneyText(summary.cashSupplies)}</Line>
        <Line name="Sangrias">{moneyText(summary.cashWithdrawals)}</Line>
        <Line name="Esperado" strong>
          {moneyText(summary.drawerExpected)}
        </Line>
      </dl>
    </>
  )
}
