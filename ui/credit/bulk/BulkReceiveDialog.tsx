/*
 * Takes money for several ticked installments in one go, each with its own amount. Edited amounts
 * are held in state, while date, method, note, print choice and PIN are read from the form on
 * submit; paymentsOf joins the amounts with the rows, and the whole goes out as one
 * 'credit:bulk-receive' request. An answer leads to a notice and then to onDone with a receipt; no
 * answer leads to onFailed, and the typed amounts stay in state for another try.
 */
import { type KeyboardEvent, useState } from 'react'
import { textOf } from '../../../common/fields'
import { currency, roundCurrency } from '../../../common/money'
import type { ResultOf } from '../../../main/program/channels'
import { digitsIn } from '../../cash/form/PinField'
import { Check } from '../../shell/kit/choices/Check'
import { Setting } from '../../shell/kit/choices/Setting'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { formatIsoDate, todayLocal } from '../../shell/words/dates'
import { receiptMethods } from '../dialogs/receiving/methods'
import { balanceOf } from '../dialogs/use-debt'
import { customerOf, isOver, placeOf } from '../list/installment'
import type { Receipt } from '../receipt/receipt'
import { BulkDialog, type BulkProps } from './BulkDialog'
import { type Amounts, amountFor, paymentsOf, receivedMessage, refusalOf } from './receipts'

/** Money for several installments, each with its own amount and receipt. */
export function BulkReceiveDialog({
  rows,
  dueDays,
  onFailed,
  onClose,
  onDone,
}: Omit<BulkProps, 'onDone'> & {
  /**
   * Days from today until the rest of a partial payment falls due. paymentsOf turns undefined or 0
   * into 30 and lifts a negative number to 1.
   */
  dueDays: number | undefined
  /** Somebody else may have changed them: what was typed stays, what is owed is read again. */
  onFailed(): void
  /** With the last payment. */
  onDone(receipt: Receipt): void
}) {
  // Holds an entry just for installments whose amount was edited. An untouched one has no key, so
  // amountFor keeps following its balance; a null is still a key, so an emptied field is not
  // filled with the balance again.
  const [typed, type] = useState<Amounts>({})
  // Fields, total and payload all work from this list, so what is shown and what is sent cover the
  // same installments.
  const due = rows.filter(row => !isOver(row))
  const receive = useAction('credit:bulk-receive', (answer: ResultOf<'credit:bulk-receive'>) => {
    // One answer can be mixed: some installments refused, others received, or received with a
    // receipt that failed to print. Each of these turns the notice into a warning.
    const failed = answer.errors.length > 0 || answer.receipts.some(({ printError }) => printError)
    notify(receivedMessage(answer, rows), failed ? 'warning' : 'success', failed ? 12_000 : undefined)
    // Several receipts may come back, but onDone takes one: the last in the order of the answer.
    // The fields after the spread win over those of the receipt itself.
    const last = answer.receipts.at(-1)!
    const row = rows.find(({ installment_id }) => installment_id === last.installmentId)
    onDone({ ...last, historical: true, customerName: customerOf(row ?? {}) })
  })

  const submit = async (values: FormData) => {
    // The payments are built at the moment of submitting, from the balances then on screen. An
    // unticked checkbox is absent from FormData, so has('print') is the whole test.
    const answer = await receive({
      payments: paymentsOf(due, typed, todayLocal(), dueDays),
      paymentDate: textOf(values.get('paymentDate')),
      paymentMethod: textOf(values.get('paymentMethod')),
      note: textOf(values.get('note')),
      printReceipt: values.has('print'),
      pin: digitsIn(values, 'pin'),
    })
    // Nothing is reset here. When newer rows come in, edited amounts stay and untouched ones show
    // the new balance.
    if (!answer) onFailed()
  }

  // With nothing left to receive, the dialog gets a refusal text and onSubmit stops before the
  // request, so an empty list of payments is not sent. The total is rounded after adding up,
  // because sums such as 0.1 + 0.2 are not exact in floating point.
  return (
    <BulkDialog
      verb="Receber"
      rows={rows}
      note={[
        'O valor entra no dia do recebimento',
        'A venda fiada continua como dívida até esta baixa. Total e parcial geram recibo e movimento financeiro na data escolhida.',
      ]}
      submit="Confirmar recebimentos"
      by={receive}
      refusal={due.length ? '' : 'As parcelas selecionadas já estão pagas.'}
      onClose={onClose}
      onSubmit={values => due.length > 0 && submit(values)}
    >
      <Head
        above="BAIXA INDIVIDUAL POR PARCELA"
        title="Escolha exatamente quanto receber de cada parcela"
        below="O saldo completo já vem preenchido. Para receber parcialmente, troque somente o valor daquela parcela."
      />
      <section className="amounts">
        {due.map(row => {
          // An emptied amount is null: refusalOf answers it with a text, and the total below
          // counts it as 0.
          const amount = amountFor(row, typed)
          return (
            <Setting
              key={row.installment_id}
              title={customerOf(row)}
              hint={`Parcela ${placeOf(row)} • saldo ${currency(balanceOf(row))} • ${formatIsoDate(row.due_date)}`}
            >
              <MoneyInput
                ariaLabel={`Receber agora de ${customerOf(row)}, parcela ${placeOf(row)}`}
                value={amount}
                refusal={refusalOf(row, amount)}
                onKeyDown={event => Object.hasOwn(typed, row.installment_id) && leadToNextAmount(event)}
                onValueChange={value => type(known => ({ ...known, [row.installment_id]: value }))}
              />
            </Setting>
          )
        })}
      </section>
      <dl className="bill">
        <Line name="Total recebido agora" strong>
          {moneyText(roundCurrency(due.reduce((sum, row) => sum + (amountFor(row, typed) ?? 0), 0)))}
        </Line>
      </dl>
      <div className="fields">
        <Field label="Data do recebimento">
          <input
            className="input"
            name="paymentDate"
            type="date"
            required
            max={todayLocal()}
            defaultValue={todayLocal()}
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
      <Field label="Observação do recebimento">
        <input className="input" name="note" maxLength={1000} autoComplete="off" />
      </Field>
      <Check name="print">
        <span className="two">
          Imprimir os recibos
          <small className="quiet">
            Use com cuidado em seleções grandes: será gerado um recibo por parcela recebida.
          </small>
        </span>
      </Check>
    </BulkDialog>
  )
}

/** Whoever types what one installment gets has another amount for the next one; behind the last one comes the PIN. */
function leadToNextAmount(event: KeyboardEvent<HTMLInputElement>): void {
  const field = event.currentTarget
  // Every input inside .amounts counts as an amount, in document order, so another kind of input
  // placed there would join the path. Without such a parent the list is empty and nothing happens.
  const amounts = [...(field.closest('.amounts')?.querySelectorAll('input') ?? [])]
  // Of three fields the first leads to the second and the second to the third; behind the third
  // there is none, and Enter keeps its default.
  const next = amounts[amounts.indexOf(field) + 1]
  // Ctrl+Enter is left to others, and a key held down moves on by one field at most.
  if (!next || event.key !== 'Enter' || event.ctrlKey || event.repeat) return
  // Otherwise the browser would also do what Enter does by default, such as submitting the form,
  // with amounts still to be typed.
  event.preventDefault()
  next.focus()
}
