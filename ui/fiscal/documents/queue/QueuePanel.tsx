/*
 * Shows the sales whose notes are still to be issued, with the reason for each, and offers to
 * retry one, retry all or remove those ticked. useFiscalQueue supplies the entries and the
 * actions; paging is done here by slicing that list. Two things pause a retry: a cooldown from the
 * centre, which holds up all entries, and a hold on a single entry, judged against a clock shared
 * by the rows. Removal goes from the ticks through a PIN dialog to the queue.
 */
import { onShopClock } from '../../../shell/words/shop-clock'
import '../../../../assets/styles/office.css'
import '../documents.css'
import { CircleCheck } from 'lucide-react'
import { useState } from 'react'
import { currency } from '../../../../common/money'
import { Button } from '../../../shell/kit/buttons/Button'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { PinAuthorizationDialog } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { Pagination } from '../../../shell/kit/lists/Pagination'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useNow } from '../../../shell/use-now'
import { useCentre } from '../../centre/centre'
import { EntryReason } from './EntryReason'
import { isHeldBack, isIssued, type QueueEntry, retryLabelOf, stateOf, toneOf } from './entry'
import { useFiscalQueue } from './use-queue'

const nameOf = (entry: QueueEntry) => `Venda ${entry.sale_number || entry.sale_id}`

/** Whether the notes that wait go on by themselves. */
function Standing({ until, paused, entries }: { until?: Date; paused: boolean; entries: readonly QueueEntry[] }) {
  // The pause goes first, since it holds whatever the entries look like.
  if (until)
    return (
      <Notice type="warning">
        A SEFAZ pediu uma pausa até {onShopClock(until).toLocaleString('pt-BR')}. As vendas continuam normalmente e as
        notas que esperam seguem depois desse horário.
      </Notice>
    )
  // Has to come before the next test: every() is true for an empty list and would announce success
  // beside the table's own empty message.
  if (!entries.length) return null
  if (entries.every(isIssued))
    return <Notice type="success">Todas as vendas fiscais solicitadas foram processadas.</Notice>
  // Here paused means that the centre isn't in production, not that a cooldown runs; that case has
  // returned above.
  return paused && <Notice>Fila fiscal de produção preservada enquanto o caixa está em treinamento.</Notice>
}

/** Sales that are paid and whose notes are missing: why, and what to do next. */
export function FiscalQueuePanel() {
  const { busy, test, production } = useCentre()
  const { cooldown } = test
  const queue = useFiscalQueue()
  const { entries, retrying } = queue
  // Holds ids, not positions. Turning the page resets nothing here, and the footer's removal
  // covers the whole set.
  const [selected, setSelected] = useState<ReadonlySet<string | number>>(new Set())
  // null keeps the dialog shut; a list opens it and fixes which ids go, whatever is ticked later.
  const [removing, setRemoving] = useState<number[] | null>(null)
  const [wanted, setPage] = useState(1)
  const [pageSize, setPageSize] = useState(10)
  // One time for the whole render, so that the label, the reason and the button of a row agree on
  // whether it is paused.
  const now = useNow(10_000)

  // An empty queue still has page 1.
  const pages = Math.max(1, Math.ceil(entries.length / pageSize))
  // The queue can shrink while the page is open: with 10 a page, 21 entries make 3 pages and 20
  // make 2, and someone on page 3 then sees page 2 instead of an empty one.
  const page = Math.min(wanted, pages)
  const end = cooldown ? new Date(cooldown.until) : undefined
  const isPaused = (entry: QueueEntry) => !!cooldown || isHeldBack(entry, now)

  const columns: Column<QueueEntry>[] = [
    {
      key: 'sale',
      label: 'Venda',
      cell: entry => (
        <div className="fiscal-sale">
          <span className="two">
            <b>{entry.sale_number || entry.sale_id}</b>
            <small className="quiet">
              {(entry.document_type || 'nfce').toUpperCase()} • {currency(entry.sale_total)}
            </small>
          </span>
          <Tag type={toneOf(entry)}>{stateOf(entry, isPaused(entry))}</Tag>
        </div>
      ),
    },
    {
      key: 'reason',
      label: 'Situação e próximo passo',
      cell: entry => <EntryReason of={entry} now={now} paused={isPaused(entry)} />,
    },
    {
      key: 'retry',
      label: '',
      number: true,
      // The busy text follows the sale's id, so one running retry leaves the buttons of other
      // sales usable. Issued entries get no button.
      cell: entry =>
        !isIssued(entry) && (
          <Button
            busy={retrying.has(entry.sale_id) && 'Consultando...'}
            disabled={isPaused(entry)}
            onClick={() => queue.retry(entry)}
          >
            {retryLabelOf(entry)}
          </Button>
        ),
    },
  ]
  // The button for all is held up by a cooldown or a running action, not by single entries that
  // are held back.
  return (
    <>
      <div className="work listing">
        <Head
          level={1}
          above="EMISSÃO RESILIENTE"
          title="Notas aguardando emissão"
          below="Veja exatamente por que a nota não foi autorizada, copie o erro técnico e reenvie somente depois de corrigir os dados."
        />
        <Standing until={end} paused={!production} entries={entries} />
        <div className="rows fiscal-list">
          <Table
            columns={columns}
            rows={entries.slice((page - 1) * pageSize, page * pageSize)}
            rowKey={({ id }) => id}
            rowName={nameOf}
            selected={selected}
            onSelect={setSelected}
            allName="Selecionar esta página"
            empty={
              <EmptyState
                icon={CircleCheck}
                title="Nenhuma nota aguardando emissão"
                text="Todas as vendas fiscais solicitadas foram processadas."
              />
            }
          />
        </div>
        {entries.length > 0 && (
          <div className="foot">
            <Pagination
              page={page}
              pages={pages}
              total={entries.length}
              pageSize={pageSize}
              onPage={setPage}
              onSize={size => {
                setPageSize(size)
                // Starts over, as the same page number would show other entries under the new
                // size.
                setPage(1)
              }}
            />
          </div>
        )}
      </div>
      <footer>
        <p className="two">
          <strong>{selected.size} selecionada(s)</strong>
          <small className="quiet">Remover da fila não altera a venda nem os pagamentos.</small>
        </p>
        <Button look="ghost" disabled={!selected.size} onClick={() => setSelected(new Set())}>
          Limpar seleção
        </Button>
        <Button disabled={!selected.size || !!busy} onClick={() => setRemoving([...selected].map(Number))}>
          Remover selecionadas ({selected.size})
        </Button>
        <NextStep busy={busy === 'retryQueue' && 'Tentando...'} disabled={!!busy || !!end} onClick={queue.retryAll}>
          Tentar emitir agora
        </NextStep>
      </footer>
      {removing && (
        <PinAuthorizationDialog
          title="Remover pendência fiscal"
          description="A tentativa automática selecionada será removida. A venda e os pagamentos permanecem salvos."
          confirmLabel="Remover da fila"
          danger
          onClose={() => setRemoving(null)}
          onConfirm={async ({ pin }) => {
            // Removal comes first: if it rejects, the ticks and the open dialog stay for another
            // try.
            await queue.remove(removing, pin)
            setSelected(new Set())
            setRemoving(null)
          }}
        />
      )}
    </>
  )
}
