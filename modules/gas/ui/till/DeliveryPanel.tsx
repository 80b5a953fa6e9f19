/*
 * Lets the operator choose between a counter sale, a delivery paid now and a delivery paid at the
 * door, and asks what the chosen one needs. The sale itself belongs to the parent: the panel
 * derives its mode from fulfillment and timing, and reports changes through onMode, onMethod and
 * onCustomer. A counter sale shows the mode buttons alone. Both deliveries add the customer strip
 * and, once a customer has an id, the address; payment at the door adds the Agreement fields.
 */
import './till.css'
import type { ReactNode } from 'react'
import { idOf, numberOf } from '../../../../common/fields'
import { currency, toCents } from '../../../../common/money'
import type { CheckoutCustomer, FulfillmentType } from '../../../../common/selling/sale'
import { missingAtDoor } from '../../../../ui/checkout/sale/delivery/door'
import type { DoorMethod } from '../../../../ui/pos/types'
import { AmountInput } from '../../../../ui/shell/kit/fields/AmountInput'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { typedText } from '../../../../ui/shell/words/typed-text'
import { CustomerStrip524, type CustomerStripProps } from './CustomerStrip'
import { DoorAddress } from './DoorAddress'
import { type DeliveryMode, modeOf } from './mode'

const modes: [mode: DeliveryMode, label: string, hint: string][] = [
  ['store', 'Venda normal', 'Receber no caixa'],
  ['paid', 'Entrega · pagar agora', 'Receber e preparar saída'],
  ['later', 'Pagar na entrega', 'Pedido pendente de recebimento'],
]

type DeliveryPanelProps = Pick<CustomerStripProps, 'onSelect' | 'onCreate' | 'onHistory'> & {
  /**
   * Never changed in place: each edit hands onCustomer a copy with one thing replaced, so the
   * parent must store it for the typing to show.
   */
  customer: CheckoutCustomer
  /** Takes the customer with something else about them; `typed` when it belongs to their record. */
  onCustomer(customer: CheckoutCustomer, typed: boolean): void
  fulfillment: FulfillmentType
  timing: 'now' | 'later'
  onMode(mode: DeliveryMode): void
  methods: readonly DoorMethod[]
  methodCode: string
  onMethod(code: string): void
  /** In reais, as the driver will collect it. */
  total: number
  busy: boolean
  /** What else this order is asked about. */
  children?: ReactNode
  /** What changes the sum, where no payment shows it. */
  adjustments?: ReactNode
}

/** One quiet row; for a delivery alone, where it goes and how it is paid there. */
export function DeliveryPanel524(props: DeliveryPanelProps) {
  const { customer, fulfillment, timing, busy, onMode, onCustomer, children, adjustments } = props
  // Derived on every render and not stored, so the pressed button cannot drift from the sale that
  // the parent holds.
  const chosen = modeOf({ fulfillmentType: fulfillment, collectionMode: timing })
  // One answer serves two places. The values customer, name and phone mark the button in the
  // strip; a field name such as number marks that input in DoorAddress.
  const missing = missingAtDoor(customer)
  // Doubles as the key of DoorAddress: going from customer 12 to 15 mounts a new one, which
  // decides afresh whether it stands open.
  const known = idOf(customer.id)
  // Built once and placed by mode: inside the address for a delivery paid now, inside Agreement
  // for one paid at the door. The false tells the parent that these words concern this order and
  // not the customer's record.
  const notes = (
    <Field label="Observações para a entrega">
      <textarea
        className="input"
        rows={2}
        maxLength={1000}
        placeholder="Portão, horário, levar maquininha…"
        disabled={busy}
        value={typedText(customer.deliveryNotes524)}
        onChange={event => onCustomer({ ...customer, deliveryNotes524: event.target.value }, false)}
      />
    </Field>
  )
  // Agreement receives all props by spread, but the notes written between its tags take the place
  // of props.children. The parent's children therefore appear once, above it, and not a second
  // time inside.
  return (
    <section className="door" aria-label="Atendimento e pagamento da entrega">
      <header>
        <strong>Como vamos finalizar?</strong>
        <div className="tabs">
          {modes.map(([mode, label, hint]) => (
            <button
              key={mode}
              type="button"
              title={hint}
              aria-pressed={mode === chosen}
              disabled={busy}
              onClick={() => onMode(mode)}
            >
              {label}
            </button>
          ))}
        </div>
      </header>
      {chosen !== 'store' && (
        <>
          <CustomerStrip524
            customer={customer}
            disabled={busy}
            next={missing === 'customer' || missing === 'name' || missing === 'phone'}
            onSelect={props.onSelect}
            onCreate={props.onCreate}
            onHistory={props.onHistory}
          />
          {/* Whoever is chosen brings their own address: one that was typed before would be lost. */}
          {known > 0 && (
            <DoorAddress
              key={known}
              customer={customer}
              missing={missing}
              disabled={busy}
              onCustomer={next => onCustomer(next, true)}
            >
              {chosen === 'paid' && notes}
            </DoorAddress>
          )}
          {children}
          {chosen === 'later' && <Agreement {...props}>{notes}</Agreement>}
          <footer>
            <small className="quiet">
              {chosen === 'later'
                ? 'PENDENTE · O pedido reserva os produtos. O valor só entra no caixa quando o operador confirmar o recebimento.'
                : 'PAGAMENTO AGORA · Conclua o recebimento normalmente. A via da entrega sairá com o destaque PAGO — NÃO COBRAR.'}
            </small>
            {adjustments}
          </footer>
        </>
      )}
    </section>
  )
}

/** How the driver will be paid, as it was agreed with the customer. */
function Agreement({ customer, onCustomer, methods, methodCode, onMethod, total, busy, children }: DeliveryPanelProps) {
  // A methodCode that is not in methods finds nothing, which counts as not cash and hides the
  // change field.
  const inCash = methods.find(({ code }) => code === methodCode)?.kind === 'cash'
  // In reais, like total. For a total of 87.50 and a note of 100.00, the hint says 12.50. With
  // 87.50 or less there is no hint, and the comparison is made in cents so that fractions of a
  // cent cannot produce one. A 0 is given to the input as undefined, which lets its placeholder
  // show.
  const changeFor = numberOf(customer.deliveryChangeFor524)
  return (
    <div className="door-terms">
      <Field label="Forma combinada com o cliente">
        <select className="input" value={methodCode} disabled={busy} onChange={event => onMethod(event.target.value)}>
          {methods.map(({ code, name }) => (
            <option key={code} value={code}>
              {name}
            </option>
          ))}
        </select>
      </Field>
      {inCash && (
        <Field
          label="Troco para quanto?"
          hint={toCents(changeFor) > toCents(total) && <strong>Troco a levar: {currency(changeFor - total)}</strong>}
        >
          <AmountInput
            value={changeFor || undefined}
            ariaLabel="Troco para quanto?"
            placeholder="Valor exato"
            disabled={busy}
            onValueChange={amount => onCustomer({ ...customer, deliveryChangeFor524: amount }, false)}
          />
        </Field>
      )}
      {children}
    </div>
  )
}
