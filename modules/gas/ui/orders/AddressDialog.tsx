/*
 * Edits the customer data and the note of an order already placed. The fields start from the order
 * as it was on opening and live in local state until saved. Saving goes through screen.step, which
 * compares the order's present data with what was opened, closes the dialog on success and leaves
 * it open with the typed text on failure.
 */
import { useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { Dialog, DialogActions } from '../../../../ui/shell/kit/dialogs/Dialog'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { leadThroughForm } from '../../../../ui/shell/kit/fields/next-field'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { CustomerFields } from '../customers/CustomerFields'
import type { Deliveries } from '../frame/use-deliveries'
import type { Order } from './order'

/** Another address or a note, also for an order that is on the road. */
export function AddressDialog({ screen, order }: { screen: Deliveries; order: Order }) {
  const { busy, failure, closeLayer } = screen
  // Held fast on purpose: the order prop can change when the list is read again, but the
  // comparison must be with what the user saw when typing began.
  const [opened] = useState(order)
  const [customer, setCustomer] = useState(order.customer)
  const [notes, setNotes] = useState(order.notes)

  const save = () =>
    screen.step('address', opened, {
      // Only these two count. If the order went from version 3 to 4 by a change of status, 4 is
      // sent; if its note changed, 3 is sent, which it no longer has.
      looksAt: ({ customer, notes }) => [customer, notes],
      send: version => rendererApi.invoke('gas:updateDelivery', { id: opened.id, version, customer, notes }),
      told: () => 'Dados atualizados. Reimprima a via da entrega e informe o entregador.',
    })

  return (
    <Dialog
      title="Atualizar dados da entrega"
      wide
      busy={busy !== ''}
      onClose={closeLayer}
      onSubmit={save}
      onKeyDown={leadThroughForm}
      actions={
        <DialogActions busy={busy === 'address'} cancelLabel="Voltar" onCancel={closeLayer}>
          Salvar dados da entrega
        </DialogActions>
      }
    >
      <div className="fields delivery-address">
        <CustomerFields value={customer} onChange={setCustomer} />
        <Field label="Observações para a entrega" full>
          <textarea
            className="input"
            rows={2}
            maxLength={1000}
            value={notes}
            onChange={event => setNotes(event.target.value)}
          />
        </Field>
      </div>
      <Notice type="error">{failure.of === 'address' && failure.message}</Notice>
    </Dialog>
  )
}
