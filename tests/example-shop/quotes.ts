/*
 * Writes the example shop's quotes day by day. `proposals` is a queue with the oldest first, and
 * `writeQuotesOf` takes from its front whatever is due, so the days must be played from the past
 * towards today.
 */
import { saveQuote } from '../../main/quotes/save'
import type { ShopDay } from './days'
import { customerNamed, productNamed } from './named'

/**
 * The open record lets further terms, such as a discount, pass through to the quote unnamed.
 */
type Proposal = { ago: number; customer: string; title: string; goods: [name: string, quantity: number][] } & Record<
  string,
  unknown
>

/** Proposals on every part of their way; `thenStatus` is what became of one since. */
const proposals: Proposal[] = [
  {
    ago: 20,
    customer: 'Escola Pequeno Mundo',
    title: 'Lanche do mês',
    goods: [['Biscoito', 40]],
    discountType: 'percent',
    discountValue: 5,
    thenStatus: 'sent',
  },
  {
    ago: 13,
    customer: 'Lanchonete do Zeca',
    title: 'Reposição da semana',
    goods: [
      ['Arroz', 10],
      ['Feijão', 8],
    ],
    thenStatus: 'approved',
  },
  {
    ago: 9,
    customer: 'Oficina Dois Irmãos',
    title: 'Café da oficina',
    goods: [
      ['Café', 6],
      ['Açúcar', 6],
    ],
    thenStatus: 'rejected',
  },
  {
    ago: 4,
    customer: 'Beatriz Nogueira',
    title: 'Festa de aniversário',
    goods: [
      ['Refrigerante', 12],
      ['Gelo', 4],
    ],
    additional: 15,
    thenStatus: 'negotiation',
  },
  {
    ago: 1,
    customer: 'Vanessa Teles',
    title: 'Cesta de Ano-Novo',
    goods: [
      ['Arroz', 1],
      ['Feijão', 2],
      ['Café', 1],
    ],
  },
]

/** What customers asked for since the last day on which the shop was open. */
export function writeQuotesOf({ ago }: ShopDay): void {
  // A proposal from a closed day waits for the next open one: that of 13 days ago is written when
  // the shop opens 12 days ago. Shifting it out keeps it from being written twice.
  while (proposals[0] && proposals[0].ago >= ago) {
    const { ago: _, customer, goods, thenStatus, ...terms } = proposals.shift()!
    const { id, phone } = customerNamed(customer)
    const items = goods.map(([name, quantity]) => {
      const product = productNamed(name)
      const { price } = product
      return { productId: product.id, description: product.name, unit: product.unit, quantity, unitPrice: price }
    })
    const quote = { ...terms, customerId: id, customerName: customer, customerPhone: phone, items }
    const saved = saveQuote(quote)
    // Saved a second time under the id just given, now with its later status.
    if (thenStatus) saveQuote({ ...quote, id: saved.id, status: thenStatus })
  }
}
