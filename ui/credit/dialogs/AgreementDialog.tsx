/*
 * Edits what was agreed with a customer about one debt: next date, amount, number of installments,
 * note and reminder. The debt is loaded first and the form is mounted once it is there, because
 * the form takes its starting values from it a single time. On submit the two counts are compared
 * here, and the rest goes to 'credit:agreement:update'. The answer is passed to onDone, while an
 * error appears in the dialog.
 */
import { useState } from 'react'
import { textOf } from '../../../common/fields'
import { digitsIn, PinField } from '../../cash/form/PinField'
import { Check } from '../../shell/kit/choices/Check'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { todayLocal } from '../../shell/words/dates'
import type { AgreementDialogProps } from './props'
import { balanceOf, type Debt, useDebt } from './use-debt'

export function AgreementDialog(props: AgreementDialogProps) {
  const { data } = useDebt(props.creditSaleId, props.onClose)
  return data ? <Agreement {...props} debt={data} /> : null
}

/** What was agreed last, or what the next installment says. */
function known({ credit, installments }: Debt) {
  // The first installment with a balance, in the order they arrive; nothing is sorted here.
  const next = installments.find(installment => balanceOf(installment) > 0)
  // With || a saved 0 or empty text also gives way to the next source: an agreed amount of 0 and a
  // next installment of 50 start the field at 50, and with nothing open it starts at 0. The number
  // already paid is taken as it is.
  return {
    nextDueDate: credit.agreement_next_due_date || next?.due_date || todayLocal(),
    installmentAmount: credit.agreement_installment_amount || next?.amount || 0,
    totalInstallments: credit.agreement_total_installments || credit.installments || 1,
    paidInstallments: credit.agreement_paid_installments,
    note: credit.agreement_note || textOf(credit.note),
  }
}

function Agreement({ creditSaleId, debt, onClose, onDone }: AgreementDialogProps & { debt: Debt }) {
  // Worked out at the first render and then kept, so a debt that is read again does not change the
  // starting values under somebody's hands.
  const [before] = useState(() => known(debt))
  // Unlike the other fields this one is not read from the form on submit. Emptied it is null,
  // which is sent as 0.
  const [amount, setAmount] = useState<number | null>(before.installmentAmount)
  // Holds the message of the check made here; it is shown ahead of an error from saving.
  const [refusal, refuse] = useState('')
  const save = useAction('credit:agreement:update', answer => {
    notify('Acordo, parcelas e lembrete atualizados sem acrescentar juros.')
    onDone(answer)
  })

  function submit(values: FormData) {
    // Read by the names given to the two Count fields. A name that is not in the form gives null,
    // which Number turns into 0 without complaint.
    const [total, paid] = ['total', 'paid'].map(name => Number(values.get(name)))
    // Equal counts are refused as well: 12 in total with 12 paid leaves no installment to agree
    // on, while 12 with 11 passes. The limits of 240 and 239 leave room for that difference.
    const tooFew = total! <= paid!
    // Runs on a good try, too, so that an earlier message disappears before saving.
    refuse(tooFew ? 'O total de parcelas deve ser maior que as já pagas.' : '')
    if (tooFew) return
    save({
      creditSaleId,
      nextDueDate: textOf(values.get('nextDueDate')),
      installmentAmount: amount ?? 0,
      totalInstallments: total,
      paidInstallments: paid,
      note: textOf(values.get('note')),
      reminderEnabled: values.has('reminder'),
      pin: digitsIn(values, 'pin'),
    })
  }

  // The reminder starts ticked unless reminder_enabled is exactly 0, so a debt without a value
  // there gets one suggested.
  return (
    <Dialog
      title={`Editar acordo • ${debt.credit.customer_name}`}
      wide
      busy={save.busy}
      onClose={onClose}
      onSubmit={submit}
      actions={
        <DialogActions busy={save.busy && 'Salvando...'} onCancel={onClose}>
          Salvar acordo e lembrete
        </DialogActions>
      }
    >
      <p>
        <b>Dívida importada sem juros</b>
        <br />
        Defina a próxima data, a quantidade de parcelas e o combinado feito com o cliente. O saldo total não será
        aumentado.
      </p>
      <div className="fields">
        <Field label="Próximo pagamento">
          <input
            className="input"
            name="nextDueDate"
            type="date"
            required
            autoFocus
            defaultValue={before.nextDueDate}
          />
        </Field>
        <Field label="Valor combinado por parcela">
          <MoneyInput ariaLabel="Valor combinado por parcela" value={amount} onValueChange={setAmount} />
        </Field>
        <Count name="total" label="Total de parcelas" min={1} max={240} before={before.totalInstallments} />
        <Count name="paid" label="Parcelas já pagas" min={0} max={239} before={before.paidInstallments} />
      </div>
      <Field label="Como foi acordado">
        <textarea
          className="input"
          name="note"
          rows={2}
          maxLength={1500}
          placeholder="Ex.: 30 parcelas, todo dia 10, acertado diretamente com o cliente."
          defaultValue={before.note}
        />
      </Field>
      <Check name="reminder" defaultChecked={debt.credit.reminder_enabled !== 0}>
        <span className="two">
          Criar lembrete automático
          <small className="quiet">
            O PDV avisará na data do próximo pagamento e atualizará o lembrete depois de cada recebimento.
          </small>
        </span>
      </Check>
      <PinField name="pin" label="PIN administrativo" refusal={save.error} />
      <Notice type="error">{refusal || save.error}</Notice>
    </Dialog>
  )
}

type CountProps = { name: string; label: string; min: number; max: number; before: number }

function Count({ name, label, min, max, before }: CountProps) {
  // The given number is just the start. The count then lives here, and the form finds it under the
  // field's name on submit, so Agreement does not render again with each change.
  const [count, setCount] = useState(before)
  return (
    <Field label={label}>
      <NumberInput
        name={name}
        ariaLabel={label}
        min={min}
        max={max}
        decimals={0}
        value={count}
        onValueChange={setCount}
      />
    </Field>
  )
}
