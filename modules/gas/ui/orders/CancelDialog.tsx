/*
 * Cancels an order once a reason and an administrator's PIN are given. The request runs through
 * screen.step, which closes the dialog on success; after a refusal it stays open with everything
 * typed. A refusal over the PIN is told at the PIN field, any other one in the notice below. For
 * an order with a sale, a separate request also tells what is to be given back.
 */
import { useEffect, useRef, useState } from 'react'
import { giveBackText } from '../../../../common/selling/money-back'
import { rendererApi } from '../../../../ui/shell/client'
import { Check } from '../../../../ui/shell/kit/choices/Check'
import { Dialog, DialogActions } from '../../../../ui/shell/kit/dialogs/Dialog'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { PinInput495 } from '../../../../ui/shell/kit/fields/PinInput495'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { useRequest } from '../../../../ui/shell/request'
import type { Deliveries } from '../frame/use-deliveries'
import { isPaid, type Order } from './order'

/** Calls an order off, with a reason and the PIN of somebody who may. */
export function CancelDialog({ screen, order }: { screen: Deliveries; order: Order }) {
  const { busy, failure, closeLayer } = screen
  const [reason, setReason] = useState('')
  const [pin, setPin] = useState('')
  // Asked only while the order is in transit; otherwise it goes out as false unless it was ticked
  // before.
  const [returned, setReturned] = useState(false)
  const pinField = useRef<HTMLInputElement>(null)
  // Failures are shared by the whole screen, so one left by another step must not show up here.
  const refused = failure.of === 'cancel' && failure
  // Decides where the message goes, so that it appears in one place and not in both.
  const asksPin = refused && refused.asks === 'pin'
  // Nobody mends hidden figures: what is typed takes their place.
  useEffect(() => {
    // Depends on refused as well as asksPin: after a second wrong PIN asksPin may still be true,
    // and only the new failure makes the effect run again.
    if (asksPin && refused) pinField.current?.select()
  }, [asksPin, refused])

  const cancel = () =>
    screen.step('cancel', order, {
      // Status and sale decide what a cancellation undoes. If the order was paid or sent out
      // meanwhile, the two lists differ and the version seen here goes along instead of the
      // present one; a changed note makes no difference.
      looksAt: ({ status, sale_id }) => [status, sale_id],
      // The version comes from step, not from order, since step may have found a newer one that is
      // alike in what matters.
      send: version => rendererApi.invoke('gas:cancel', { id: order.id, version, reason, pin, returned }),
      told: () => 'Entrega cancelada. Estoque e histórico atualizados.',
    })

  return (
    <Dialog
      title={`Cancelar ${order.number}`}
      className="delivery-dialog"
      busy={busy !== ''}
      onClose={closeLayer}
      onSubmit={cancel}
      actions={
        <DialogActions busy={busy === 'cancel'} cancelLabel="Voltar" onCancel={closeLayer} danger>
          Confirmar cancelamento
        </DialogActions>
      }
    >
      <Field label="Motivo do cancelamento">
        <textarea
          className="input"
          rows={2}
          required
          minLength={5}
          maxLength={500}
          value={reason}
          onChange={event => setReason(event.target.value)}
        />
      </Field>
      {order.status === 'in_transit' && (
        <Check checked={returned} onChange={setReturned}>
          Os produtos voltaram ao depósito.
        </Check>
      )}
      <p className="remark">
        {isPaid(order)
          ? 'Este pedido já foi pago. O cancelamento devolve o estoque e registra o estorno da venda no PDV. Confira a devolução do dinheiro ao cliente; o sistema não estorna a maquininha ou Pix externo.'
          : 'A reserva será liberada para novas vendas. Nenhum valor será lançado no caixa.'}
      </p>
      {order.sale_id && <ToGiveBack saleId={order.sale_id} />}
      <Field label="PIN do administrador" error={asksPin && refused.message}>
        <PinInput495
          ref={pinField}
          required
          autoComplete="one-time-code"
          value={pin}
          onChange={event => setPin(event.target.value)}
        />
      </Field>
      <Notice type="error">{refused && !asksPin && refused.message}</Notice>
    </Dialog>
  )
}

/** What the customer has paid, and how. Whatever stands against the cancellation is told when it is tried. */
function ToGiveBack({ saleId }: { saleId: number }) {
  // A component of its own, because a hook can't be called conditionally: it is mounted only for
  // an order with a sale, and so the preview is requested only then.
  const { data } = useRequest('sales:cancel-preview', { saleId })
  // Only data is read, so nothing is worded until the preview has arrived, and a failed preview
  // doesn't hold up the form.
  return <Notice type="warning">{data && giveBackText(data)}</Notice>
}
