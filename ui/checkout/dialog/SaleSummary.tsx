import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { textOf } from '../../../common/fields'
import { currency, roundCurrency } from '../../../common/money'
import { isServiceType } from '../../../common/pricing/catalog-price'
import { itemsSubtotal, lineTotal } from '../../../common/pricing/totals'
import { isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import type { CartLine } from '../../../common/selling/sale'
import { lineText } from '../../pos/measures'
import { Icon } from '../../shell/kit/buttons/Icon'
import { moneyText } from '../../shell/kit/fields/money-text'
import { TableChargeSummary } from '../../tables/till/TableChargeSummary'
import { useChargeState } from '../../tables/till/TableHead'
import { neighbours } from '../sale/neighbours'
import { isRestaurant } from '../sale/service-mode'
import { surchargeName } from './surcharge-name'
import type { Checkout } from './use-checkout'

/** Something that is looked at now and then. */
export function Fold({ title, open, children }: { title: string; open?: boolean; children: ReactNode }) {
  return (
    <details open={open}>
      <summary>
        {title}
        <Icon of={ChevronDown} />
      </summary>
      {children}
    </details>
  )
}

/** What is being paid, to be read out to the customer. */
export const CartToCheck = ({ cart, children }: { cart: readonly CartLine[]; children?: ReactNode }) => (
  <Fold title={`Conferir ${cart.length} ${cart.length === 1 ? 'item' : 'itens'}`} open>
    <ol>
      {cart.map((line, index) => (
        <li key={line.line_key || index}>
          <span>{lineText(line)}</span>
          {moneyText(lineTotal(line.price, line.quantity))}
        </li>
      ))}
    </ol>
    {children}
  </Fold>
)

const places: Record<string, string> = {
  in_store: 'Venda no estabelecimento',
  takeaway: 'Levar para viagem',
  pickup: 'Retirada na loja',
  delivery: 'Entrega própria',
}

/** What kind of sale this is, in two or three words. */
function contextLabel({ state, draft }: Checkout): string {
  if (draft.tableId) return draft.tableName || `Mesa ${draft.tableId}`
  if (neighbours.tables && isRestaurant(state)) return places[draft.fulfillmentType] ?? 'Frente de caixa'
  return 'Venda no PDV'
}

/** The sale, where it stood before the payment was opened. */
export function SaleSummary({ checkout, children }: { checkout: Checkout; children?: ReactNode }) {
  const { figures, draft } = checkout
  // A container that the customer brings back is not charged.
  const cart = figures.unpaidDepositAmount > 0 ? draft.cart.filter(line => !isReturnableSaleCharge(line)) : draft.cart
  const charge = useChargeState()
  const services = cart.filter(line => isServiceType(line.product_type))
  const goods = cart.filter(line => !services.includes(line))
  return (
    <aside className="summary" aria-label="Resumo da venda">
      {checkout.isTable ? (
        <TableChargeSummary
          name={contextLabel(checkout)}
          count={cart.length}
          state={charge}
          sums={{ subtotal: figures.itemsSubtotal, paid: figures.tablePaidAmount, total: figures.checkoutTotal }}
        />
      ) : (
        <p className="two">
          <small className="quiet">{contextLabel(checkout)}</small>
          <strong>{textOf(draft.customer.name) || 'Consumidor não identificado'}</strong>
        </p>
      )}
      <CartToCheck cart={cart}>
        {services.length > 0 && (
          <p className="quiet note">
            {goods.length > 0 && <>Peças / produtos: {currency(itemsSubtotal(goods))}. </>}
            Serviços / mão de obra: {currency(itemsSubtotal(services))}. Valores dos itens antes dos ajustes. Serviço
            exige NFS-e; emissão municipal ainda não habilitada.
          </p>
        )}
      </CartToCheck>
      {children}
    </aside>
  )
}

type CheckoutAmounts = {
  subtotal: number
  discount: number
  planCredits: number
  quantityDiscount: number
  surcharge: number
  surchargeLabel: string
  paid: number
  separateDeposit: number
  total: number
  creditApplied: number
}

/** From the sum of the goods to what is still to be paid. */
export function CheckoutAmountBreakdown(amounts: CheckoutAmounts) {
  const { subtotal, discount, quantityDiscount, surcharge, surchargeLabel } = amounts
  const { planCredits, paid, separateDeposit, total, creditApplied } = amounts
  const lines: [string, number, string?][] = [
    [surchargeLabel, surcharge, '+ '],
    ['Desconto por quantidade', quantityDiscount, '− '],
    ['Desconto', discount, '− '],
    ['Créditos do plano', planCredits, '− '],
    ['Já recebido', paid, '− '],
    ['Caução separada', separateDeposit, '− '],
    ['Crédito de devolução', creditApplied, '− '],
  ]
  const due = Math.max(0, roundCurrency(total - creditApplied))
  return (
    <ol aria-label="Resumo dos valores da compra" aria-live="polite">
      <Amount name="Subtotal">{currency(subtotal)}</Amount>
      {lines
        .filter(([, amount]) => amount > 0)
        .map(([name, amount, sign]) => (
          <Amount key={name} name={name}>
            {sign}
            {currency(amount)}
          </Amount>
        ))}
      <Amount name={creditApplied > 0 ? 'Restante após crédito' : 'Total a receber'}>
        <b>{currency(due)}</b>
      </Amount>
    </ol>
  )
}

/** How the sum of this sale came about. */
export const SaleAmounts = ({ checkout: { draft, figures } }: { checkout: Checkout }) => (
  <CheckoutAmountBreakdown
    subtotal={figures.itemsSubtotal + figures.quantityDiscount}
    quantityDiscount={figures.quantityDiscount}
    discount={draft.discount}
    planCredits={figures.petPlanCredit}
    surcharge={figures.saleSurchargeAmount}
    surchargeLabel={surchargeName(draft)}
    paid={figures.tablePaidAmount}
    separateDeposit={figures.unpaidDepositAmount}
    creditApplied={figures.creditApplied}
    total={figures.checkoutTotal}
  />
)

const Amount = ({ name, children }: { name: string; children: ReactNode }) => (
  <li>
    <span>{name}</span>
    <span>{children}</span>
  </li>
)
