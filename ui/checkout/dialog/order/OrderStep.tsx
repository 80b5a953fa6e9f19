/*
 * Shows how the order is consumed or handed over, when it is paid, and whether the kitchen
 * prepares it. Table sales get a panel for their tab, while other sales without a source choose a
 * service, which in turn decides if paying later can be offered. Choices go to the draft and the
 * shared pos state and return through checkout. The kitchen and table parts appear only when
 * neighbours provides them.
 */
import { ChefHat, type LucideIcon, Package, ShoppingBag, Store, Truck, Users } from 'lucide-react'
import { isLoggedOwnerAdmin } from '../../../../common/people/roles'
import type { FulfillmentType } from '../../../../common/selling/sale'
import { useOffer } from '../../../delivery/phone/offer'
import { isWorking } from '../../../pos/payments/paying'
import { pos, setPos, updateDraft } from '../../../pos/state'
import { minimizeTableTab } from '../../../pos/tabs'
import { setWindows } from '../../../pos/windows'
import { Button } from '../../../shell/kit/buttons/Button'
import { MenuEntry } from '../../../shell/kit/choices/MenuEntry'
import { neighbours } from '../../sale/neighbours'
import { setPaymentRowMethod, splitDiscount } from '../../sale/payment/rows'
import { closeCheckout } from '../../sale/receiving'
import type { Checkout } from '../use-checkout'

type Props = { checkout: Checkout }

/** How an order leaves the shop, and what its kitchen does with it. */
export function OrderStep({ checkout }: Props) {
  return (
    <div className="payment details">
      {checkout.isTable ? (
        <TableOrder checkout={checkout} />
      ) : (
        !checkout.state.source && <Service checkout={checkout} />
      )}
      {neighbours.kitchen && <Preparation checkout={checkout} />}
    </div>
  )
}

/** The payment makes room for the tables; a payment that money came in for stays. */
function showTables(mode: 'open' | 'new'): void {
  // closeCheckout may leave the checkout open, so the state is read afresh afterwards and the
  // board opens only if it really closed. A snapshot taken before the call would still say open.
  closeCheckout()
  if (!pos().checkoutOpen) neighbours.tables?.openBoard(mode)
}

/**
 * A table without a name is shown by its id, so tableId 4 reads "Mesa 4". Minimizing is offered to
 * an owner or admin only, and waits while a payment is working or the table is being checked.
 */
function TableOrder({ checkout: { draft, state } }: Props) {
  return (
    <section>
      <header>
        <h3>{draft.tableName || `Mesa ${draft.tableId}`}</h3>
        <span className="tag">Consumo no local</span>
      </header>
      <p>
        Os produtos ficam vinculados à comanda, podem ser enviados à cozinha e a mesa continua aberta até o pagamento
        final.
      </p>
      <p className="more">
        {neighbours.tables && <Button onClick={() => showTables('open')}>Ver comandas</Button>}
        {isLoggedOwnerAdmin(state.operator) && (
          <Button disabled={isWorking(state) || state.tableChecking} onClick={minimizeTableTab}>
            Minimizar mesa
          </Button>
        )}
      </p>
    </section>
  )
}

/**
 * The first element is the value stored as fulfillmentType and also the React key, so it must stay
 * unique.
 */
const services: [FulfillmentType, LucideIcon, title: string, small: string][] = [
  ['in_store', Store, 'Venda no estabelecimento', 'Preparar para consumo agora'],
  ['takeaway', ShoppingBag, 'Levar para viagem', 'Embalar e entregar no balcão'],
  ['pickup', Package, 'Retirada', 'Cliente busca depois'],
  ['delivery', Truck, 'Entrega', 'Motoboy da loja'],
]

/** Who pays later has chosen no way of paying, nor its discount. What is cooked for them cannot wait for the money. */
function collect(collectionMode: 'now' | 'delivery' | 'pickup'): void {
  // This snapshot predates the updates below. Choosing the current mode again returns early, so it
  // cannot recompute the discount or reset the method. The new mode is stored first, so whatever
  // runs next finds it in the state. Returning to 'now' with exactly one row applies that row's
  // own method again; with several rows they are left as they are.
  const { draft, paymentRows } = pos()
  if (draft.collectionMode === collectionMode) return
  updateDraft({ collectionMode })
  if (collectionMode !== 'now') {
    updateDraft({ discount: splitDiscount() })
    setPos({ preparationAfterPayment: true })
  } else if (paymentRows.length === 1) setPaymentRowMethod(0, paymentRows[0]!.methodId)
}

function Service({ checkout: { draft, state, figures } }: Props) {
  const { fulfillmentType: chosen, collectionMode } = draft
  // Only these two services can be paid later, and their names double as collectionMode values.
  // 'takeaway' and 'in_store' give null, which hides the choice of when to pay.
  const later = chosen === 'delivery' || chosen === 'pickup' ? chosen : null
  const { ownDelivery, paidLater } = useOffer()
  const offered = services.filter(([type]) => type !== 'delivery' || ownDelivery)
  // While a payment is working or locked, the service, the table entry and the time of payment are
  // all disabled together.
  const fixed = isWorking(state) || figures.paymentLocked
  return (
    <section>
      <header>
        <h3>Onde o cliente vai consumir?</h3>
        <small className="quiet">Um toque para escolher</small>
      </header>
      <div className="menu">
        {offered.map(([type, icon, title, small]) => (
          <MenuEntry
            key={type}
            {...{ icon, small }}
            aria-pressed={chosen === type}
            disabled={fixed}
            onClick={() => {
              // Resets the payment time before the service changes. Going from 'delivery' with
              // mode 'delivery' to 'pickup' would otherwise keep a mode that matches neither
              // button, as 'pickup' expects 'now' or 'pickup'. If the mode is already 'now', the
              // call does nothing.
              collect('now')
              updateDraft({ fulfillmentType: type })
              // Both services deal with a customer who is not served on the spot, so the customer
              // fields are opened right away.
              if (type === 'delivery' || type === 'pickup') setWindows({ customerFields: true })
            }}
          >
            {title}
          </MenuEntry>
        ))}
        {neighbours.tables && state.tables && (
          <MenuEntry
            icon={Users}
            small="Escolher ou abrir atendimento"
            disabled={fixed}
            onClick={() => showTables('new')}
          >
            Mesa / comanda
          </MenuEntry>
        )}
      </div>
      {later && paidLater && (
        <div className="tabs">
          <button type="button" aria-pressed={collectionMode === 'now'} disabled={fixed} onClick={() => collect('now')}>
            <span className="two">
              Pagar agora<small>Escolher forma no caixa</small>
            </span>
          </button>
          <button type="button" aria-pressed={collectionMode === later} disabled={fixed} onClick={() => collect(later)}>
            <span className="two">
              {later === 'delivery' ? 'Pagar na entrega' : 'Pagar na loja'}
              <small>Sem escolher dinheiro ou cartão agora</small>
            </span>
          </button>
        </div>
      )}
    </section>
  )
}

function Preparation({ checkout: { draft, state } }: Props) {
  const { preparationAfterPayment: afterPayment } = state
  // Once sent, the first entry can no longer appear pressed and the second is disabled, so the
  // order cannot be sent again from here. The other two entries only switch
  // preparationAfterPayment; nothing goes to the kitchen at that moment.
  const sent = draft.kitchenSent
  async function send() {
    // The checkout closes only after send resolves to a truthy value. A falsy result, or no
    // kitchen at all, leaves it open with the sale still in front.
    if (await neighbours.kitchen?.send()) closeCheckout()
  }
  return (
    <section>
      <header>
        <h3>Como deseja concluir este atendimento?</h3>
        {sent && <span className="tag">Já enviado</span>}
      </header>
      <div className="menu">
        <MenuEntry
          icon={Store}
          small="Finaliza a venda sem enviar à produção"
          aria-pressed={!afterPayment && !sent}
          onClick={() => setPos({ preparationAfterPayment: false })}
        >
          Apenas cobrar
        </MenuEntry>
        <MenuEntry
          icon={ChefHat}
          small="Mantém a venda ou comanda aberta para receber depois"
          aria-pressed={sent}
          disabled={isWorking(state) || sent}
          onClick={send}
        >
          {sent ? 'Enviado para preparação' : 'Enviar para preparação • cobrar depois'}
        </MenuEntry>
        <MenuEntry
          icon={ChefHat}
          small="Confirma o pagamento e envia o pedido em seguida"
          aria-pressed={afterPayment}
          onClick={() => setPos({ preparationAfterPayment: true })}
        >
          Cobrar e enviar para preparação
        </MenuEntry>
      </div>
    </section>
  )
}
