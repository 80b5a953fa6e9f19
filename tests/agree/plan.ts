/*
 * Puts one prepaid bath plan into the day and lets tills sell baths against it. sellPlan works at
 * the Host alone: it saves the customer, the service, the pet, the plan and the contract there, in
 * that order, as the later calls need the customer's and the plan's ids. bathe works at any till
 * and reads the contract from that till's own database, so it gives null until the pet and the
 * service have arrived as well. Each bath goes into day.books as a sale without goods or money.
 */
import { ritaPin } from '../shop'
import type { Place } from './books'
import type { Day } from './day'

/** Rex has a plan of more baths than anybody gives him in a day. */
export async function sellPlan(day: Day): Promise<void> {
  const { host } = day
  const mark = day.newCustomer(day.books.host)
  await host.invoke('db:insert', { table: 'customers', data: { name: 'Dona do Rex', phone: mark, whatsapp: mark } })
  // Found again by the mark that was just stored as the phone, since the insert's own answer is
  // not used.
  const customerId = day.customerId(day.books.host, mark)!
  await host.invoke('products:save', {
    data: { sku: 'BANHO', name: 'Banho', price: 80, product_type: 'service', stock: 0 },
  })
  await host.invoke('petshop:pet:save', { customerId, name: 'Rex' })
  const { id: planId } = await host.invoke('petshop:plan:save', { name: 'Banhos', creditsTotal: 1000 })
  await host.invoke('petshop:plan-contract:save', { planId, customerId })
}

/** A till asks nobody before the plan pays. Now and then it was a mistake, and the bath is given back. */
export async function bathe(day: Day, at: Place): Promise<string | null> {
  const { books, draw } = day
  const till = day.till(at)
  // Without a contract the list is empty and contract is undefined; a missing pet or service comes
  // as null from its subquery.
  const [contract] = till.db
    .prepare<[], { id: number; customerId: number; petId: number; productId: number }>(
      `SELECT c.id, c.customer_id AS customerId, (SELECT id FROM customer_pets) AS petId,
         (SELECT id FROM products WHERE sku = 'BANHO') AS productId FROM petshop_plan_contracts c`,
    )
    .all()
  if (!contract?.petId || !contract.productId) return null
  const { customerId, petId, productId } = contract
  // The lineKey ties this choice to the item whose line_key is also 'a'; the two must stay equal.
  const choice = { productId, lineKey: 'a', petId, planContractId: contract.id, creditsUsed: 1 }
  const requestId = `bath-of-the-day-${day.next()}`
  // One bath at 80 less a discount of 80 leaves 0 to pay, hence no payments. The price in sellPlan
  // and both discounts here have to change together.
  await day.askSurely(at, 'sales:create', {
    requestId,
    customerId,
    items: [{ id: productId, quantity: 1, line_key: 'a' }],
    discount: 80,
    petshopPlanCreditDiscount: 80,
    petshopContext: { customerId, items: [choice] },
    payments: [],
  })
  const sale = till.db
    .prepare<[string], { id: number; uuid: string }>('SELECT id, sync_uuid AS uuid FROM sales WHERE request_id = ?')
    .get(requestId)!
  const isMistake = draw.chance(0.3)
  if (isMistake) await till.invoke('sales:cancel', { saleId: sale.id, reason: 'O cliente desistiu', pin: ritaPin })
  else books.baths += 1
  const state = isMistake ? 'cancelled' : 'sold'
  // A cancelled bath is written down too, but only one that stands raises books.baths.
  books.sales.push({ at, uuid: sale.uuid, took: [], total: 0, cash: 0, lines: [], settled: true, state })
  return isMistake ? 'dá um banho pelo plano e o cancela' : 'dá um banho pelo plano'
}
