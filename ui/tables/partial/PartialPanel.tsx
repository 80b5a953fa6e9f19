/*
 * Shows the window in which one guest pays a part of a table's bill, with the earlier parts as
 * tabs and the balance in the footer. The form comes in as a prop, while the account, the payment
 * rows and the order come from the till's state. Edits go back through the form functions, and
 * both the confirm button and Enter end in the same submit. Once a payment row is confirmed, the
 * methods and amounts are locked. If booking it was then refused, the way back is replaced by
 * giving the money back.
 */
import { Check } from 'lucide-react'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import { currency, roundCurrency } from '../../../common/money'
import { isLoggedOwnerAdmin } from '../../../common/people/roles'
import type { TablePartialSummary } from '../../../main/tables/types'
import { paymentProviderLabel } from '../../checkout/charge/methods'
import { ConfirmButton } from '../../checkout/dialog/ConfirmButton'
import { CartToCheck, Fold } from '../../checkout/dialog/SaleSummary'
import { isWorking } from '../../pos/payments/paying'
import { pos, usePos } from '../../pos/state'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { moneyText } from '../../shell/kit/fields/money-text'
import { notify } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import { useNow } from '../../shell/use-now'
import { openDurationLabel } from '../words'
import { CorrectionDialog } from './CorrectionDialog'
import { GiveBackDialog } from './GiveBackDialog'
import { Amounts, Methods } from './PartFields'
import { closeTablePartial, partialMethods, receivedRow, submitTablePartialPayment } from './pay'
import { changeForm, type PaidPart, setPartial, type TablePartialForm, usePartial } from './state'

/** Only who answers for the shop corrects what was received. */
function openTablePartialCorrection(row: PaidPart): void {
  // Checked at the press, so others get a message instead of a dialog they could not complete. The
  // dialog still asks for a PIN of its own.
  if (isLoggedOwnerAdmin(pos().operator)) setPartial({ correcting: row })
  else notify('Entre como proprietário ou administrador para corrigir um parcial.', 'error')
}

/** One of the guests pays a part, where the sale would be paid; the table stays open. */
export function PartialPanel({ form }: { form: TablePartialForm }) {
  const state = usePos()
  const { shortcuts } = useShell('shortcuts')
  const { correcting, refused } = usePartial()
  const [givingBack, setGivingBack] = useState(false)
  // Null until the account has been loaded, as can happen when a form is restored before its
  // table's account. The fallbacks to zero and to an empty list below cover that time.
  const account = state.tablePartialSummary as TablePartialSummary | null
  // While work is under way the window's close does nothing and the footer's buttons are off, so
  // the form cannot be left in the middle of a charge.
  const busy = isWorking(state)
  // True from the moment the money has come in until it is booked or given back. Earlier parts
  // cannot be opened for correction during that time either.
  const locked = receivedRow(state.paymentRows) !== undefined
  const methods = partialMethods()
  // Undefined while no method is chosen, since a fresh form starts with id 0, and also when the
  // chosen one is no longer offered. The confirm button stays off in both cases.
  const method = methods.find(({ id }) => id === form.methodId)
  const remaining = account?.remaining ?? 0
  // What the table owes after this part: 100 open and 30 typed leaves 70. Typing 120 shows nothing
  // left rather than a negative balance.
  const left = roundCurrency(Math.max(0, remaining - form.amount))
  // Copied first, because reverse changes an array in place and these rows belong to the shared
  // account.
  const paid = [...(account?.rows ?? [])].reverse()
  const { tableName, cart, customer } = state.draft
  const now = useNow(30_000)
  const opened = account?.table.opened_at
  // The name on the current order comes first, the one stored with the table stands in when that
  // is empty.
  const name = textOf(customer.name) || textOf(account?.table.customer_name)
  const panel = useRef<HTMLDivElement>(null)
  const cash = method?.kind === 'cash'

  // Where the next key belongs: what was handed over, else the next step.
  useEffect(() => {
    // The panel is just the middle of the window. The search starts from the enclosing modal so
    // that it also reaches the footer, where the confirm button sits.
    const dialog = panel.current?.closest('.modal')
    const next = dialog?.querySelector<HTMLElement>(cash ? '[data-received-amount] input' : '[data-checkout-confirm]')
    // With no method chosen the focus stays where it is, which after opening is the amount. Busy
    // is among the dependencies, so the focus is set again when the work ends.
    if (form.methodId && !busy) next?.focus({ preventScroll: true })
  }, [form.methodId, cash, busy])

  /** Enter leads from how much to who pays and how; from there on it is the next step, wherever it is pressed. */
  function onKeyDown(event: KeyboardEvent) {
    const target = event.target as Element
    // Enter keeps its own meaning in the notes, on a fold's heading and on buttons. The exception
    // is a button that is already pressed, such as the chosen method: pressing it again would
    // change nothing, so Enter moves on from there.
    if (event.key !== 'Enter' || target.closest('textarea, summary, button:not([aria-pressed="true"])')) return
    event.preventDefault()
    // The default is prevented before this check, so a key held down neither triggers the
    // browser's own action nor submits again and again.
    if (event.repeat) return
    // An empty amount is submitted too, on purpose of its message: reading the form then fails and
    // tells the operator to enter a value. Nothing is charged.
    if (method || !form.amount) return void submitTablePartialPayment()
    // Reached with an amount but no method. From the amount, Enter goes to the payer's name; from
    // anywhere else it goes to the first method that can be pressed.
    const next = target.closest('[data-part-amount]') ? '[name="payer"]' : '.menu button:enabled'
    panel.current?.querySelector<HTMLElement>(next)?.focus()
  }

  // The two dialogs are siblings of the window, not children. React passes events up the component
  // tree, so Enter in their PIN fields does not reach the handler above and submit the part.
  return (
    <>
      <Modal
        title="Receber parte"
        className="checkout extra-wide table-part"
        onClose={busy ? () => {} : closeTablePartial}
        initialFocus="[data-part-amount] input"
        onKeyDown={onKeyDown}
        footer={
          <>
            <div className="balance">
              <p className="two">
                <strong>{left > 0 ? `Depois faltam ${moneyText(left)}` : 'Depois não falta nada'}</strong>
                <small>A mesa continua aberta</small>
              </p>
              <p className="two">
                <small>CONTA</small>
                {moneyText(account?.subtotal ?? 0)}
              </p>
              <p className="two">
                <small>JÁ PAGO</small>
                {moneyText(account?.paid ?? 0)}
              </p>
              {locked && refused ? (
                <Button look="ghost" className="loss" disabled={busy} onClick={() => setGivingBack(true)}>
                  Devolver ao cliente
                </Button>
              ) : (
                <Button shortcut="Esc" disabled={busy} onClick={closeTablePartial}>
                  Voltar
                </Button>
              )}
            </div>
            <ConfirmButton
              label="Receber parte"
              amount={form.amount}
              busy={busy}
              disabled={!form.amount || !method}
              onConfirm={submitTablePartialPayment}
            />
          </>
        }
      >
        <div className="payment" ref={panel}>
          <fieldset className="tabs" aria-label="Partes do pagamento">
            {paid.map(row => (
              <button
                key={row.id}
                type="button"
                className="success"
                title="Corrigir ou cancelar (administrador)"
                disabled={busy || locked}
                onClick={() => openTablePartialCorrection(row)}
              >
                <Icon of={Check} />
                <span className="two">
                  {textOf(row.payer_name) || 'Parte paga'}
                  <small>
                    {textOf(row.method_name)} • {currency(row.amount)}
                  </small>
                </span>
              </button>
            ))}
            <button type="button" aria-current="step">
              {paid.length + 1}
              <span className="two">
                {form.payerName || 'Esta parte'}
                <small>
                  {method ? `${paymentProviderLabel(method)} • ` : ''}
                  {currency(form.amount)}
                </small>
              </span>
            </button>
          </fieldset>
          <div className="how">
            <div className="menu">
              <Methods chosen={form.methodId} fixed={busy || locked} keys={shortcuts} />
              <label className="field">
                <span className="caption">QUEM PAGA</span>
                <input
                  className="input"
                  name="payer"
                  value={form.payerName}
                  maxLength={80}
                  onChange={event => changeForm({ payerName: event.target.value })}
                />
              </label>
            </div>
            <Amounts form={form} remaining={remaining} cash={cash} fixed={busy || locked} />
          </div>
        </div>
        <aside className="summary" aria-label="Conta da mesa">
          <p className="two">
            <small className="quiet">
              {tableName}
              {opened && ` • há ${openDurationLabel(opened, now)}`}
            </small>
            <strong>{name || 'Conta da mesa'}</strong>
          </p>
          <CartToCheck cart={cart} />
          <Fold title="Observação desta parte">
            <textarea
              className="input"
              rows={2}
              maxLength={180}
              aria-label="Observação desta parte"
              value={form.notes}
              onChange={event => changeForm({ notes: event.target.value })}
            />
          </Fold>
        </aside>
      </Modal>
      {correcting && <CorrectionDialog row={correcting} />}
      {givingBack && <GiveBackDialog amount={form.amount} onClose={() => setGivingBack(false)} />}
    </>
  )
}
