/*
 * Puts the Host's whole view of the registers on one screen: status figures, devices, filters, the
 * list of closings and the dialogs that act on them. HostCentre derives its rows, totals and
 * shortages from host.view, preferring figures that come with the view and computing them from the
 * loaded rows otherwise. A click stores a Layer, which decides which dialog is open. A saved
 * review goes to host.applyReviews before host.refresh is called, while closing a register or
 * naming one is reported through onChanged. Attention shows the most pressing notice above the
 * list.
 */
import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { currency } from '../../../common/money'
import { paidSales } from '../../../common/reports/holds'
import type { HostCashSession, HostDevice } from '../../../common/selling/cash-host'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { Notice } from '../../shell/kit/notices/Notice'
import { onShopClock } from '../../shell/words/shop-clock'
import { CashFilters } from '../lists/CashFilters'
import { type CashLists, matchesHistoryFilters } from '../lists/filters'
import { useSelection } from '../lists/use-selection'
import type { SavedReview } from '../review/SavedReviewNotice'
import { AliasDialog } from './AliasDialog'
import { HostBulkReview } from './HostBulkReview'
import { HostRegisters } from './HostRegisters'
import { HostReviewDialog } from './HostReviewDialog'
import { HostSessions } from './HostSessions'
import { RemoteCloseDialog } from './RemoteCloseDialog'
import { ShortageList } from './ShortageList'
import { isPending, isShort, keyOf } from './sessions'
import type { HostOperations } from './use-host-operations'

/**
 * One value for all dialogs, so two cannot be open together and null means none. Picking a closing
 * in the shortage list replaces that layer with a review layer. The session or device is the
 * object as it was at the click; a later refresh of the view does not swap it.
 */
type Layer =
  | { kind: 'review' | 'close'; session: HostCashSession }
  | { kind: 'alias'; device: HostDevice }
  | { kind: 'bulk' | 'shortages' }
  | null

/** Every register of the company as the Host sees it: who sells where, and which closings wait to be checked. */
export function HostCentre({
  host,
  lists,
  registers,
  onChanged,
  onReviewed,
}: {
  host: HostOperations
  lists: CashLists
  registers: readonly string[]
  onChanged(): unknown
  /**
   * Called for a single review. The bulk path does not use it, since its result is a list of
   * reviews without a SavedReview.
   */
  onReviewed(review: SavedReview): void
}) {
  const { view } = host
  const [layer, setLayer] = useState<Layer>(null)
  const close = () => setLayer(null)

  const loaded = view?.cashSessions ?? []
  const paging = view?.cashPagination
  // With paging.complete the loaded rows are shown as they came. Otherwise the history filters are
  // applied here, to the loaded rows.
  const sessions = paging?.complete ? loaded : loaded.filter(session => matchesHistoryFilters(session, lists.filters))
  const total = paging?.total ?? sessions.length
  // Here || is used on purpose to treat 0 pages like a missing number. Computed locally, 45 rows
  // at 20 per page give 3 pages, and 0 rows still give 1, so the pager has a page to stand on.
  const pages = paging?.pages || Math.max(1, Math.ceil(total / lists.host.pageSize))
  const pending = sessions.filter(isPending)
  // pending holds just the rows at hand, while this count may cover more than the current page.
  // Attention receives the larger of it and view.pendingReviewCount; the filter bar and the
  // selection button work with pending itself.
  const pendingCount = paging?.counts?.pending ?? pending.length
  // Selection works on keys, not on session objects, so a tick can be matched again after a
  // refresh brings new objects. Just pending closings are offered for selecting the whole page.
  const selectable = pending.map(keyOf)
  const { selected, allSelected, select, clear } = useSelection(lists.sight, selectable)

  // Taken from loaded and not from sessions, so that filtering the list on screen does not hide
  // missing money from the warning.
  const short = loaded.filter(session => isPending(session) && isShort(session))
  // The overview's own figures win, and ?? lets a 0 from there stand. In the fallback, subtracting
  // turns negative differences into a positive sum: -500 and -1250 cents give 1750. A missing
  // difference adds nothing.
  const shortages = {
    count: view?.cashOverview?.shortages ?? short.length,
    cents:
      view?.cashOverview?.shortageCents ?? short.reduce((sum, session) => sum - (session.difference_cents ?? 0), 0),
  }

  // The pending notice clears both dates when clicked, because closings may be waiting from any
  // day. Changing the page size also goes back to page 1, as the old page number may no longer
  // exist. An empty list reads as updating while a request runs or before the first view without
  // an error, so it is not mistaken for a search that found nothing.
  return (
    <section className="cash-host">
      <Head
        above="CENTRAL EXCLUSIVA DO COMPUTADOR HOST"
        title="Todos os caixas em tempo real"
        below="Operador, turno, abertura, fechamento, vendas e conferência separados por computador."
      >
        <div className="cash-day">
          <Tag type={host.error ? 'error' : 'success'}>
            {host.error ? 'SEM CONEXÃO' : 'AO VIVO'}
            {host.changedAt && ` • ${onShopClock(host.changedAt).toLocaleTimeString('pt-BR')}`}
          </Tag>
          <Button look="ghost" icon={RefreshCw} busy={host.busy && 'Atualizando...'} onClick={host.refresh}>
            Atualizar agora
          </Button>
        </div>
      </Head>
      <Notice type="warning">{host.error}</Notice>
      <Attention
        shortages={shortages}
        pending={Math.max(pendingCount, view?.pendingReviewCount ?? 0)}
        onShortages={() => setLayer({ kind: 'shortages' })}
        onPending={() => lists.filter({ from: '', to: '', review: 'pending' })}
      />
      <div className="figures">
        {(
          [
            ['CAIXAS ONLINE', `${view?.connectedCount ?? 0} de ${view?.authorizedCount ?? 0}`],
            ['CAIXAS ABERTOS', view?.cashOpenCount ?? 0],
            ['AGUARDANDO CONFERÊNCIA', view?.pendingReviewCount ?? 0],
            ['VENDAS DE HOJE', moneyText((view?.todayGrossCents ?? 0) / 100), paidSales],
          ] as const
        ).map(([label, figure, holds]) => (
          <Figure key={label} name={label} hint={holds}>
            {view ? figure : <span className="skeleton">00</span>}
          </Figure>
        ))}
      </div>
      <HostRegisters devices={view?.devices ?? []} onName={device => setLayer({ kind: 'alias', device })} />

      <CashFilters
        lists={lists}
        registers={registers}
        count={`${total} sessão(ões) • ${pending.length} pendente(s)`}
        words={{ from: 'De', to: 'Até', register: 'Caixa / terminal', everyRegister: 'Todos os caixas' }}
      />
      <div className="cash-actions">
        <Button disabled={!pending.length} onClick={() => select(selectable, !allSelected)}>
          {allSelected ? 'Desmarcar página' : 'Selecionar pendentes da página'}
        </Button>
        <Button disabled={!selected.size} onClick={() => setLayer({ kind: 'bulk' })}>
          Conferir em massa ({selected.size})
        </Button>
      </div>
      {sessions.length ? (
        <HostSessions
          sessions={sessions}
          selected={selected}
          onSelect={(session, on) => select([keyOf(session)], on)}
          onClose={session => setLayer({ kind: 'close', session })}
          onReview={session => setLayer({ kind: 'review', session })}
        />
      ) : (
        <EmptyState
          title={
            host.busy || (!view && !host.error)
              ? 'Atualizando os caixas...'
              : 'Nenhum fechamento encontrado no período selecionado'
          }
          text=""
        />
      )}
      <Pagination
        page={lists.host.page}
        pages={pages}
        total={total}
        pageSize={lists.host.pageSize}
        loading={host.busy}
        onPage={page => lists.turnHost({ page })}
        onSize={pageSize => lists.turnHost({ page: 1, pageSize })}
      />

      {layer?.kind === 'close' && (
        <RemoteCloseDialog
          session={layer.session}
          onClose={close}
          onDone={() => {
            close()
            onChanged()
          }}
        />
      )}
      {layer?.kind === 'alias' && (
        <AliasDialog
          device={layer.device}
          onClose={close}
          onDone={() => {
            close()
            onChanged()
          }}
        />
      )}
      {layer?.kind === 'review' && (
        <HostReviewDialog
          key={keyOf(layer.session)}
          session={layer.session}
          onClose={close}
          onDone={(result, saved) => {
            // The host state gets the result before the refresh is started, so it need not wait
            // for fresh data. The parent then learns what was saved.
            host.applyReviews([result])
            onReviewed(saved)
            close()
            host.refresh()
          }}
        />
      )}
      {layer?.kind === 'bulk' && (
        <HostBulkReview
          sessions={pending.filter(session => selected.has(keyOf(session)))}
          onClose={close}
          onDone={reviews => {
            // Besides passing on the reviews, this empties the selection; otherwise keys of
            // closings just handled could remain ticked. The sessions given to the dialog are also
            // filtered through pending, so a leftover key for a checked closing is not sent.
            host.applyReviews(reviews)
            clear()
            close()
            host.refresh()
          }}
        />
      )}
      {layer?.kind === 'shortages' && (
        <ShortageList known={shortages} onClose={close} onPick={session => setLayer({ kind: 'review', session })} />
      )}
    </section>
  )
}

/** Missing money first; else the closings that wait. */
function Attention({
  shortages,
  pending,
  onShortages,
  onPending,
}: {
  /**
   * cents is a positive amount; the minus sign is written in the markup. A value of 1750 is
   * divided by 100 and shown as 17.50 missing.
   */
  shortages: { count: number; cents: number }
  pending: number
  onShortages(): void
  onPending(): void
}) {
  // The count decides, not the amount, and this return comes first, so the pending notice below
  // appears just when no shortage is known.
  if (shortages.count)
    return (
      <button
        type="button"
        className="notice error cash-shortage"
        aria-label="Mostrar caixas com dinheiro faltando"
        onClick={onShortages}
      >
        <span className="two">
          <b>Dinheiro faltando em {shortages.count} fechamento(s)</b>
          <small>Confira cada operador e turno antes de marcar o fechamento.</small>
        </span>
        <b>− {currency(shortages.cents / 100)}</b>
      </button>
    )
  if (!pending) return null
  return (
    <button
      type="button"
      className="notice warning cash-shortage"
      aria-label="Mostrar caixas aguardando conferência"
      onClick={onPending}
    >
      <span className="two">
        <b>{pending} fechamento(s) aguardando conferência</b>
        <small>Clique para listar todo o histórico pendente e conferir os caixas individualmente ou em massa.</small>
      </span>
      <b>VER PENDÊNCIAS</b>
    </button>
  )
}
