import { Check, Wallet } from 'lucide-react'
import { type CSSProperties, type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import { currency, roundCurrency, toCents } from '../../../common/money'
import { isLoggedOwnerAdmin } from '../../../common/people/roles'
import { lineTotal } from '../../../common/pricing/totals'
import type { TablePartialSummary } from '../../../main/tables/types'
import { paymentProviderLabel } from '../../checkout/charge/methods'
import { ConfirmButton } from '../../checkout/dialog/ConfirmButton'
import { cashSuggestions } from '../../checkout/dialog/payment/cash-suggestions'
import { Fold } from '../../checkout/dialog/SaleSummary'
import { lineText } from '../../pos/measures'
import { methodHint, methodIcon } from '../../pos/payments/method-looks'
import { isWorking } from '../../pos/payments/paying'
import { quickPayments } from '../../pos/payments/quick-payments'
import { pos, usePos } from '../../pos/state'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { AmountInput } from '../../shell/kit/fields/AmountInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { notify } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import { useNow } from '../../shell/use-now'
import { openDurationLabel } from '../words'
import { CorrectionDialog } from './CorrectionDialog'
import { GiveBackDialog } from './GiveBackDialog'
import {
  changePartialAmount,
  choosePartialMethod,
  closeTablePartial,
  partialMethods,
  receivedRow,
  submitTablePartialPayment,
} from './pay'
import { changeForm, type PaidPart, setPartial, type TablePartialForm, usePartial } from './state'

/** Only who answers for the shop corrects what was received. */
function openTablePartialCorrection(row: PaidPart): void {
  if (isLoggedOwnerAdmin(pos().operator)) setPartial({ correcting: row })
  else notify('Entre como proprietário ou administrador para corrigir um parcial.', 'error')
}

/** One of the guests pays a part, where the sale would be paid; the table stays open. */
export function PartialPanel({ form }: { form: TablePartialForm }) {
  const state = usePos()
  const { shortcuts } = useShell('shortcuts')
  const { correcting, refused } = usePartial()
  const [givingBack, setGivingBack] = useState(false)
  const account = state.tablePartialSummary as TablePartialSummary | null
  const busy = isWorking(state)
  const locked = receivedRow(state.paymentRows) !== undefined
  const methods = partialMethods()
  const method = methods.find(({ id }) => id === form.methodId)
  const remaining = account?.remaining ?? 0
  const left = roundCurrency(Math.max(0, remaining - form.amount))
  const paid = [...(account?.rows ?? [])].reverse()
  const { tableName, cart, customer } = state.draft
  const now = useNow(30_000)
  const opened = account?.table.opened_at
  const name = textOf(customer.name) || textOf(account?.table.customer_name)
  const panel = useRef<HTMLDivElement>(null)
  const cash = method?.kind === 'cash'

  // Where the next key belongs: what was handed over, else the next step.
  useEffect(() => {
    const dialog = panel.current?.closest('.modal')
    const next = dialog?.querySelector<HTMLElement>(cash ? '[data-received-amount] input' : '[data-checkout-confirm]')
    if (form.methodId && !busy) next?.focus({ preventScroll: true })
  }, [form.methodId, cash, busy])

  /** Enter is the next step from any field and from what was just chosen. An empty form has no next step yet. */
  function onKeyDown(event: KeyboardEvent) {
    const target = event.target as Element
    if (event.key !== 'Enter' || target.closest('textarea, summary, button:not([aria-pressed="true"])')) return
    event.preventDefault()
    if (!event.repeat) submitTablePartialPayment()
  }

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
          <Fold title={`Conferir ${cart.length} ${cart.length === 1 ? 'item' : 'itens'}`} open>
            <ol>
              {cart.map((line, index) => (
                <li key={line.line_key || index}>
                  <span>{lineText(line)}</span>
                  {moneyText(lineTotal(line.price, line.quantity))}
                </li>
              ))}
            </ol>
          </Fold>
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

function Methods({ chosen, fixed, keys }: { chosen: number; fixed: boolean; keys: Record<string, string> }) {
  const config = usePos(({ paymentConfig }) => paymentConfig)
  const [more, setMore] = useState(false)
  const methods = partialMethods()
  const quick = quickPayments(methods)
  const others = methods.filter(method => !quick.some(entry => entry.method.id === method.id))
  const shown = more ? others : others.filter(({ id }) => id === chosen)
  return (
    <>
      {[
        ...quick.map(({ method, action }) => ({ method, key: keys[action] })),
        ...shown.map(method => ({ method, key: undefined })),
      ].map(({ method, key }) => (
        <MenuEntry
          key={method.id}
          icon={methodIcon(method)}
          small={methodHint(method, config)}
          shortcut={key}
          aria-pressed={method.id === chosen}
          disabled={fixed}
          onClick={() => choosePartialMethod(method)}
        >
          {paymentProviderLabel(method, config)}
        </MenuEntry>
      ))}
      {!more && others.length > shown.length && (
        <MenuEntry
          icon={Wallet}
          small="Selecionar ou trocar forma cadastrada"
          tag={String(others.length)}
          disabled={fixed}
          onClick={() => setMore(true)}
        >
          Outras formas
        </MenuEntry>
      )}
    </>
  )
}

type AmountsProps = { form: TablePartialForm; remaining: number; cash: boolean; fixed: boolean }

/** What this guest pays, handed over and gets back. */
function Amounts({ form, remaining, cash, fixed }: AmountsProps) {
  const { amount, receivedAmount } = form
  const change = roundCurrency(Math.max(0, receivedAmount - amount))
  return (
    <div className="cash">
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is the amount field. */}
      <label className="field" data-part-amount>
        <span className="caption">VALOR DESTA PARTE</span>
        <AmountInput
          large
          value={amount}
          ariaLabel="Valor desta parte"
          readOnly={fixed}
          onValueChange={changePartialAmount}
        />
      </label>
      <div className="suggest">
        {[1, 2, 3, 4].map(parts => {
          const share = roundCurrency(remaining / parts)
          return (
            <Button
              key={parts}
              aria-pressed={amount > 0 && toCents(share) === toCents(amount)}
              disabled={fixed}
              onClick={() => changePartialAmount(share)}
            >
              {parts === 1 ? 'Tudo' : `÷ ${parts}`}
            </Button>
          )
        })}
      </div>
      {cash && (
        <>
          {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is the amount field. */}
          <label className="field" data-received-amount>
            <span className="caption">VALOR RECEBIDO EM DINHEIRO</span>
            <AmountInput
              large
              value={receivedAmount}
              ariaLabel="Valor recebido em dinheiro"
              readOnly={fixed}
              onValueChange={received => changeForm({ receivedAmount: received })}
            />
          </label>
          <div className="suggest">
            {cashSuggestions(amount, [5, 10, 20, 50]).map((value, at) => (
              <Button
                key={value}
                aria-pressed={toCents(value) === toCents(receivedAmount)}
                disabled={fixed}
                onClick={() => changeForm({ receivedAmount: value })}
              >
                {at === 0 ? 'Valor exato' : currency(value)}
              </Button>
            ))}
          </div>
          <p>
            <span className="caption">TROCO</span>
            <b className="total" style={{ '--figures': moneyText(change).length } as CSSProperties}>
              <small>R$</small>
              {moneyText(change)}
            </b>
          </p>
        </>
      )}
    </div>
  )
}
