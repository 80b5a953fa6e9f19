import type { CheckoutRefusal, SalePayload } from '../../common/selling/sale'
import type { PdvDatabase } from '../../main/database/connection'
import type { Line } from '../program/line'

/** Goods of several kinds, bought by a customer whom the shop knows. */
export function basket(db: PdvDatabase): SalePayload {
  const id = (table: string, name: string) =>
    db.prepare<[string], number>(`SELECT id FROM ${table} WHERE name LIKE ?`).pluck().get(`${name}%`)!
  return {
    checkoutDiagnostics: true,
    printAfterSale: false,
    items: [
      { id: id('products', 'Pão Francês'), quantity: 0.35 },
      { id: id('products', 'Leite'), quantity: 12 },
      { id: id('products', 'Misto Quente'), quantity: 2 },
      { id: id('products', 'Camiseta'), variant_id: id('product_variants', 'Azul M'), quantity: 1 },
    ],
    customerId: id('customers', 'Antônio'),
    payments: [{ methodCode: 'cash', amount: 1 }],
  }
}

/** What a basket costs: the program says so when too little is paid for it. */
export async function priced(line: Line, payload: SalePayload): Promise<number> {
  const { checkoutFailure } = (await line.invoke('sales:create', payload)) as CheckoutRefusal
  return checkoutFailure.details.total
}
