/*
 * Makes up the past sales of the parts shop, shift by shift, and returns those that were not
 * cancelled. One running counter picks the car, the parts, the way of paying and the
 * cancellations, so the choices follow a fixed pattern. Each car must hold the very model object
 * that keys the map of parts, because a Map finds objects by identity.
 */
import { roundCurrency } from '../../../common/money'
import type { SalePayload } from '../../../common/selling/sale'
import { state } from '../../../main/frame/state'
import { createSale } from '../../../main/sale/create'
import { cancelSaleAuthoritatively } from '../../../main/sales-history/cancel/cancel'
import { duringOneSession, forEachShift } from '../days'
import { ownerPin } from '../record'
import type { Car } from './garage'
import type { Part } from './goods'
import type { KnownModel } from './vehicles'

export type SoldPart = { sale: number; product: number; car: Car }

const ways = ['cash', 'pix_manual', 'debit_manual', 'credit_manual', 'pix_manual', 'credit_store']

/** Five weeks at the counter: nearly everybody buys for a car, some on credit, and one in forty brings all of it back. */
export async function sellPartsForWeeks(
  cars: readonly Car[],
  fitting: ReadonlyMap<KnownModel, readonly Part[]>,
): Promise<SoldPart[]> {
  const sold: SoldPart[] = []
  let served = 0
  await forEachShift(
    ({ cashier, customers, later }) =>
      duringOneSession(async () => {
        // The end is set once per shift while the counter runs on: after 10 served, a shift of 6
        // customers takes numbers 10 to 15.
        for (const end = served + customers; served < end; served++) {
          later(21)
          const car = cars[(served * 7) % cars.length]!
          const parts = fitting.get(car.of)!
          const bought = [
            parts[(served * 3) % parts.length]!,
            ...(served % 3 ? [] : [parts[(served * 5 + 1) % parts.length]!]),
          ]
          // Of seven parts, customer 3 would pick place 9 % 7 = 2 and again 16 % 7 = 2; the Set
          // makes one line of them. Customers 0, 6, 12 and so on pay cash and name no car.
          const sale = await sell(car, [...new Set(bought)], ways[served % ways.length]!, served % 6 > 0)
          // A cancelled sale stays out of the list. The others go in at the front, so the newest
          // comes first.
          if (served % 40 === 39) {
            later(4)
            const approver = { id: state.currentOperator!.id, name: state.currentOperator!.name }
            await cancelSaleAuthoritatively({ saleId: sale, reason: 'Peça errada para o modelo', approver })
          } else sold.unshift({ sale, product: bought[0]!.id, car })
        }
      }, cashier),
    { since: 35 },
  )
  return sold
}

async function sell(car: Car, parts: readonly Part[], way: string, namesCar: boolean): Promise<number> {
  const total = roundCurrency(parts.reduce((sum, { price }) => sum + price, 0))
  // The sale wants the catalogue's id and the model year, so these must come after the spread of
  // the car, whose own id they replace.
  const { id } = await createSale({
    items: parts.map(({ id }) => ({ id, quantity: 1 })),
    payments: [{ methodCode: way, amount: total }],
    customerId: car.customer_id,
    customerName: car.customer,
    ...(namesCar && { vehicleContext: { ...car, id: car.catalog_vehicle_id, year: car.model_year } }),
    ...(way === 'credit_store' && { creditTerms: { adminPin: ownerPin, installments: 1, dueDays: 30 } }),
    requestedDocumentType: 'non_fiscal',
    printAfterSale: false,
  } as SalePayload)
  return id
}
