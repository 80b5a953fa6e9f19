/*
 * Applies one set of values to many list items in a single request. The figures live in React
 * state, while the supplier and note that are sent come from the form's FormData; their state
 * copies serve just the summary of changes on the submit step. Saving passes the ids and the four
 * values to the main process, hands the returned list to onDone and then notifies. If the request
 * rejects, neither of those two steps runs and the dialog is not closed from here.
 */
import { useState } from 'react'
import type { PurchaseListData, PurchaseListRow } from '../../../main/stock/purchase-list/types'
import { rendererApi } from '../../shell/client'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { numberText } from '../../shell/kit/fields/number-text'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { bulkStep } from '../../shell/words/bulk-step'
import { SupplierField } from '../suppliers/SupplierField'

/** The same quantity, cost, supplier or note for many items. */
export function BulkEditDialog({
  items,
  onClose,
  onDone,
}: {
  items: readonly PurchaseListRow[]
  onClose(): void
  onDone(list: PurchaseListData): void
}) {
  // Null means the field was left blank, which is different from a typed 0: save sends null as ''
  // and 0 as 0.
  const [quantity, setQuantity] = useState<number | null>(null)
  const [unitCost, setUnitCost] = useState<number | null>(null)
  // Holds the supplier's name for the summary, not its id. A chosen value with no supplier record
  // behind it reads 'Sem fornecedor', and an empty id gives '', so the entry drops out of changes.
  const [supplier, setSupplier] = useState('')
  const [note, setNote] = useState('')
  const { busy, run, failure } = useRun()
  // Pairs of label and text in the order of the fields. Null is turned into '' before formatting,
  // so a figure of 0 still goes through numberText or moneyText instead of being taken for blank.
  const typed: [name: string, value: string][] = [
    ['Quantidade', quantity === null ? '' : numberText(quantity, 6)],
    ['Custo unitário', unitCost === null ? '' : moneyText(unitCost, 4)],
    ['Fornecedor', supplier],
    ['Observação', note],
  ]
  // With a quantity of 5 and the other fields blank, just the 'Quantidade' pair is left for
  // bulkStep to show.
  const changes = typed.filter(([, value]) => value)
  const save = (values: FormData) =>
    run('edit', async () => {
      // The values were gathered before run begins, which matters because the fieldset is disabled
      // while busy and disabled controls are left out of FormData. A missing name gives ''.
      const text = (name: string) => String(values.get(name) ?? '')
      onDone(
        await rendererApi.invoke('purchase-list:update-bulk', {
          listIds: items.map(({ list_id }) => list_id),
          quantity: quantity ?? '',
          unitCost: unitCost ?? '',
          supplierId: text('supplier'),
          note: text('note'),
        }),
      )
      notify(`${items.length} item(ns) atualizado(s) em massa`)
    })
  return (
    <Dialog
      title={`Editar ${items.length} item(ns) da lista`}
      wide
      busy={!!busy}
      onClose={onClose}
      onSubmit={save}
      actions={
        <DialogActions busy={busy && 'Salvando...'} onCancel={onClose}>
          {bulkStep(changes, `${items.length} item(ns)`)}
        </DialogActions>
      }
    >
      <Notice of={{ error: failure.message }} />
      <fieldset className="fields" disabled={!!busy}>
        <Head
          title="Alteração em massa"
          below="Preencha somente os campos que deseja aplicar a todos os itens selecionados."
        />
        <Field label="Quantidade de cada item">
          <NumberInput
            ariaLabel="Quantidade de cada item"
            placeholder="Manter atual"
            value={quantity}
            onValueChange={setQuantity}
          />
        </Field>
        <Field label="Custo unitário">
          <MoneyInput
            ariaLabel="Custo unitário"
            placeholder="Manter atual"
            decimals={4}
            value={unitCost}
            onValueChange={setUnitCost}
          />
        </Field>
        <SupplierField
          name="supplier"
          emptyLabel="Manter atual"
          allowNone
          onChange={(id, supplier) => setSupplier(id && (supplier?.name ?? 'Sem fornecedor'))}
        />
        <Field label="Observação">
          <input
            className="input"
            name="note"
            maxLength={500}
            autoComplete="off"
            placeholder="Opcional"
            onChange={event => setNote(event.target.value.trim())}
          />
        </Field>
      </fieldset>
    </Dialog>
  )
}
