/*
 * Records a payment, the end of a delivery or both, depending on `completes` and on whether the
 * order is paid. For an unpaid order, method, amount and a tick are asked for, and the tick is
 * needed before anything is sent. A paid one skips all that and can be confirmed at once. Sending
 * runs through `screen.step`, which gets the fields to look at, the request and the words for
 * success.
 */
import { useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { Check } from '../../../../ui/shell/kit/choices/Check'
import { Dialog, DialogActions } from '../../../../ui/shell/kit/dialogs/Dialog'
import { ChoiceField } from '../../../../ui/shell/kit/fields/ChoiceField'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { MoneyInput, type TypedAmount } from '../../../../ui/shell/kit/fields/MoneyInput'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Total } from '../../../../ui/shell/kit/figures/Total'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import type { Deliveries } from '../frame/use-deliveries'
import { isPaid, methodCodeOf, type Order } from './order'

/** The driver is back, or the customer has paid before: what was received, seen by somebody. */
export function ReceiveDialog({ screen, order, completes }: { screen: Deliveries; order: Order; completes: boolean }) {
  // `failure` is shared by the steps of the screen, so the notice at the bottom shows it only if
  // it belongs to 'receive'.
  const { busy, failure, closeLayer } = screen
  const methods = screen.found?.methods ?? []
  // Worked out once when the dialog opens; later changes to `methods` do not override what has
  // been picked.
  const [methodCode, setMethod] = useState(() => methodCodeOf(order, methods))
  // Starts with the note the customer wants change for, or the total if there is none, turned from
  // cents into reais: 10000 gives 100, and without it a total of 7350 gives 73.5.
  const [received, setReceived] = useState<TypedAmount>((order.change_for_cents || order.total_cents) / 100)
  // What was confirmed is this sum: another one has to be looked at again.
  const [confirmed, setConfirmed] = useState(0)
  const paid = isPaid(order)
  // With 8000 confirmed and the order now at 8500 the two differ, so the tick disappears and the
  // button is disabled again. A paid order needs no tick.
  const isConfirmed = paid || confirmed === order.total_cents
  // Decides only whether the amount field is shown. `received` keeps its value while hidden and
  // goes along with the request for other methods too.
  const isCash = methods.find(({ code }) => code === methodCode)?.kind === 'cash'

  const receive = () =>
    screen.step('receive', order, {
      // The confirmation rests on these three: where the order stands, whether a sale exists and
      // how much is due. Address and notes are not among them.
      looksAt: ({ status, sale_id, total_cents }) => [status, sale_id, total_cents],
      send: version =>
        rendererApi.invoke('gas:receive', {
          id: order.id,
          version,
          methodCode,
          receivedAmount: received,
          confirmed: isConfirmed,
          completeDelivery: completes,
        }),
      // Goes by the status in the answer and not by `completes`, so the message tells what the
      // order has become.
      told: ({ status }) =>
        status === 'delivered' ? 'Entrega concluída e pagamento confirmado.' : 'Pagamento registrado no caixa.',
    })

  return (
    <Dialog
      title={completes ? 'Confirmar entrega e recebimento' : 'Receber pagamento'}
      className="delivery-dialog"
      busy={busy !== ''}
      // Without a payment to ask about, Enter completes what the key before it began.
      initialFocus={paid ? '[type="submit"]' : undefined}
      onClose={closeLayer}
      onSubmit={() => {
        // Tested here as well as on the button, so the form itself does not send without a
        // confirmation.
        if (isConfirmed) receive()
      }}
      actions={
        <DialogActions
          busy={busy === 'receive' && 'Confirmando…'}
          cancelLabel="Voltar"
          onCancel={closeLayer}
          disabled={!isConfirmed}
        >
          {completes ? 'Confirmar entrega' : 'Confirmar recebimento'}
        </DialogActions>
      }
    >
      <Head
        above={`${order.number} · ${order.customer.name}`}
        title={paid ? 'Já pago — não cobrar novamente' : 'A receber'}
      />
      {paid ? (
        <p>Este pedido já tem uma venda vinculada. A confirmação registra apenas a entrega.</p>
      ) : (
        <>
          <Total of={order.total_cents / 100} />
          <ChoiceField
            label="Forma de pagamento recebida"
            value={methodCode}
            choices={methods.map(({ code, name }) => [code, name])}
            onChange={code => {
              // The tick covers the method too, so it is withdrawn when another one is picked.
              setMethod(code)
              setConfirmed(0)
            }}
          />
          {isCash && (
            <Field label="Valor entregue pelo cliente (R$)">
              <MoneyInput
                ariaLabel="Valor entregue pelo cliente (R$)"
                value={received}
                onValueChange={amount => {
                  // Likewise for the amount: whoever corrects it has to tick again.
                  setReceived(amount)
                  setConfirmed(0)
                }}
              />
            </Field>
          )}
          <Check checked={confirmed === order.total_cents} onChange={on => setConfirmed(on ? order.total_cents : 0)}>
            Confirmo que o pagamento foi recebido.
          </Check>
          <p className="remark">
            Confira o dinheiro, o crédito do Pix ou a aprovação na maquininha antes de confirmar. É necessário ter um
            caixa aberto.
          </p>
        </>
      )}
      <Notice type="error">{failure.of === 'receive' && failure.message}</Notice>
    </Dialog>
  )
}
