/*
 * Records the arrival of one item, in full or in part. Quantity, cost and size are held in state
 * because the preview of the new stock and the total on the submit button follow them; the
 * remaining fields are read from the form on submit. The request carries an id drawn from its own
 * contents, so that a retry can be recognized. The receipt goes to onDone, and the screen closes
 * the dialog and takes the data.
 */
import { useState } from 'react'
import { currency } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import type { PurchaseListReceipt, PurchaseListRow, PurchaseSize } from '../../../main/stock/purchase-list/types'
import { CashForm496 } from '../../cash/form/CashForm496'
import { rendererApi } from '../../shell/client'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { SupplierField } from '../suppliers/SupplierField'
import { leadThroughArrival } from './lead-on'
import { SizeField } from './SizeField'
import { useArrival } from './use-arrival'
import { amountOf } from './view'

/** One item was bought: how much of it arrived, and what the stock becomes. */
export function ReceiveDialog({
  item,
  requestIdOf,
  onClose,
  onDone,
}: {
  /**
   * A snapshot from the moment of opening, which also seeds the state below. Other figures in it
   * later would not change quantity or cost, as useState reads its initial value just once.
   */
  item: PurchaseListRow
  /** Known to the list: after a lost answer this dialog may be closed and opened again. */
  requestIdOf(arrival: object): string
  onClose(): void
  onDone(receipt: PurchaseListReceipt): void
}) {
  const { today, run, busy, failure } = useArrival()
  // Starts with all that is pending, so a full delivery needs no typing; a smaller figure records
  // a partial one.
  const [quantity, setQuantity] = useState(item.pending_quantity)
  // Takes the first cost that isn't 0 or null: a unit_cost of 0 and a cost of 8.4 start the field
  // at 8.4. A cleared field is null and counts as 0 in both the total and the request.
  const [unitCost, setUnitCost] = useState<number | null>(item.unit_cost || item.cost || 0)
  // Undefined until SizeField reports a choice, and for items without variants throughout.
  const [size, setSize] = useState<PurchaseSize>()

  // For an item with variants the preview counts from the chosen size, not from the whole product,
  // and from 0 while none is chosen. With a size that has 4 in stock and 3 arriving, it shows 7.
  const stock = item.requires_variant ? (size?.stock ?? 0) : item.stock
  const receive = (values: FormData) =>
    run(async () => {
      // Reads fields by their name attribute, so those names and the calls below must stay in
      // step. A missing field gives ''.
      const text = (name: string) => String(values.get(name) ?? '')
      // The chosen size goes before the item's own variant_id, and 0 is sent when there is
      // neither. An empty supplier field falls back to the item's supplier. These contents also
      // feed the request id, so changing any of them makes a different arrival.
      const arrival = {
        listId: item.list_id,
        quantity,
        variantId: size?.id ?? item.variant_id ?? 0,
        lotCode: text('lot'),
        purchaseDate: text('bought'),
        expirationDate: text('expires'),
        supplierId: text('supplier') || item.supplier_id,
        unitCost: unitCost ?? 0,
        note: text('note'),
      }
      // The same arrival again is the same one, unless the list shows by now that the first has come.
      const requestId = requestIdOf({ ...arrival, received: item.received_quantity })
      // If the call rejects, onDone is not reached, so the typed values stay in place for another
      // try.
      onDone(await rendererApi.invoke('purchase-list:receive', { ...arrival, requestId }))
    })

  // The submit hint multiplies the figures as typed: 3 units at 2.5 come to 7.5. The stock preview
  // rounds its sum to 6 places, the precision of the quantity field, because adding 0.1 and 0.2 in
  // floating point gives 0.30000000000000004.
  return (
    <CashForm496
      title={`Comprei • ${item.name}`}
      busy={!!busy}
      onClose={onClose}
      onSubmit={receive}
      onKeyDownCapture={leadThroughArrival}
      submit={{
        busy: busy && 'Atualizando estoque…',
        hint: `${amountOf(quantity, item)} • ${currency(quantity * (unitCost ?? 0))}`,
        children: 'Confirmar compra e atualizar estoque',
      }}
      entry={
        <>
          {item.requires_variant && (
            <SizeField label="Tamanho / cor comprado" variants={item.variants} unit={item.unit} onChange={setSize} />
          )}
          <Field label={`Quantidade comprada (${item.unit})`}>
            <NumberInput
              large
              required
              ariaLabel={`Quantidade comprada (${item.unit})`}
              decimals={6}
              value={quantity}
              onValueChange={setQuantity}
            />
          </Field>
          <Field label="Custo unitário">
            <MoneyInput
              ariaLabel="Custo unitário"
              aria-required
              decimals={4}
              value={unitCost}
              onValueChange={setUnitCost}
            />
          </Field>
          <div className="stock-after">
            <p>
              <small>ESTOQUE ATUAL</small>
              {amountOf(stock, item)}
            </p>
            <p>
              <small>ENTRADA</small>+ {amountOf(quantity, item)}
            </p>
            <p>
              <small>APÓS CONFIRMAR</small>
              <b>{amountOf(decimals(stock + quantity, 6), item)}</b>
            </p>
          </div>
        </>
      }
    >
      <Notice of={{ error: failure.message }} />
      <Head
        title="Confira o estoque antes de confirmar"
        below={
          item.shared_stock
            ? `Entrada na unidade-base (${item.unit}). As apresentações compartilham este estoque.`
            : 'A quantidade recebida será somada somente ao produto ou tamanho/cor indicado.'
        }
      />
      <fieldset className="fields" disabled={!!busy}>
        <SupplierField name="supplier" defaultValue={item.supplier_id} />
        <Field label="Data da compra">
          <input className="input" type="date" name="bought" defaultValue={today} />
        </Field>
        <Field label="Validade">
          <input className="input" type="date" name="expires" />
        </Field>
        <Field label="Lote">
          <input className="input" name="lot" maxLength={100} autoComplete="off" placeholder="Ex.: NF123-L1" />
        </Field>
        <Field label="Observação">
          <input className="input" name="note" maxLength={500} autoComplete="off" />
        </Field>
      </fieldset>
    </CashForm496>
  )
}
