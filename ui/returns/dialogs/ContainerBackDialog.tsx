/*
 * Records containers that a customer brings back, or closes the open balance when their product is
 * unavailable. `gone` steers the title, the fields and the quantity: the whole balance in that
 * case, otherwise the number typed. `submit` checks the quantity before anything is sent. The
 * message for `onDone` follows `orphanClosed` from the answer and not `gone`, so it tells what was
 * really done.
 */
import { useState } from 'react'
import { textOf } from '../../../common/fields'
import type { ListedReturnable } from '../../../main/returns/containers/list'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { leadThroughForm } from '../../shell/kit/fields/next-field'
import { Notice } from '../../shell/kit/notices/Notice'
import { useAction } from '../../shell/request'
import { formatQuantity3 } from '../../shell/words/formats'
import { newLocalId } from '../local-id'
import { AuthorizationPin } from './AuthorizationPin'
import type { ReturnsDialogProps } from './types'

/**
 * Stands in the note of an ordinary return from the start, and is also sent when the note comes
 * back empty.
 */
const usualNotes = 'Vasilhame devolvido pelo cliente.'

/** Bottles and crates come back. Where the shop no longer has such a product, nobody waits for them any more. */
export function ContainerBackDialog({ row, onClose, onDone }: ReturnsDialogProps & { row: ListedReturnable }) {
  const { quantity_remaining: left, return_product_name: name } = row
  const gone = row.product_unavailable === 1
  const unit = row.unit || 'UN'
  // Starts at the whole balance, so confirming at once gives everything back. The balance is taken
  // over only when the dialog opens: a row that changes later moves the limit in `submit`, not
  // this number.
  const [quantity, setQuantity] = useState(left)
  // The form's own complaint about the quantity, shown ahead of an error from the request. Each
  // submit sets it anew, so a quantity that fits clears it.
  const [outside, setOutside] = useState('')
  // One for the dialog: sent again after a lost answer, it is the same return.
  const [localUuid] = useState(newLocalId)
  const giveBack = useAction('returns:quick-return', answer =>
    onDone(
      answer.orphanClosed
        ? 'Pendência do produto excluído encerrada. Estoque, venda e pagamento não foram alterados.'
        : `${formatQuantity3(answer.detail.total_quantity)} ${unit} devolvido(s). O estoque de ${name} foi atualizado.`,
    ),
  )

  function submit(values: FormData) {
    const back = gone ? left : quantity
    // The small margin forgives binary fractions: against a balance of 0.3, a quantity of
    // 0.30000000000000004 still fits, while 0.31 does not. Zero and anything below it are refused.
    const fits = back > 0 && back <= left + 0.000001
    setOutside(fits ? '' : 'Informe uma quantidade dentro do saldo pendente.')
    if (!fits) return
    giveBack({
      returnableId: row.id,
      quantity: back,
      localUuid,
      notes: textOf(values.get('notes')) || usualNotes,
      pin: textOf(values.get('pin')),
    })
  }

  return (
    <Dialog
      title={`${gone ? 'Encerrar pendência' : 'Devolver'} ${name}`}
      className="long-title"
      busy={giveBack.busy}
      onClose={onClose}
      onKeyDown={leadThroughForm}
      onSubmit={submit}
      actions={
        <DialogActions busy={giveBack.busy && 'Registrando...'} onCancel={onClose}>
          {gone ? 'Remover da pendência' : 'Confirmar devolvido'}
        </DialogActions>
      }
    >
      <p className="two">
        <b>{row.customer_name}</b>
        <small className="quiet">
          Saldo: {formatQuantity3(left)} {unit}
        </small>
      </p>
      {gone ? (
        <Notice>
          O produto foi excluído. Esta ação remove todo o saldo da lista de pendências, preserva o histórico e não
          altera estoque, venda ou pagamento.
        </Notice>
      ) : (
        <Field label="Quantidade devolvida">
          <NumberInput
            ariaLabel="Quantidade devolvida"
            step={1}
            min={0}
            value={quantity}
            onValueChange={setQuantity}
            autoFocus
            // The note has its usual words already: what follows is the corner, and the next Enter confirms.
            onKeyDown={event => {
              // Ctrl+Enter passes untouched. For plain Enter the default has to be stopped, or the
              // browser could submit the form straight from this field.
              if (event.key !== 'Enter' || event.ctrlKey) return
              event.preventDefault()
              // The button is looked up through the field's own form. If there is no form or no
              // submit button in it, the focus simply stays where it is.
              event.currentTarget.form?.querySelector<HTMLElement>('[type="submit"]')?.focus()
            }}
          />
        </Field>
      )}
      <Field label="Observação">
        <textarea
          className="input"
          name="notes"
          rows={3}
          maxLength={1000}
          defaultValue={gone ? 'Produto do vasilhame excluído.' : usualNotes}
        />
      </Field>
      <AuthorizationPin label="PIN autorizado (se solicitado)" refusal={giveBack.asks && giveBack.error} />
      <Notice type="error">{outside || giveBack.error}</Notice>
    </Dialog>
  )
}
