/*
 * Lets an owner or administrator settle, discount or cancel one installment with a PIN and a
 * reason. The chosen action decides which extra fields are shown. Action, discount and date live
 * in state, while the other fields are read from the form on submit. All of it goes out as one
 * request, and its answer is turned into a notice before the parent is told that it is done.
 */
import { useState } from 'react'
import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import type { BookletAdminRequest } from '../../../main/credit/booklet/types'
import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import { digitsIn, PinField } from '../../cash/form/PinField'
import { Check } from '../../shell/kit/choices/Check'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { formatIsoDate, todayLocal } from '../../shell/words/dates'
import { receiptMethods } from '../dialogs/receiving/methods'
import { balanceOf } from '../dialogs/use-debt'
import { customerOf, placeOf } from '../list/installment'
import { outdatedCodesText } from '../receipt/receipt'

type Action = BookletAdminRequest['action']
/**
 * The order here is the order in the select. Taking the type from the request keeps a name the
 * main process does not know from compiling.
 */
const actions: readonly [Action, string][] = [
  ['mark_paid', 'Marcar saldo como pago'],
  ['discount', 'Conceder desconto na parcela'],
  ['cancel', 'Cancelar parcela sem recebimentos'],
]

/** One page of a booklet: settled, made cheaper or taken out by hand. */
export function BookletAdminDialog({
  row,
  onClose,
  onDone,
}: {
  row: CreditSummaryRow
  onClose(): void
  onDone(): void
}) {
  const [action, choose] = useState<Action>('mark_paid')
  // Null is an empty field. Both null and 0 show the refusal under the input, and null is sent as
  // 0.
  const [discount, setDiscount] = useState<number | null>(null)
  // The function itself is passed, so React calls it once, on mount. The date input's upper limit
  // is worked out at each render instead, and so moves on if the dialog stays open past midnight.
  const [paymentDate, setPaymentDate] = useState(todayLocal)
  // Runs only when the request was answered. A refusal lands in confirm.error, which is shown at
  // the PIN and in the notice, and the dialog stays open with what was typed. The answer's shape
  // differs by action, hence the "in" checks before printError and outdatedCodes are read.
  const confirm = useAction('credit:booklet:admin', answer => {
    const { message, type } = doneMessage(
      action,
      paymentDate,
      discount ?? 0,
      'printError' in answer ? answer.printError : '',
    )
    // Outdated codes turn any outcome into a warning, even a plain success, and the longer text
    // stays 12 seconds instead of 8. With 0 codes the message keeps its own type.
    const codes = 'outdatedCodes' in answer ? answer.outdatedCodes : 0
    if (codes) notify(`${message} ${outdatedCodesText(codes)}`, 'warning', 12_000)
    else notify(message, type, 8000)
    onDone()
  })

  // The payment method and the print box are on the form only for mark_paid. For the other actions
  // values.get finds null and values.has gives false, so no receipt is asked for.
  return (
    <Dialog
      title={`Administrar parcela ${placeOf(row)}`}
      wide
      busy={confirm.busy}
      onClose={onClose}
      onSubmit={values =>
        confirm({
          installmentId: row.installment_id,
          action,
          discount: discount ?? 0,
          paymentDate,
          paymentMethod: textOf(values.get('paymentMethod')),
          printReceipt: values.has('print'),
          reason: textOf(values.get('reason')),
          pin: digitsIn(values, 'pin'),
        })
      }
      actions={
        <DialogActions busy={confirm.busy} danger={action === 'cancel'} cancelLabel="Voltar" onCancel={onClose}>
          Confirmar ação
        </DialogActions>
      }
    >
      <p>
        <b>Ação administrativa auditada</b>
        <br />O caixa recebe valor somente ao marcar a parcela como paga.
      </p>
      <Field label="Ação" hint={`${customerOf(row)} • saldo desta parcela: ${currency(balanceOf(row))}`}>
        <select className="input" value={action} onChange={event => choose(event.target.value as Action)}>
          {actions.map(([value, label]) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </select>
      </Field>
      {action === 'discount' && (
        <Field label="Valor do desconto">
          <MoneyInput
            ariaLabel="Valor do desconto"
            value={discount}
            refusal={discount && discount > 0 ? '' : 'Informe um valor maior que zero.'}
            onValueChange={setDiscount}
          />
        </Field>
      )}
      {action === 'mark_paid' && (
        <div className="fields">
          <Field label="Data da baixa">
            <input
              className="input"
              type="date"
              required
              max={todayLocal()}
              value={paymentDate}
              onChange={event => setPaymentDate(event.target.value)}
            />
          </Field>
          <Field label="Forma de pagamento">
            <select className="input" name="paymentMethod">
              {receiptMethods.map(({ name }) => (
                <option key={name}>{name}</option>
              ))}
            </select>
          </Field>
        </div>
      )}
      <Field label="Motivo / observação">
        <textarea
          className="input"
          name="reason"
          rows={2}
          required
          maxLength={1000}
          placeholder="Informe quem autorizou e o motivo da ação"
        />
      </Field>
      {action === 'mark_paid' && <Check name="print">Imprimir recibo da baixa</Check>}
      <PinField name="pin" label="PIN do proprietário ou administrador" refusal={confirm.error} />
      <Notice type="error">{confirm.error}</Notice>
    </Dialog>
  )
}

/**
 * Words the outcome by action. Only a failed print sets a type; the other results leave it
 * undefined, and notify falls back to its own default.
 */
function doneMessage(action: Action, paymentDate: string, discount: number, printError: string) {
  if (action === 'cancel')
    return { message: 'Parcela cancelada com auditoria; recebimentos anteriores foram preservados.' }
  if (action === 'discount') return { message: `Desconto de ${currency(discount)} aplicado com auditoria.` }
  // The payment stands even if its receipt did not print, so the failure is added after the
  // success. With the print error "Sem papel" the text ends in "A impressão falhou: Sem papel" and
  // becomes a warning.
  const paid = `Parcela baixada em ${formatIsoDate(paymentDate)}; o valor entrou no caixa nessa data.`
  return printError
    ? { message: `${paid} A impressão falhou: ${printError}`, type: 'warning' as const }
    : { message: paid }
}
