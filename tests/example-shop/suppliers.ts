import { updateProduct } from '../../main/catalog/price-and-stock/product'
import { setStock } from '../../main/catalog/price-and-stock/stock'
import { addDaysDate, now } from '../../main/frame/clock'
import { insertRecord } from '../../main/records/write'
import { receiveLot } from '../../main/stock/lots/lots'
import { issuers } from './files/supplier-invoices'
import { productNamed } from './named'

/** Who brings what. Of each, something is nearly used up. */
const suppliers = [
  {
    name: 'Atacado Boa Mesa',
    document: issuers.groceries.document,
    phone: '1130004411',
    brings: ['Arroz', 'Feijão', 'Açúcar', 'Café'],
    low: ['Café', 'Macarrão'],
  },
  {
    name: 'Distribuidora Zumbá',
    document: issuers.drinks.document,
    phone: '1130004422',
    brings: ['Refrigerante', 'Guaraná', 'Suco'],
    low: ['Suco'],
  },
  {
    name: 'Laticínios Boa Cria',
    document: issuers.dairy.document,
    phone: '1130004433',
    brings: ['Leite', 'Iogurte', 'Queijo'],
    low: ['Leite'],
  },
]

/** Lots by the days that are left of them; the first is past its date. */
const lots: [name: string, quantity: number, days: number][] = [
  ['Iogurte', 6, -2],
  ['Leite', 24, 5],
  ['Pão de Forma', 10, 9],
]

export function meetSuppliers(): void {
  for (const { brings, low, ...supplier } of suppliers) {
    const { id } = insertRecord({ table: 'suppliers', data: supplier }) as { id: number }
    for (const name of [...brings, ...low]) updateProduct(productNamed(name), { supplier_id: id }, now())
  }
}

export function fillTheStoreroom(): void {
  for (const [name, quantity, days] of lots)
    receiveLot({
      productId: productNamed(name).id,
      quantity,
      expirationDate: addDaysDate(days),
      lotCode: `L${100 + days}`,
    })
  for (const name of suppliers.flatMap(({ low }) => low)) setStock(productNamed(name), 2, now())
}
