/*
 * Lists a customer's purchases page by page, each folded around its goods, its payments, the
 * profit if there is one and a link to the sale. The caller keeps the page number; pageOf cuts the
 * list and corrects a number past its end. Nothing is sorted here, so the order is the one in
 * which the sales arrive. The debts section reuses the parts that draw goods and payments.
 */
import { numberOf, textOf } from '../../../common/fields'
import type { Purchase, PurchaseItem, PurchasePayment } from '../../../main/customers/detail/types'
import { moment } from '../../access/team/people/moment'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { formatQuantity3 } from '../../shell/words/formats'
import { orderStatusLabel } from '../../shell/words/orders/labels'
import { paymentMethodLabel, statusLabel } from '../../shell/words/sale/labels'
import { Fold } from './Fold'
import { Pager, pageOf } from './Pager'

/**
 * Thirteen purchases make three pages, the third with a single entry.
 */
const perPage = 6

/** What somebody bought, the latest first. */
export function Purchases({
  sales,
  page: wanted,
  onPage,
}: {
  /** Of the chosen period. */
  sales: readonly Purchase[]
  page: number
  onPage(page: number): void
}) {
  // The wanted page can lie past the end once the list gets shorter. With 7 sales and page 5
  // wanted, pages and page are both 2 and the seventh sale is shown. Pager must get the corrected
  // page, or its buttons would count from the wrong one.
  const { page, pages, entries } = pageOf(sales, wanted, perPage)
  return (
    <section>
      <Head title="Histórico de compras" />
      {entries.length ? (
        <div>
          {entries.map(sale => (
            <OnePurchase key={sale.id} sale={sale} />
          ))}
        </div>
      ) : (
        <EmptyState title="Sem compras registradas" text="" />
      )}
      <Pager name="Compras" page={page} pages={pages} onPage={onPage} />
    </section>
  )
}

function OnePurchase({ sale }: { sale: Purchase }) {
  // The tag is hidden by comparing this label with 'Concluído', so rewording it in the label
  // helpers would bring the tag back on usual sales. The colour comes from the raw status instead.
  const status = purchaseStatusLabel(sale)
  return (
    <Fold
      title={textOf(sale.number) || `#${sale.id}`}
      note={[moment(sale.created_at), ...sale.items.map(({ description }) => textOf(description))].join(' • ')}
      // That it went as usual goes without saying.
      tag={status !== 'Concluído' && <Tag type={toneOf(textOf(sale.status))}>{status}</Tag>}
      amount={moneyText(sale.total)}
    >
      <SoldItems
        items={sale.items}
        count={`PRODUTOS (${numberOf(sale.item_count)})`}
        none="Itens não disponíveis nesta venda antiga."
      />
      <small className="quiet">PAGAMENTO ({numberOf(sale.payment_count)} forma(s))</small>
      <dl className="bill">
        {sale.payments.length ? (
          <Payments of={sale.payments} />
        ) : (
          <Line name={paymentMethodLabel(sale.payment_method)}>{moneyText(sale.total)}</Line>
        )}
        {sale.net_profit !== undefined && (
          <Line name="Lucro">
            <span className={sale.net_profit < 0 ? 'loss' : 'gain'}>{moneyText(sale.net_profit)}</span>
          </Line>
        )}
      </dl>
      <a className="btn" href={`#/vendas?sale=${sale.id}`}>
        Abrir detalhes da venda
      </a>
    </Fold>
  )
}

/** What a purchase or a debt was for. */
export function SoldItems({ items, count, none }: { items: readonly PurchaseItem[]; count: string; none: string }) {
  // The heading arrives ready-made because the callers count differently: a purchase by
  // item_count, a debt by the length of its items.
  return (
    <>
      <small className="quiet">{count}</small>
      {items.length ? (
        <dl className="bill">
          {items.map(item => (
            <Line
              key={item.id}
              name={`${formatQuantity3(item.quantity)} ${textOf(item.unit) || 'UN'} × ${textOf(item.description) || 'Produto'}`}
            >
              {moneyText(item.total)}
            </Line>
          ))}
        </dl>
      ) : (
        <p className="quiet">{none}</p>
      )}
    </>
  )
}

/**
 * Gives bare lines without a list around them, so the caller has to supply the dl. An empty
 * method_name falls through to method_code.
 */
export const Payments = ({ of: payments }: { of: readonly PurchasePayment[] }) =>
  payments.map(payment => (
    <Line key={payment.id} name={paymentMethodLabel(payment.method_name || payment.method_code)}>
      {moneyText(payment.amount)}
    </Line>
  ))

/** An older sale says where its goods went under one of three names. */
function purchaseStatusLabel(sale: Purchase): string {
  // The cast lets the three names be read whether or not the type declares them. The first one
  // that is not empty wins.
  const { fulfillment, fulfillment_type, fulfillmentType } = sale as Partial<Record<string, unknown>>
  // The general sale label is used only when orderStatusLabel answers null or undefined.
  return orderStatusLabel(sale.status, fulfillment || fulfillment_type || fulfillmentType) ?? statusLabel(sale.status)
}

/**
 * Whatever is neither completed nor cancelled, an empty status included, gets the warning colour.
 */
const toneOf = (status: string) => (status === 'completed' ? 'success' : status === 'cancelled' ? 'error' : 'warning')
