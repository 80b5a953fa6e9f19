import '../../../assets/styles/pos.css'
import '../../../assets/styles/office.css'
import '../tables.css'
import { Plus, Store } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { operatorHasPermission } from '../../../common/people/roles'
import type { BoardTable } from '../../../main/tables/board/list'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import type { MenuItem } from '../../shell/kit/choices/PopupMenu'
import { isBlockingUiOpen } from '../../shell/kit/dialogs/blocking-ui'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { moneyText } from '../../shell/kit/fields/money-text'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { notify } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import { firePageEvent } from '../../shell/page-events'
import { useNow } from '../../shell/use-now'
import { useRun } from '../../shell/use-run'
import { isServed, type TableAction, tableNameOf } from '../words'
import { BatchDialog } from './BatchDialog'
import { BoardTools } from './BoardTools'
import { ClearAccountDialog } from './ClearAccountDialog'
import { Place } from './Place'
import { TableAccount } from './TableAccount'
import { TableEditor, type TableRecord } from './TableEditor'
import { TableHistory } from './TableHistory'
import { useAccount } from './use-account'
import { type BoardView, useBoard } from './use-board'
import { useBoardKeys } from './use-board-keys'
import { useTableSettings } from './use-table-settings'

type TablesBoardProps = {
  /** The till opens the table. */
  onOpenTable(table: { id: number; code: string; name: string }, action: TableAction): void
  onGoToPos?(): void
  /** With it the board is a dialog over the till. */
  onClose?(): void
  initialView?: BoardView
  cacheScope?: string
}

export function TablesBoard({ onClose, ...board }: TablesBoardProps) {
  if (!onClose) return <Room {...board} />
  return (
    <Modal title="Mesas e comandas" extraWide className="tables-window" onClose={onClose} initialFocus=".catalog input">
      <Room {...board} />
    </Modal>
  )
}

/** The tables of the room; at the right the account of the chosen one, with its next step in the corner. */
function Room({ onOpenTable, onGoToPos, initialView = 'all', cacheScope = '' }: Omit<TablesBoardProps, 'onClose'>) {
  const { shortcuts, operator, deviceRole } = useShell('shortcuts', 'operator', 'deviceRole')
  const serves = operatorHasPermission(operator, 'tables')
  const { capacity, cooks } = useTableSettings()
  const board = useBoard(initialView, cacheScope && `tables:${cacheScope}:${initialView}`)
  const { query, ask, found, rows = [], pages } = board
  const [chosen, setChosen] = useState<BoardTable>()
  const [editor, setEditor] = useState<TableRecord>()
  const [window, setWindow] = useState<'batch' | 'history' | 'clear'>()
  const { busy, run } = useRun()
  const search = useRef<HTMLInputElement>(null)
  const now = useNow(30_000)

  // The list tells more about it than what stood there when it was chosen.
  const table = rows.find(({ id }) => id === chosen?.id) ?? chosen
  const { account, error, load } = useAccount(
    table && isServed(table) ? table.id : undefined,
    table && [table.content_revision, table.partial_paid, table.kitchen_lacking].join(),
  )
  const summary = found?.summary
  const nobody = found !== undefined && summary?.total === 0
  const elsewhere = deviceRole.isOneOfSeveral
    ? 'Cada computador atende as suas mesas. Se os clientes já pediram em outro caixa, a conta está lá.'
    : ''
  const close = () => setWindow(undefined)
  /** Whoever may only charge a table's account is told before a dish is noted that no kitchen would hear of. */
  function open(action: TableAction, of = table) {
    if (!of || busy) return
    if (action === 'add' && !serves) notify('Seu operador não tem permissão para alterar mesas e comandas.', 'warning')
    else onOpenTable(of, action)
  }
  const charges = account ? account.items.length > 0 : (table?.item_count ?? 0) > 0
  const next = () => open(charges ? 'pay' : 'add')

  useEffect(() => {
    if (nobody && serves) setWindow('batch')
  }, [nobody, serves])
  // Whoever comes by a key goes on with the number of a table.
  useEffect(() => {
    if (!isBlockingUiOpen()) search.current?.focus()
  }, [])

  const places = useRef<HTMLDivElement>(null)
  useBoardKeys({
    places,
    search,
    rows,
    answered: board.answered,
    filtered: query.view !== 'all',
    chosen: table?.id,
    payKey: shortcuts.finish_sale,
    onChoose: setChosen,
    onOpen: () => open('add'),
    onPay: next,
    onShowAll: () => ask({ view: 'all' }),
    turn: { page: query.page, pages, go: page => ask({ page }) },
  })

  const startNewTable = () =>
    run('new', async () => {
      const { next } = await rendererApi.invoke('delivery:tables:next-number')
      setWindow(undefined)
      setEditor({ code: String(next), name: `Mesa ${next}`, capacity, sort_order: next })
    })
  const changed = () => firePageEvent('quorvo:tables-changed', { source: 'board' })

  function printBill() {
    if (!table) return
    run('print', async () => {
      await rendererApi.invoke('delivery:table:print-conference', { tableId: table.id })
      notify('Conferência enviada para impressão.')
      changed()
    })
  }

  /** Somebody sat down and left without an order. */
  const freeTable = () =>
    run('free', async () => {
      await rendererApi.invoke('delivery:table:status', { id: table!.id, status: 'available' })
      notify(`${tableNameOf(table!)} está livre.`)
      changed()
    })

  const menu: MenuItem[] = table
    ? [
        ...(serves ? [{ label: 'Editar mesa', onPress: () => setEditor(table) }] : []),
        { label: 'Histórico da mesa', onPress: () => setWindow('history') },
        ...(isServed(table) && !charges && !table.partial_paid
          ? [{ label: 'Liberar mesa', onPress: freeTable }]
          : isServed(table)
            ? [{ label: 'Limpar conta com autorização', onPress: () => setWindow('clear') }]
            : []),
      ]
    : []

  return (
    <main className="split office with-sum tables-screen">
      <div className="catalog" style={{ '--columns': 5, '--rows': 4 } as React.CSSProperties}>
        <BoardTools board={board} field={search} cooks={cooks} onAnother={() => setChosen(undefined)} />
        {found && !rows.length && !nobody ? (
          <div className="products none">
            <EmptyState title="Nenhuma mesa encontrada" text={elsewhere || 'Tente outro nome, número ou filtro.'}>
              <Button onClick={() => ask({ search: '', view: 'all' })}>Mostrar todas as mesas</Button>
            </EmptyState>
          </div>
        ) : (
          <section
            className="products places"
            ref={places}
            aria-label="Mesas do salão"
            aria-busy={board.loading || undefined}
          >
            {rows.map(row => (
              <Place
                key={row.id}
                table={row}
                chosen={row.id === table?.id}
                cooks={cooks}
                now={now}
                onChoose={() => setChosen(row)}
                onOpen={() => open('add', row)}
              />
            ))}
          </section>
        )}
        <footer className="till">
          {serves && (
            <>
              <Button look="ghost" icon={Plus} disabled={!!busy} onClick={startNewTable}>
                Nova mesa
              </Button>
              <Button look="ghost" onClick={() => setWindow('batch')}>
                Organizar mesas
              </Button>
            </>
          )}
          {onGoToPos && (
            <Button look="ghost" icon={Store} data-extra onClick={onGoToPos}>
              Frente de caixa
            </Button>
          )}
          <p className="dock">
            <small>Total em aberto</small>
            <b>{moneyText(summary?.openValue ?? 0)}</b>
          </p>
        </footer>
      </div>
      {table ? (
        <TableAccount
          {...{ table, account, error, cooks, now, menu, elsewhere }}
          busy={!!busy}
          onAdd={() => open('add')}
          onPart={() => open('part')}
          onBill={printBill}
        />
      ) : (
        <section className="aside" aria-label="Mesa escolhida">
          <div className="empty">
            <p className="quiet">
              Escolha a mesa e continue o atendimento. Os lançamentos ficam salvos automaticamente.
            </p>
            {summary?.occupied === 0 && elsewhere && <p className="quiet">{elsewhere}</p>}
          </div>
        </section>
      )}
      <Corner
        table={table}
        total={account?.remaining ?? table?.remaining ?? 0}
        charges={charges}
        payKey={shortcuts.finish_sale}
        onNext={next}
      />

      {editor && (
        <TableEditor
          record={editor}
          capacity={capacity}
          onClose={() => setEditor(undefined)}
          onSaved={(saved, opens) => {
            setEditor(undefined)
            changed()
            if (opens) onOpenTable(saved, 'add')
          }}
        />
      )}
      {window === 'batch' && (
        <BatchDialog
          first={nobody}
          capacity={capacity}
          onClose={close}
          onSingle={startNewTable}
          onCreated={() => {
            close()
            changed()
          }}
        />
      )}
      {window === 'history' && table && <TableHistory table={table} onClose={close} />}
      {window === 'clear' && table && (
        <ClearAccountDialog
          table={table}
          account={account}
          onClose={close}
          onCleared={() => {
            changed()
            load()
          }}
        />
      )}
    </main>
  )
}

type CornerProps = {
  table: BoardTable | undefined
  total: number
  charges: boolean
  payKey?: string
  onNext(): void
}

function Corner({ table, total, charges, payKey, onNext }: CornerProps) {
  if (!table) return <NextStep disabled>Escolha uma mesa</NextStep>
  if (charges)
    return (
      <NextStep total={total} shortcut={payKey} onClick={onNext}>
        Receber
      </NextStep>
    )
  return (
    <NextStep shortcut="Enter" onClick={onNext}>
      {isServed(table) ? 'Adicionar itens' : 'Usar mesa'}
    </NextStep>
  )
}
