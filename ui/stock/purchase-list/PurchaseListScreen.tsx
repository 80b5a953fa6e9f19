/*
 * Joins the purchase list, its errands and its dialogs into one screen. The list hook holds the
 * data, the chosen row, the marks and the page; this component adds which dialog is open and who
 * may change things. Before receiving, it waits for typed figures to settle and opens the dialog
 * with the fresh rows. Answers from the dialogs come back through changed, which takes the new
 * data and closes. Marks win over the chosen item in the side panel, the main button and the keys
 * alike.
 */
import '../../../assets/styles/office.css'
import './purchase-list.css'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import type { PurchaseListData, PurchaseListRow } from '../../../main/stock/purchase-list/types'
import { batchRequests } from '../../catalog/products/tools/batch-requests'
import type { MenuItem } from '../../shell/kit/choices/PopupMenu'
import { isBlockingUiOpen } from '../../shell/kit/dialogs/blocking-ui'
import { moneyText } from '../../shell/kit/fields/money-text'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { notify } from '../../shell/kit/notices/notify'
import { useOwnerOnHost } from '../../shell/layout/use-owner-on-host'
import { AddDialog } from './AddDialog'
import { BulkEditDialog } from './BulkEditDialog'
import { BulkReceiveDialog } from './BulkReceiveDialog'
import { ChosenItem } from './ChosenItem'
import { Corner } from './Corner'
import { ListTable } from './ListTable'
import { ListTools } from './ListTools'
import { MarkedItems } from './MarkedItems'
import { Overview } from './Overview'
import { ReceiveDialog } from './ReceiveDialog'
import { RemoveDialog } from './RemoveDialog'
import { useErrands } from './use-errands'
import { pageSize, usePurchaseList } from './use-purchase-list'
import { unitsText } from './view'

/**
 * One value for all dialogs, so two can't be open at once, and each kind carries the rows or ids
 * it was opened with. Later changes to the marks don't alter what an open dialog works on.
 */
type Opened =
  | { kind: 'add' }
  | { kind: 'receive'; item: PurchaseListRow }
  | { kind: 'receive-many' | 'edit'; items: readonly PurchaseListRow[] }
  | { kind: 'remove'; ids: readonly number[] | 'all' }

/** What the shop has to buy: planned, printed, sent to its suppliers, and received when it arrives. */
export function PurchaseListScreen() {
  // Used as text, not just as a flag: Corner shows it as the reason, and an empty one means the
  // list can be changed.
  const locked = useOwnerOnHost()
  const list = usePurchaseList()
  const errands = useErrands(list)
  const [opened, open] = useState<Opened>()
  // React calls batchRequests once, on the first render, and keeps the function it returns. Living
  // here rather than in ReceiveDialog, it outlasts the closing of that dialog.
  const [requestIdOf] = useState(batchRequests)
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  const { data, chosen, marked, total, page, pages } = list
  const busy = errands.busy !== ''
  const markedIds = marked.map(({ list_id }) => list_id)
  const close = () => open(undefined)

  // A null answer means there is no new data to show: the list stays as it was, and the dialog
  // closes all the same.
  function changed(answer: PurchaseListData | null) {
    if (answer) list.take(answer)
    close()
  }
  // The receipt counts as saved in both cases. With refreshPending the warning replaces the
  // success text, so that nobody enters the same goods twice because the list still looks old.
  function received(receipt: { data: PurchaseListData | null; refreshPending: boolean }, done: string) {
    changed(receipt.data)
    if (receipt.refreshPending)
      notify('Recebimento salvo. Atualize a lista para conferir; não é necessário receber novamente.', 'warning')
    else notify(done)
  }

  /** With the figures that were typed a moment ago. */
  const asSaved = async (ids: readonly number[]) =>
    (await list.settled()).filter(({ list_id }) => ids.includes(list_id))
  // Opens nothing where the list is locked, or when the item is no longer among the settled rows.
  // The row passed in serves just for its id, as its figures may be older than what was typed.
  async function receive({ list_id }: PurchaseListRow) {
    const [item] = locked ? [] : await asSaved([list_id])
    if (item) open({ kind: 'receive', item })
  }
  // One item that needs a size or colour stops the whole batch, since the bulk dialog has no field
  // for choosing it. The lock isn't tested here: Corner disables the button that leads to this.
  async function receiveMarked() {
    const items = await asSaved(markedIds)
    if (items.some(({ requires_variant }) => requires_variant))
      notify('Escolha o tamanho/cor pelo botão Comprei de cada item antes da entrada em massa.', 'warning')
    else if (items.length) open({ kind: 'receive-many', items })
  }
  // The Delete key, the side panels and the menu all come through here, so the lock and busy are
  // tested in one place before the dialog opens.
  const remove = (ids: readonly number[] | 'all') => !locked && !busy && open({ kind: 'remove', ids })

  useListKeys({
    search,
    next: corner,
    turn: { page, pages, go: list.turn },
    onAll: list.markAll,
    // Works in two stages: with 3 items marked and one chosen, the first press removes the marks
    // and the next one the choice.
    onClear: () => (marked.length ? list.mark([]) : list.choose(0)),
    // Marked items take precedence, so the chosen item isn't removed along with them unless it is
    // marked too.
    onDelete: () => (marked.length ? remove(markedIds) : chosen && remove([chosen.list_id])),
  })
  // What had the focus may have gone with its line or its column, or waits: the next key then belongs to the search.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these draws something else.
  useEffect(() => {
    // A dialog that has just gone gives the focus back first.
    const frame = requestAnimationFrame(() => {
      // The browser lets the focus fall to the body when the focused element disappears or is
      // disabled. Testing for that leaves the focus alone if it is in another field, and an open
      // dialog keeps it as well.
      if (document.activeElement === document.body && !isBlockingUiOpen()) search.current?.focus()
    })
    // When the values change again before the frame has come, the older check is dropped and just
    // the latest one runs.
    return () => cancelAnimationFrame(frame)
  }, [data, chosen, marked, busy])

  // Busy disables each tool made here, whatever its own condition says.
  const tool = (label: string, onPress: () => void, disabled = false): MenuItem => ({
    label,
    onPress,
    disabled: busy || disabled,
  })
  // Locked leaves printing, reloading and synchronizing. Clearing goes through remove with 'all',
  // so it opens the dialog first like any other removal.
  const tools = [
    !locked && tool('Recalcular sugestões', errands.recalculate, list.loading),
    tool('Imprimir lista', errands.print, !total),
    tool('Atualizar lista', list.load, list.loading),
    tool('Sincronizar agora', errands.synchronize),
    !locked && tool('Limpar lista', () => remove('all'), !total),
  ].filter(tool => tool !== false)
  // A failed load replaces the table just when there is no data at all; otherwise the earlier rows
  // stay in view. The empty state needs loaded data with a total of 0, so the first load shows the
  // table, not 'Estoque em dia'.
  return (
    <main className="split office with-sum">
      <div className="work listing shopping-list">
        <ListTools list={list} field={search} onAdd={locked ? undefined : () => open({ kind: 'add' })} tools={tools} />
        {!data && list.error ? (
          <RequestFailed error={list.error} onRetry={list.load} />
        ) : data && !total ? (
          <div className="rows">
            <Nothing searched={list.search !== ''} />
          </div>
        ) : (
          <ListTable
            list={list}
            locked={!!locked}
            onReceive={receive}
            onCode={code => {
              // A code scanned while a row has the focus becomes the search text, and the focus
              // moves along so that typing goes on in the search field.
              search.current?.focus()
              list.look({ search: code })
            }}
          />
        )}
        <footer className="foot">
          <dl aria-busy={list.loading || undefined}>
            <Sum name="Produtos para comprar">{data?.totalItems}</Sum>
            <Sum name="Quantidades por unidade">{data && unitsText(data)}</Sum>
            <Sum name="Custo estimado">{data && moneyText(data.estimatedCost)}</Sum>
            <Sum name="Fornecedores">{data?.groups.filter(group => group.supplier_id).length}</Sum>
          </dl>
          {pages > 1 && <Pagination page={page} pages={pages} total={total} pageSize={pageSize} onPage={list.turn} />}
        </footer>
      </div>
      {marked.length ? (
        <MarkedItems
          items={marked}
          groups={data?.groups ?? []}
          locked={!!locked}
          errands={errands}
          onEdit={() => open({ kind: 'edit', items: marked })}
          onRemove={() => remove(markedIds)}
          onClear={() => list.mark([])}
        />
      ) : chosen ? (
        <ChosenItem
          key={chosen.list_id}
          item={chosen}
          list={list}
          errands={errands}
          locked={!!locked}
          onRemove={() => remove([chosen.list_id])}
        />
      ) : (
        <Overview groups={data?.groups ?? []} errands={errands} />
      )}
      <Corner
        ref={corner}
        list={list}
        errands={errands}
        locked={locked}
        onReceive={() => chosen && receive(chosen)}
        onReceiveMarked={receiveMarked}
        onAdd={() => open({ kind: 'add' })}
      />

      {opened?.kind === 'add' && (
        <AddDialog
          onClose={close}
          onAdded={list.take}
          onDone={() => {
            // While adding, onAdded takes each answer without closing. When done, the view turns
            // to the manual list with the search cleared, as an old search could hide what was
            // added.
            close()
            list.look({ tab: 'manual', search: '' })
          }}
        />
      )}
      {opened?.kind === 'receive' && (
        <ReceiveDialog
          item={opened.item}
          requestIdOf={requestIdOf}
          onClose={close}
          onDone={receipt => {
            // Reached after a successful answer. A lost or failed one doesn't get here, so the
            // request ids are kept for another try.
            requestIdOf.done()
            received(receipt, 'Produto recebido e estoque atualizado.')
          }}
        />
      )}
      {opened?.kind === 'receive-many' && (
        <BulkReceiveDialog
          items={opened.items}
          onClose={close}
          onDone={receipt => {
            // The marks go before the new data is taken, as received items may no longer be in it.
            // A count of 0 is no error and gets its own message.
            list.mark([])
            received(
              receipt,
              receipt.count
                ? `${receipt.count} produto(s) recebidos no estoque`
                : 'Os itens selecionados já foram recebidos ou não possuem saldo pendente.',
            )
          }}
        />
      )}
      {opened?.kind === 'edit' && <BulkEditDialog items={opened.items} onClose={close} onDone={changed} />}
      {opened?.kind === 'remove' && (
        <RemoveDialog
          ids={opened.ids}
          onClose={close}
          onDone={answer => {
            // Marks are cleared after any removal, also when a single chosen item was removed.
            list.mark([])
            changed(answer)
          }}
        />
      )}
    </main>
  )
}

/**
 * Tells an empty search result from a list with nothing to buy, since the two call for different
 * next steps.
 */
const Nothing = ({ searched }: { searched: boolean }) =>
  searched ? (
    <EmptyState title="Nenhum item encontrado" text="Tente outro produto, código ou fornecedor." />
  ) : (
    <EmptyState
      title="Estoque em dia"
      text="Os itens retirados ficam fora da lista. Use Adicionar produto ou Recalcular sugestões para incluí-los novamente."
    />
  )

/**
 * Null and undefined become a dash, but 0 is shown as 0. That is why the callers write data && …:
 * it yields null before the first load.
 */
const Sum = ({ name, children }: { name: string; children: ReactNode }) => (
  <div>
    <dt>{name}</dt>
    <dd>{children ?? '—'}</dd>
  </div>
)
