/*
 * Receives the pending quantity of several bought items with one shared purchase date, expiry
 * date, lot prefix and optional cost. The list in the body is there to be checked: its quantities
 * come from the rows and are not sent, as the request names the items by id. The answer goes to
 * onDone, which decides about closing and messages. A request that rejects does not reach onDone,
 * so the dialog stays as it is, and the failure from useArrival has its place in the notice.
 */
import { useState } from 'react'
import type { ResultOf } from '../../../main/program/channels'
import type { PurchaseListRow } from '../../../main/stock/purchase-list/types'
import { CashForm496 } from '../../cash/form/CashForm496'
import { rendererApi } from '../../shell/client'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { leadThroughArrival } from './lead-on'
import { useArrival } from './use-arrival'
import { amountOf } from './view'

/** Several items were bought: all that is pending of each goes into the stock, or nothing does. */
export function BulkReceiveDialog({
  items,
  onClose,
  onDone,
}: {
  /**
   * PurchaseListScreen opens this dialog with rows read after pending edits have settled, and
   * refuses the batch if one of them still needs a size or colour.
   */
  items: readonly PurchaseListRow[]
  onClose(): void
  onDone(receipt: ResultOf<'purchase-list:receive-bulk'>): void
}) {
  const { today, run, busy, failure } = useArrival()
  // Stays null while no common cost is typed and is sent as null, in keeping with the placeholder
  // that promises each item's own cost. A typed 0 is sent as 0.
  const [unitCost, setUnitCost] = useState<number | null>(null)
  const receive = (values: FormData) =>
    run(async () => {
      // Inputs are read by their name attribute, so renaming one without its text() call would
      // silently send ''. A blank expiry date goes out as '', while a lot prefix that was cleared
      // falls back to 'LOTE'.
      const text = (name: string) => String(values.get(name) ?? '')
      onDone(
        await rendererApi.invoke('purchase-list:receive-bulk', {
          listIds: items.map(({ list_id }) => list_id),
          unitCost,
          purchaseDate: text('bought'),
          expirationDate: text('expires'),
          lotPrefix: text('lot') || 'LOTE',
        }),
      )
    })
  // Each line shows stock, pending quantity and new_stock as the row brings them; nothing is added
  // up here. A row with 2, 5 and 7 reads 2 + 5 = 7, each in the item's own unit.
  return (
    <CashForm496
      title="Conferir compras selecionadas"
      busy={!!busy}
      onClose={onClose}
      onSubmit={receive}
      onKeyDownCapture={leadThroughArrival}
      submit={{
        busy: busy && 'Atualizando estoque…',
        hint: `${items.length} produto(s)`,
        children: 'Enviar para estoque',
      }}
      entry={
        <fieldset className="cash-card" disabled={!!busy}>
          <Field label="Data da compra">
            <input className="input" type="date" name="bought" defaultValue={today} />
          </Field>
          <Field label="Validade comum">
            <input className="input" type="date" name="expires" />
          </Field>
          <Field label="Prefixo do lote">
            <input className="input" name="lot" maxLength={100} autoComplete="off" defaultValue="LOTE" />
          </Field>
          <Field label="Custo comum (opcional)">
            <MoneyInput
              ariaLabel="Custo comum (opcional)"
              placeholder="O de cada item"
              decimals={4}
              value={unitCost}
              onValueChange={setUnitCost}
            />
          </Field>
        </fieldset>
      }
    >
      <Notice of={{ error: failure.message }} />
      <Head
        title={`${items.length} produto(s)`}
        below="Confira cada unidade e variação. Será recebida a quantidade pendente de cada item, sem misturar KG, metros e unidades."
      />
      <ul className="bill">
        {items.map(item => (
          <li key={item.list_id}>
            <span className="two">{item.name}</span>
            <span>
              {amountOf(item.stock, item)} + {amountOf(item.pending_quantity, item)} ={' '}
              <b>{amountOf(item.new_stock, item)}</b>
            </span>
          </li>
        ))}
      </ul>
    </CashForm496>
  )
}
