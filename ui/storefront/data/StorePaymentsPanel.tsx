import { textOf } from '../../../common/fields'
import { parsed } from '../../../common/json'
import { Check } from '../../shell/kit/choices/Check'
import { Head } from '../../shell/kit/figures/Head'
import { deliveryPaymentOptions } from '../../shell/words/orders/labels'
import { useStoreForm } from '../form'
import { StoreSwitch } from './fields'

/** How customers may pay, before the shop begins or when they get their order. */
export const StorePaymentsPanel = () => (
  <>
    <section className="settings">
      <Head title="Pagamento antes do preparo" />
      <StoreSwitch wide name="pay_online_enabled" title="Oferecer pagamento online" />
      <StoreSwitch name="mercadopago_enabled" title="Mercado Pago" />
      <StoreSwitch name="mp_pix_enabled" title="Pix pelo Mercado Pago" />
      <StoreSwitch name="mp_credit_enabled" title="Cartão de crédito pelo Mercado Pago" />
      <StoreSwitch name="manual_pix_enabled" title="Pix por chave da empresa" />
      <p className="remark wide">
        O catálogo só mostra um meio conectado e habilitado. Pix por chave exige conferência da loja; não confirma o
        pedido como pago automaticamente.
      </p>
    </section>
    <section className="settings">
      <Head title="Retirada na loja" />
      <StoreSwitch wide name="pickup_enabled" title="Oferecer retirada" />
      <StoreSwitch wide name="payment_on_pickup_enabled" title="Permitir pagar ao retirar" />
      <AcceptedMethods name="pickup_payment_methods" label="Aceitos na retirada" />
    </section>
    <section className="settings">
      <Head title="Pagamento na entrega" />
      <StoreSwitch wide name="payment_on_delivery_enabled" title="Permitir pagar ao receber" />
      <AcceptedMethods name="delivery_payment_methods" label="Aceitos na entrega" />
      <p className="remark wide">
        Configure a área atendida e a taxa em Entregas. Marque apenas os meios que o entregador pode receber.
      </p>
    </section>
    <section className="settings">
      <Head title="Confirmação dos pedidos" />
      <StoreSwitch name="require_order_acceptance" title="A loja precisa aceitar cada pedido" />
      <StoreSwitch name="cash_change_enabled" title="Pedir valor para troco em dinheiro" />
      <StoreSwitch name="whatsapp_orders_enabled" title="Avisar a loja pelo WhatsApp" />
    </section>
  </>
)

/** Stored as a list, or as its text under a name of its own. */
export function acceptedMethods(value: unknown, asText: unknown): readonly string[] {
  const stored = value ?? asText
  const list = typeof stored === 'string' ? parsed(stored) : stored
  return Array.isArray(list) ? list.map(textOf) : []
}

function AcceptedMethods({ name, label }: { name: string; label: string }) {
  const { config, set, isEdited } = useStoreForm()
  const accepted = acceptedMethods(config[name], config[`${name}_json`])
  return (
    <fieldset className="setting wide store-methods" aria-label={label} data-changed={isEdited(name) || undefined}>
      {deliveryPaymentOptions.map(({ code, label }) => (
        <Check
          key={code}
          checked={accepted.includes(code)}
          onChange={checked => set(name, [...accepted.filter(other => other !== code), ...(checked ? [code] : [])])}
        >
          {label}
        </Check>
      ))}
    </fieldset>
  )
}
