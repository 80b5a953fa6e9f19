import { useState } from 'react'
import { textOf } from '../../../common/fields'
import { digitsIn, PinField } from '../../cash/form/PinField'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { Notice } from '../../shell/kit/notices/Notice'
import { useAction } from '../../shell/request'
import type { CreditStatusDialogProps } from './props'
import { receiptMethods } from './receiving/methods'

const statuses = { open: 'Aguardando pagamento', paid: 'Pago', cancelled: 'Cancelado', delete: 'Excluir cobrança' }
type Status = keyof typeof statuses

const notes: Partial<Record<Status, string>> = {
  open: 'Se já houve baixa, esta ação estorna o recebimento local e reabre o saldo. O histórico permanece. Não realiza devolução de dinheiro pelo banco.',
  delete: 'Remove a cobrança selecionada. A venda e os valores já recebidos permanecem no histórico.',
}

export function CreditStatusDialog(props: CreditStatusDialogProps) {
  const { onClose, onDone } = props
  const ofQuote = props.quoteId !== undefined
  const [status, choose] = useState<Status>(props.status ?? 'open')
  // One for as long as the dialog stands, whatever is refused meanwhile.
  const [requestId] = useState(() => crypto.randomUUID())
  const changeDebt = useAction('credit:set-status', () => onDone())
  const changeQuote = useAction('quotes:status', onDone)
  const { busy, error } = ofQuote ? changeQuote : changeDebt

  function submit(values: FormData) {
    const reason = textOf(values.get('reason'))
    const how = {
      paymentMethod: textOf(values.get('paymentMethod')),
      reason,
      note: reason,
      pin: digitsIn(values, 'pin'),
      requestId,
    }
    if (props.quoteId === undefined)
      changeDebt({ creditSaleId: props.creditSaleId, installmentId: props.installmentId, status, ...how })
    else changeQuote({ id: props.quoteId, status: status === 'open' ? 'pending_payment' : status, ...how })
  }

  return (
    <Dialog
      title="Alterar status e recebimento"
      topLayer
      busy={busy}
      onClose={onClose}
      onSubmit={submit}
      actions={
        <DialogActions
          busy={busy && 'Atualizando…'}
          danger={status === 'delete'}
          cancelLabel="Voltar"
          onCancel={onClose}
        >
          Confirmar alteração
        </DialogActions>
      }
    >
      <p>A venda, a cobrança e o orçamento vinculado serão atualizados juntos.</p>
      <Field label="Status">
        <select
          className="input"
          // biome-ignore lint/a11y/noAutofocus: the status is what the dialog asks for.
          autoFocus
          disabled={busy}
          value={status}
          onChange={event => choose(event.target.value as Status)}
        >
          {Object.entries(statuses).map(
            ([value, label]) =>
              !(ofQuote && value === 'delete') && (
                <option key={value} value={value}>
                  {label}
                </option>
              ),
          )}
        </select>
      </Field>
      {status === 'paid' && (
        <Field label="Forma de recebimento">
          <select className="input" name="paymentMethod" required defaultValue="">
            <option value="">Escolha a forma</option>
            {receiptMethods.map(({ name }) => (
              <option key={name}>{name}</option>
            ))}
          </select>
        </Field>
      )}
      <Notice type={status === 'delete' ? 'warning' : 'info'}>{notes[status]}</Notice>
      <Field label="Motivo">
        <textarea className="input" name="reason" rows={2} required minLength={3} maxLength={1000} />
      </Field>
      <PinField name="pin" label="PIN do proprietário ou administrador" refusal={error} />
      <Notice type="error">{error}</Notice>
    </Dialog>
  )
}
