/*
 * Plays returns, write-offs and lent crates day by day from the `events` queue, oldest first.
 * Refunds to customers go through `payBack`, which asks for a quote and then records the return
 * with it; `setApart` records goods taken off the shelf without any sale. The repairs use
 * `soldLines` and `payBack` too, so a change to either reaches them as well.
 */
import type { CreditDisposition } from '../../common/selling/returns'
import type { SalePayload } from '../../common/selling/sale'
import { state } from '../../main/frame/state'
import { recordReturn } from '../../main/returns/goods/record'
import { quoteReturnMoney } from '../../main/returns/money/quote'
import { createSale } from '../../main/sale/create'
import type { ShopDay } from './days'
import { customerNamed, productNamed } from './named'
import { ownerPin } from './record'

/**
 * `happens` may return a promise or nothing; the loop awaits both alike.
 */
type Event = { ago: number; happens(): unknown }

/** What came back, and what is still to come back, in the order of the days. */
const events: Event[] = [
  { ago: 30, happens: () => lendCrates(6) },
  { ago: 24, happens: () => takeBack('cash') },
  { ago: 17, happens: () => takeBack('pix') },
  { ago: 10, happens: () => setApart('Iogurte', 3, 'quarantine') },
  { ago: 8, happens: () => setApart('Tomate', 1.4, 'loss') },
  { ago: 5, happens: () => takeBack('credit') },
  { ago: 2, happens: () => lendCrates(12) },
]

/** What has happened since the last day on which the shop was open. */
export async function takeBackGoodsOf({ ago, later }: ShopDay): Promise<void> {
  // Events of closed days are caught up here, each one once, and one is finished before the next
  // begins.
  while (events[0] && events[0].ago >= ago) {
    later(7)
    await events.shift()!.happens()
  }
}

/** One thing of the last sale to a customer whose name is known. */
function takeBack(creditDisposition: CreditDisposition): void {
  // The highest sale id counts as the last. Comparing with 0 also leaves out rows where customer
  // or product is null.
  const line = state.db
    .prepare<[], SoldLine>(
      `${soldLines} WHERE s.status = 'completed' AND s.sale_type = 'sale' AND s.customer_id > 0 AND i.product_id > 0
       ORDER BY s.id DESC LIMIT 1`,
    )
    .get()!
  payBack(line, creditDisposition)
}

type SoldLine = { saleId: number; customerId: number; saleItemId: number; productId: number | null }

export const soldLines = `SELECT s.id AS saleId, s.customer_id AS customerId, i.id AS saleItemId, i.product_id AS productId
  FROM sales s JOIN sale_items i ON i.sale_id = s.id`

/**
 * `item` is what remains of the line: its own id and the product's.
 */
export function payBack({ saleId, customerId, ...item }: SoldLine, creditDisposition: CreditDisposition): void {
  // One piece goes back, however many were sold.
  const asked = { saleId, customerId, creditDisposition, items: [{ ...item, quantity: 1 }], pin: ownerPin }
  // The quote has to come first, and for the very same request, because its hash is handed in with
  // the return.
  const { quoteHash } = quoteReturnMoney(asked)
  recordReturn({
    ...asked,
    quoteHash,
    financialReturn: true,
    refundAdminPin: ownerPin,
    refundConfirmed: true,
    reasonCode: 'wrong_item',
  })
}

function setApart(name: string, quantity: number, destination: 'quarantine' | 'loss'): void {
  const items = [{ productId: productNamed(name).id, quantity, destination }]
  recordReturn({ returnType: 'internal', inventoryOrigin: 'internal', reasonCode: 'expired', items, pin: ownerPin })
}

/** Beer without a deposit: the bar owes the bottles. */
function lendCrates(quantity: number) {
  const { id, price } = productNamed('Cerveja')
  const customerName = 'Lanchonete do Zeca'
  const customerId = customerNamed(customerName).id
  return createSale({
    items: [{ id, quantity }],
    payments: [{ methodCode: 'pix_manual', amount: price * quantity }],
    returnableDepositMode: 'unpaid',
    customerId,
    customerName,
    requestedDocumentType: 'non_fiscal',
    printAfterSale: false,
  } as SalePayload)
}
