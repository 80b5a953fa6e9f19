/*
 * Lists the lots of one product in a dialog, with a form for receiving another and row buttons for
 * correcting a lot or deleting an empty one. The rows come from the props at first and are read
 * again through `reload` after a change, while `onChanged` lets the caller refresh its own list.
 * Receiving has its own path, because a repeated receipt would add stock twice; correcting and
 * deleting share `change`. New and stored lots are typed into the same controls, which keep no
 * state and hand whole objects back to their owner.
 */
import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { numberOf, textOf } from '../../../../common/fields'
import type { ListedLot, LotDetails } from '../../../../main/stock/lots/lots'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Button } from '../../../shell/kit/buttons/Button'
import { confirmAction } from '../../../shell/kit/dialogs/confirm-action'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { leadThroughForm } from '../../../shell/kit/fields/next-field'
import { Head } from '../../../shell/kit/figures/Head'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { lockedSentence, useOwnerOnHost } from '../../../shell/layout/use-owner-on-host'
import { formatDate, todayLocal } from '../../../shell/words/dates'
import { formatQuantity3 } from '../../../shell/words/formats'
import type { Loaded } from '../use-product-list'
import { batchRequests } from './batch-requests'

/**
 * Every detail of a lot but its supplier, none of them optional, so that each controlled input has
 * a value from the start.
 */
type BatchFields = Required<Omit<LotDetails, 'supplierId'>>

/**
 * Said when the lot was stored but a refresh failed. It must not read like a failed receipt, or
 * the user would enter the same stock a second time.
 */
const receivedButNotShown =
  'A entrada foi salva. Atualize a lista para conferir o estoque; não é necessário lançar novamente.'

/** The lots of one product: receiving, correcting and putting away what is empty. */
export function ProductBatchesDialog({
  product,
  batches: first,
  editing: firstEdited,
  onClose,
  onChanged,
}: {
  product: { id: number; name: string; cost: number }
  batches: readonly ListedLot[]
  /** The lot of a warning, open to be put right. */
  editing?: ListedLot
  onClose(): void
  onChanged(): Promise<Loaded>
}) {
  // The props only seed these two states when the dialog mounts. After that `reload` replaces the
  // rows, and the row buttons choose the lot being edited.
  const [batches, setBatches] = useState(first)
  const [editing, setEditing] = useState(firstEdited)
  const [quantity, setQuantity] = useState(0)
  const [entry, setEntry] = useState<BatchFields>(() => newEntry(product.cost))
  const [busy, setBusy] = useState(false)
  // A ref changes at once, while `busy` is only seen after the next render. A second submit in
  // between is stopped by this one.
  const running = useRef(false)
  const next = useRef<HTMLFieldSetElement>(null)
  // React calls `batchRequests` as the initializer and keeps the result, so the remembered id
  // outlives renders. Calling it in the body would forget the id, and a retry would count as
  // another entry.
  const [requestIdOf] = useState(batchRequests)
  // While this is truthy, the fieldset, the submit button and the row buttons are disabled.
  const locked = useOwnerOnHost()

  // A failed read is not caught here: it rejects into the `catch` of `receive` or `change`.
  const reload = async () => setBatches(await rendererApi.invoke('product:batches:list', { productId: product.id }))

  // Sends the form under an id that stays the same for a retry. `isDone` then tells the two kinds
  // of failure apart: false means the receipt was not confirmed, true means that only the refresh
  // after it failed.
  async function receive() {
    if (running.current) return
    running.current = true
    setBusy(true)
    try {
      // The whole request is what the id depends on. If a quantity of 10 fails and is sent again
      // unchanged, it carries the same id; changed to 12, it gets a new one.
      const request = { productId: product.id, quantity, ...entry, supplierId: '' as const }
      await rendererApi.invoke('product:batches:receive', { ...request, requestId: requestIdOf(request) })
      // Has to come straight after the receipt and before the refresh. Otherwise a failing
      // `reload` would be reported as a failed receipt, and the next submit would reuse an id
      // already received.
      requestIdOf.done()
      setQuantity(0)
      setEntry(newEntry(product.cost))
      notify('Lote recebido e estoque atualizado.')
      // The two report failure differently: `reload` rejects and lands in the `catch`, `onChanged`
      // resolves with `ok: false`. A cancelled load was merely overtaken by a later one and needs
      // no warning.
      const [, listed] = await Promise.all([reload(), onChanged()])
      if (!listed.ok && !listed.cancelled) notify(receivedButNotShown, 'warning')
    } catch (failure) {
      // The id was made before the call was sent, so `isDone` is false here unless the receipt
      // went through. In that case quantity and fields also stay as typed, ready for the retry.
      notify(
        requestIdOf.isDone() ? receivedButNotShown : errorMessage(failure),
        requestIdOf.isDone() ? 'warning' : 'error',
      )
    }
    running.current = false
    // The fieldset is disabled while busy, and a disabled input cannot take the focus. The render
    // must therefore be finished before the next line looks for one.
    flushSync(() => setBusy(false))
    // Only after a receipt does the focus return to the first input, for the next lot. After a
    // failure it is left alone.
    if (requestIdOf.isDone()) next.current?.querySelector('input')?.focus()
  }

  // Runs an update or a deletion, then refreshes both lists. The editor closes only once all of
  // that has resolved, so a rejection leaves it open with what was typed.
  async function change(work: () => Promise<unknown>, done: string) {
    setBusy(true)
    try {
      await work()
      await Promise.all([reload(), onChanged()])
      setEditing(undefined)
      notify(done)
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    }
    setBusy(false)
  }

  // A lot without a code is named by its id in the question, and declining sends nothing.
  async function remove(batch: ListedLot) {
    const lot = batch.lot_code || String(batch.id)
    if (!(await confirmAction(`Excluir o lote ${lot}? Lotes com saldo disponível são protegidos.`))) return
    await change(() => rendererApi.invoke('product:batches:delete', { id: batch.id }), 'Lote sem saldo excluído.')
  }

  // Built on each render, so that the cells see the current `busy` and `locked`.
  const columns: Column<ListedLot>[] = [
    { key: 'lot', label: 'Lote', cell: batch => batch.lot_code || `#${batch.id}` },
    { key: 'bought', label: 'Compra', cell: batch => formatDate(batch.purchase_date) },
    { key: 'expires', label: 'Validade', cell: batch => formatDate(batch.expiration_date) },
    { key: 'quantity', label: 'Entrada', number: true, cell: batch => formatQuantity3(batch.quantity) },
    { key: 'left', label: 'Disponível', number: true, cell: batch => formatQuantity3(batch.available_quantity) },
    { key: 'status', label: 'Status', cell: batch => (batch.status === 'active' ? 'Ativo' : 'Encerrado') },
    {
      key: 'actions',
      label: 'Ações',
      // Deleting is offered only when nothing is left: with 0.5 available the button is disabled
      // and its title says why, with 0 it works.
      cell: batch => (
        <>
          <Button look="ghost" disabled={busy || !!locked} onClick={() => setEditing(batch)}>
            Editar
          </Button>
          <Button
            look="ghost"
            disabled={busy || !!locked || batch.available_quantity > 0}
            title={batch.available_quantity > 0 ? 'Zere o saldo antes de excluir' : 'Excluir lote'}
            onClick={() => remove(batch)}
          >
            Excluir
          </Button>
        </>
      ),
    },
  ]
  // Submitting needs a quantity above zero; written as `!(quantity > 0)`, the test also turns down
  // NaN. The editor is mounted only while a lot is chosen, so opening it after a close reads its
  // fields from the lot afresh.
  return (
    <>
      <Dialog
        title={`Lotes e validade • ${product.name}`}
        extraWide
        busy={busy}
        onClose={onClose}
        onKeyDown={leadThroughForm}
        onSubmit={receive}
        actions={
          <DialogActions
            busy={busy && 'Salvando...'}
            disabled={!!locked || !(quantity > 0)}
            onCancel={onClose}
            cancelLabel="Fechar"
          >
            Receber lote
          </DialogActions>
        }
      >
        <Notice type="warning">{lockedSentence('Receber e corrigir lotes', locked)}</Notice>
        <fieldset ref={next} disabled={busy || !!locked} className="fields">
          <Head title="Nova entrada de lote" below="O estoque é somado sem apagar os lotes anteriores." />
          <Field label="Quantidade">
            <NumberInput ariaLabel="Quantidade" value={quantity} onValueChange={setQuantity} />
          </Field>
          <BatchControls value={entry} onChange={setEntry} />
        </fieldset>
        <Head
          above="HISTÓRICO EDITÁVEL"
          title="Lotes cadastrados"
          below="Edite os dados quando necessário. A exclusão só é liberada para lote sem saldo disponível."
        />
        <Table
          columns={columns}
          rows={batches}
          rowKey={batch => batch.id}
          empty={<EmptyState title="Nenhum lote cadastrado" text="" />}
        />
      </Dialog>
      {editing && (
        <BatchEditor
          batch={editing}
          busy={busy}
          onClose={() => setEditing(undefined)}
          onSave={fields =>
            change(
              () => rendererApi.invoke('product:batches:update', { id: editing.id, ...fields }),
              'Lote atualizado com segurança.',
            )
          }
        />
      )}
    </>
  )
}

/**
 * The starting values of a receipt: bought today, at the product's cost. It is called again after
 * each receipt, so the date is also read anew.
 */
const newEntry = (unitCost: number): BatchFields => ({
  lotCode: '',
  purchaseDate: todayLocal(),
  expirationDate: '',
  unitCost: numberOf(unitCost),
  notes: '',
})

/**
 * Holds a draft of the lot and passes it on only at submit, all five fields together. The quantity
 * is not among them, so correcting a lot does not send one.
 */
function BatchEditor({
  batch,
  busy,
  onClose,
  onSave,
}: {
  batch: ListedLot
  busy: boolean
  onClose(): void
  onSave(fields: BatchFields): void
}) {
  // A date input accepts only year, month and day, and shows nothing for a longer value. The cut
  // turns '2024-07-15 10:30:00' into '2024-07-15'.
  const [fields, setFields] = useState<BatchFields>({
    lotCode: textOf(batch.lot_code),
    purchaseDate: textOf(batch.purchase_date).slice(0, 10),
    expirationDate: textOf(batch.expiration_date).slice(0, 10),
    unitCost: numberOf(batch.cost),
    notes: textOf(batch.notes),
  })
  return (
    <Dialog
      title={`Editar lote • ${batch.lot_code || batch.id}`}
      wide
      busy={busy}
      onClose={onClose}
      onKeyDown={leadThroughForm}
      onSubmit={() => onSave(fields)}
      actions={
        <DialogActions busy={busy && 'Salvando...'} onCancel={onClose}>
          Salvar lote
        </DialogActions>
      }
    >
      <div className="fields">
        <Head title="Dados do lote" below="A quantidade movimentada e o saldo permanecem protegidos." />
        <BatchControls value={fields} onChange={setFields} stored />
      </div>
    </Dialog>
  )
}

function BatchControls({
  value,
  onChange,
  stored,
}: {
  value: BatchFields
  onChange(fields: BatchFields): void
  /** A lot that is there already has a code, and may have much to say. */
  stored?: boolean
}) {
  // A capitalised name lets JSX use the chosen tag. `stored` is fixed for each caller, so the
  // element is not swapped while somebody types.
  const Notes = stored ? 'textarea' : 'input'
  // Lays one change over the current value: `{ unitCost: 2.5 }` leaves the other four fields as
  // they were. A cleared cost arrives as 0.
  const set = (change: Partial<BatchFields>) => onChange({ ...value, ...change })
  return (
    <>
      <Field label="Código do lote">
        <input
          className="input"
          required={stored}
          placeholder="Ex.: L2407-A"
          value={value.lotCode}
          onChange={event => set({ lotCode: event.target.value })}
        />
      </Field>
      <Field label="Data da compra">
        <input
          className="input"
          type="date"
          value={value.purchaseDate}
          onChange={event => set({ purchaseDate: event.target.value })}
        />
      </Field>
      <Field label="Data de validade">
        <input
          className="input"
          type="date"
          value={value.expirationDate}
          onChange={event => set({ expirationDate: event.target.value })}
        />
      </Field>
      <Field label="Custo unitário">
        <MoneyInput
          ariaLabel="Custo unitário"
          decimals={4}
          value={value.unitCost}
          onValueChange={unitCost => set({ unitCost: unitCost ?? 0 })}
        />
      </Field>
      <Field label="Observação">
        <Notes
          className="input"
          placeholder="Nota, fornecedor ou condição"
          value={value.notes}
          onChange={event => set({ notes: event.target.value })}
        />
      </Field>
    </>
  )
}
