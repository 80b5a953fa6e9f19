import './till.css'
import type { ReactNode } from 'react'
import { idOf, numberOf, textOf } from '../../../../common/fields'
import { currency, toCents } from '../../../../common/money'
import type { CheckoutCustomer, FulfillmentType } from '../../../../common/selling/sale'
import { missingAtDoor } from '../../../../ui/checkout/sale/delivery/door'
import type { DoorMethod } from '../../../../ui/pos/types'
import { AmountInput } from '../../../../ui/shell/kit/fields/AmountInput'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { CustomerStrip524, type CustomerStripProps } from './CustomerStrip'
import { DoorAddress } from './DoorAddress'
import type { DeliveryMode } from './mode'

const modes: [mode: DeliveryMode, title: string, small: string][] = [
  ['store', 'Venda normal', 'Receber no caixa'],
  ['paid', 'Entrega · pagar agora', 'Receber e preparar saída'],
  ['later', 'Pagar na entrega', 'Pedido pendente de recebimento'],
]

type DeliveryPanelProps = Pick<CustomerStripProps, 'onSelect' | 'onCreate' | 'onHistory'> & {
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
}

/** One quiet row; for a delivery alone, where it goes and how it is paid there. */
export function DeliveryPanel524(props: DeliveryPanelProps) {
  const { customer, fulfillment, timing, busy, onMode, onCustomer } = props
  const chosen: DeliveryMode = fulfillment !== 'delivery' ? 'store' : timing === 'now' ? 'paid' : 'later'
  const missing = missingAtDoor(customer)
  const known = idOf(customer.id)
  return (
    <section className="door" aria-label="Atendimento e pagamento da entrega">
      <header>
        <p className="two">
          <small className="quiet">ATENDIMENTO</small>
          <strong>Como vamos finalizar?</strong>
        </p>
        <div className="tabs">
          {modes.map(([mode, title, small]) => (
            <button
              key={mode}
              type="button"
              aria-pressed={mode === chosen}
              disabled={busy}
              onClick={() => onMode(mode)}
            >
              <span className="two">
                {title}
                <small>{small}</small>
              </span>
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
            />
          )}
          <Agreement {...props} later={chosen === 'later'} />
        </>
      )}
    </section>
  )
}

/** What was agreed with the customer, for the driver to read. */
function Agreement({
  customer,
  onCustomer,
  methods,
  methodCode,
  onMethod,
  total,
  busy,
  later,
  children,
}: DeliveryPanelProps & { later: boolean }) {
  const inCash = later && methods.find(({ code }) => code === methodCode)?.kind === 'cash'
  const changeFor = numberOf(customer.deliveryChangeFor524)
  const change = inCash && toCents(changeFor) > toCents(total) ? changeFor - total : 0
  return (
    <>
      <div className="door-terms">
        {later && (
          <Field label="Forma combinada com o cliente">
            <select
              className="input"
              value={methodCode}
              disabled={busy}
              onChange={event => onMethod(event.target.value)}
            >
              {methods.map(({ code, name }) => (
                <option key={code} value={code}>
                  {name}
                </option>
              ))}
            </select>
          </Field>
        )}
        {inCash && (
          <Field label="Troco para quanto?">
            <AmountInput
              value={changeFor || undefined}
              ariaLabel="Troco para quanto?"
              placeholder="Valor exato"
              disabled={busy}
              onValueChange={amount => onCustomer({ ...customer, deliveryChangeFor524: amount }, false)}
            />
          </Field>
        )}
        <Field label="Observações para a entrega">
          <textarea
            className="input"
            rows={2}
            maxLength={1000}
            placeholder="Portão, horário, levar maquininha…"
            disabled={busy}
            value={textOf(customer.deliveryNotes524)}
            onChange={event => onCustomer({ ...customer, deliveryNotes524: event.target.value }, false)}
          />
        </Field>
      </div>
      {children}
      <p className="quiet" role="status">
        {later
          ? 'PENDENTE · O pedido reserva os produtos. O valor só entra no caixa quando o operador confirmar o recebimento.'
          : 'PAGAMENTO AGORA · Conclua o recebimento normalmente. A via da entrega sairá com o destaque PAGO — NÃO COBRAR.'}
        {change > 0 && <strong> Troco a levar: {currency(change)}</strong>}
      </p>
    </>
  )
}
