import '../../assets/styles/office.css'
import './quotes.css'
import { Plus, RefreshCw } from 'lucide-react'
import { useRef, useState } from 'react'
import { CreditStatusDialog } from '../credit/dialogs/CreditStatusDialog'
import { Button } from '../shell/kit/buttons/Button'
import { IconButton } from '../shell/kit/buttons/IconButton'
import { moneyText } from '../shell/kit/fields/money-text'
import { ListSearch } from '../shell/kit/lists/ListSearch'
import { Pagination } from '../shell/kit/lists/Pagination'
import { useListKeys } from '../shell/kit/lists/use-list-keys'
import { Notice } from '../shell/kit/notices/Notice'
import { emptyQuote } from '../shell/words/sale/quotes'
import { useSearchFocus } from '../shell/words/use-search-focus'
import { ChosenQuote } from './chosen/ChosenQuote'
import { HistoryDialog } from './chosen/HistoryDialog'
import { QuoteCorner } from './chosen/QuoteCorner'
import { SendDialog } from './chosen/SendDialog'
import { StatusChoice } from './chosen/StatusChoice'
import { useBegunTexts } from './chosen/use-begun-texts'
import { type Quote, quoteDraft } from './editor/draft'
import { QuoteEditor } from './editor/QuoteEditor'
import { useApproval } from './editor/use-approval'
import { useEditing } from './editor/use-editing'
import { QuoteTable } from './list/QuoteTable'
import { useQuoteList } from './list/use-quote-list'
import { useQuoteActions } from './use-quote-actions'

/** The shop's proposals: written here, followed until the customer answers, and then charged at the till. */
export function QuotesScreen() {
  const list = useQuoteList()
  const editing = useEditing()
  const approval = useApproval(editing)
  const actions = useQuoteActions({ list, editing, approval })
  const [window, setWindow] = useState<'send' | 'history'>()
  const begun = useBegunTexts()
  const { query, found, ask, chosen } = list
  const { data } = found
  const close = () => setWindow(undefined)
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({
    search,
    next: corner,
    turn: { page: data?.page ?? 1, pages: data?.pages ?? 1, go: page => ask({ page }) },
    onClear: () => list.choose(undefined),
    onDelete: () => chosen && !actions.busy && actions.remove(),
  })
  useSearchFocus([data?.page], search)
  const startNew = () => editing.begin(emptyQuote())
  const edit = (quote: Quote) => !actions.busy && editing.begin(quoteDraft(quote))

  async function send() {
    if (await actions.settled()) setWindow('send')
  }

  return (
    <main className="split office with-sum quotes-screen">
      <div className="work listing">
        <header className="tools">
          <ListSearch
            field={search}
            label="Buscar orçamento"
            placeholder="Número, cliente ou assunto..."
            value={query.search}
            onChange={search => ask({ search })}
            answered={list.answered}
          />
          <StatusChoice
            aria-label="Status"
            all="Todos os status"
            value={query.status}
            onChange={status => ask({ status })}
          />
          {chosen && (
            <Button icon={Plus} aria-label="Novo orçamento" onClick={startNew}>
              <span data-extra>Novo orçamento</span>
            </Button>
          )}
          <IconButton icon={RefreshCw} label="Atualizar" busy={found.busy} onClick={() => list.refresh()} />
        </header>
        <Notice of={found} />
        <QuoteTable
          rows={data?.rows}
          busy={found.busy}
          chosen={chosen?.id}
          onChoose={list.choose}
          onEdit={edit}
          onAll={query.search || query.status !== 'all' ? () => ask({ search: '', status: 'all' }) : undefined}
        />
        <footer className="foot">
          <dl>
            <div data-extra>
              <dt>ORÇAMENTOS</dt>
              <dd>{data?.summary.total ?? 0}</dd>
            </div>
            <div>
              <dt>EM ABERTO</dt>
              <dd>{data?.summary.open ?? 0}</dd>
            </div>
            <div data-extra>
              <dt>NEGOCIAÇÃO</dt>
              <dd>{data?.summary.negotiation ?? 0}</dd>
            </div>
            <div>
              <dt>CARTEIRA</dt>
              <dd>{moneyText(data?.summary.value)}</dd>
            </div>
          </dl>
          <Pagination
            page={data?.page ?? 1}
            pages={data?.pages ?? 1}
            pageSize={query.pageSize}
            total={data?.total ?? 0}
            loading={found.busy}
            onPage={page => ask({ page })}
            onSize={pageSize => ask({ pageSize })}
          />
        </footer>
      </div>
      {chosen ? (
        <ChosenQuote
          quote={chosen}
          actions={actions}
          onEdit={() => edit(chosen)}
          onSend={send}
          onHistory={() => setWindow('history')}
        />
      ) : (
        <section className="aside" aria-label="Orçamento escolhido">
          <div className="empty">
            <p className="quiet">O orçamento escolhido aparece aqui, com seus itens e o próximo passo.</p>
          </div>
        </section>
      )}
      <QuoteCorner ref={corner} quote={chosen} actions={actions} onNew={startNew} />

      {editing.editing && (
        <QuoteEditor
          editing={editing.editing}
          edit={editing.edit}
          allow={editing.allow}
          actions={actions}
          onSend={send}
          onClose={editing.close}
        />
      )}
      {approval.dialog}
      {actions.settling && <CreditStatusDialog {...actions.settling} />}
      {window === 'send' && chosen && (
        <SendDialog
          quote={chosen}
          words={begun(`message ${chosen.id}`)}
          onClose={close}
          onDone={() => {
            close()
            list.refresh()
          }}
        />
      )}
      {window === 'history' && chosen && (
        <HistoryDialog quote={chosen} words={begun(`note ${chosen.id}`)} actions={actions} onClose={close} />
      )}
    </main>
  )
}
