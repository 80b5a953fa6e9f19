import { Check } from 'lucide-react'
import type { KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import { positive } from '../../../../common/fields'
import { currency, roundCurrency, toCents } from '../../../../common/money'
import { isConfirmed } from '../../../pos/figures'
import { MAX_PAYMENT_ROWS } from '../../../pos/payments/allocation'
import { chargeOf } from '../../../pos/payments/paying'
import { setPos } from '../../../pos/state'
import type { PaymentRow } from '../../../pos/types'
import { closeWindow } from '../../../pos/windows'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { AmountInput } from '../../../shell/kit/fields/AmountInput'
import { Figure } from '../../../shell/kit/figures/Figure'
import { paymentMethodForRow, paymentProviderLabel } from '../../charge/methods'
import { askCreditTerms } from '../../sale/deposit-question'
import { isStoreCredit } from '../../sale/fiscal'
import {
  addPaymentRow,
  useSinglePayment as payInOneWay,
  removePaymentRow,
  setPaymentRowMethod,
  updatePaymentRow,
} from '../../sale/payment/rows'
import { Installments } from '../payment/Installments'
import { type Checkout, useCheckout } from '../use-checkout'

/** Enter takes over the amount that was typed; the next one is for the division. */
function confirmsNext(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || !(event.target instanceof HTMLInputElement)) return
  event.preventDefault()
  event.currentTarget.querySelector<HTMLElement>('footer .primary')?.focus()
}

/** A part comes or goes, and the next key is for what stands there then. */
function changeParts(change: () => void, next: string): void {
  flushSync(change)
  document.querySelector<HTMLElement>(`.parts ${next}`)?.focus()
}

/** The amounts of a payment in several parts, all in sight. */
export function SplitWindow() {
  const checkout = useCheckout()
  const { state, rows, figures } = checkout
  if (chargeOf(state)) return null
  const gap = toCents(figures.allocationGap)
  const divided = Math.abs(gap) <= 2
  /** What stays owed asks for its customer and terms once the amounts are set. */
  function confirm() {
    setPos({ splitMode: 'second', creditTerms: null })
    if (rows.some(isStoreCredit)) askCreditTerms('fiado')
    else closeWindow()
  }
  return (
    <Modal
      title="Dividir pagamento"
      wide
      topLayer
      closeOnBackdrop
      initialFocus=".parts input:not([readonly])"
      onClose={closeWindow}
      onKeyDown={confirmsNext}
      footer={
        <>
          <Button
            look="ghost"
            className="start"
            disabled={rows.some(isConfirmed)}
            onClick={() => {
              payInOneWay()
              closeWindow()
            }}
          >
            Voltar ao pagamento único
          </Button>
          <Button
            look="primary"
            disabled={!figures.paymentReady || rows.some(({ amount }) => !(amount > 0))}
            onClick={confirm}
          >
            Confirmar divisão
          </Button>
        </>
      }
    >
      <p>Distribua o saldo entre PIX, dinheiro e cartão. O restante é recalculado a cada valor.</p>
      <div className="figures">
        <Figure name="TOTAL DA VENDA">{currency(figures.checkoutTotal)}</Figure>
        <Figure name="VALORES DISTRIBUÍDOS">{currency(figures.distributedAmount)}</Figure>
        <Figure name={divided ? 'SALDO DISTRIBUÍDO' : gap > 0 ? 'SALDO RESTANTE' : 'VALOR EXCEDENTE'}>
          {divided ? 'Pronto' : currency(Math.abs(figures.allocationGap))}
        </Figure>
        <Figure name="TROCO">{currency(figures.changeDue)}</Figure>
      </div>
      <ol className="parts">
        {rows.map((row, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a part is its place.
          <SplitPaymentRowEditor key={index} checkout={checkout} row={row} index={index} />
        ))}
      </ol>
      <p className="more">
        <Button
          disabled={rows.length >= MAX_PAYMENT_ROWS}
          onClick={() => changeParts(addPaymentRow, 'li:last-child select')}
        >
          Adicionar outra forma
        </Button>
        <small className="quiet">Até 20 formas na mesma venda</small>
      </p>
    </Modal>
  )
}

function SplitPaymentRowEditor({ checkout, row, index }: { checkout: Checkout; row: PaymentRow; index: number }) {
  const { state, rows, methods, figures } = checkout
  const number = index + 1
  const confirmed = isConfirmed(row)
  const method = paymentMethodForRow(row)
  const choices = method && !methods.some(({ id }) => id === method.id) ? [method, ...methods] : methods
  const taken = rows.slice(0, number).reduce((sum, { amount }) => sum + amount, 0)
  const left = roundCurrency(positive(figures.checkoutTotal - taken))
  const change = roundCurrency(row.receivedAmount - row.amount)
  const last = number === rows.length
  return (
    <li>
      <b>{confirmed ? <Icon of={Check} /> : number}</b>
      <label className="field">
        <span className="caption">FORMA DE PAGAMENTO</span>
        <select
          className="input"
          value={method?.id ?? ''}
          disabled={confirmed}
          onChange={event => setPaymentRowMethod(index, Number(event.target.value))}
        >
          {choices.map(choice => (
            <option key={choice.id} value={choice.id}>
              {paymentProviderLabel(choice, state.paymentConfig)}
            </option>
          ))}
        </select>
      </label>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is the amount field. */}
      <label className="field">
        <span className="caption">VALOR DESTA FORMA</span>
        <AmountInput
          value={row.amount}
          ariaLabel={`Valor da forma ${number}`}
          readOnly={confirmed}
          onValueChange={amount => updatePaymentRow(index, { amount })}
        />
        <small>
          {confirmed
            ? 'Recebimento confirmado e descontado'
            : last
              ? 'Ajustado ao saldo restante'
              : `Depois restam ${currency(left)}`}
        </small>
      </label>
      {method?.kind === 'cash' && (
        // biome-ignore lint/a11y/noLabelWithoutControl: the control is the amount field.
        <label className="field">
          <span className="caption">VALOR RECEBIDO</span>
          <AmountInput
            value={row.receivedAmount}
            ariaLabel={`Recebido na forma ${number}`}
            readOnly={confirmed}
            onValueChange={receivedAmount => updatePaymentRow(index, { receivedAmount })}
          />
          <small>{change > 0 ? `Troco desta forma: ${currency(change)}` : 'Informe quanto o cliente entregou'}</small>
        </label>
      )}
      {method?.kind === 'credit_card' && <Installments row={row} index={index} />}
      {!confirmed && rows.length > 2 && (
        <Button
          look="ghost"
          aria-label={`Remover forma ${number}`}
          onClick={() =>
            changeParts(() => removePaymentRow(index), `li:nth-child(${Math.min(number, rows.length - 1)}) input`)
          }
        >
          Remover
        </Button>
      )}
    </li>
  )
}
