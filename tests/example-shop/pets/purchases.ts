/*
 * Gives the pet shop its sales of the last eight days, six customers a day, 48 in all. Each day
 * runs at its own past time and inside one session, with the clock moved on between customers. The
 * places of day and customer choose the pet, the goods and the way of paying.
 */
import type { SalePayload } from '../../../common/selling/sale'
import { createSale } from '../../../main/sale/create'
import { atThatTime, duringOneSession } from '../days'
import { productNamed } from '../named'
import { withFullShelves } from '../sales'
import type { Guest } from './records'

const dayMs = 24 * 60 * 60_000
const days = 8
const customersADay = 6
const baths = ['Banho Pequeno', 'Banho Médio', 'Banho e Tosa']
/**
 * These are the first words of product names in the shop's own list, so a product renamed there
 * must still be found by them.
 */
const goods = ['Ração Patudo Adulto', 'Petisco', 'Shampoo', 'Ração Miauzinho', 'Antipulgas']

/** The baths and bags of food of the last days, each paid at the till for one pet. */
export const sellToFamilies = (guests: readonly Guest[]): Promise<void> =>
  withFullShelves(async () => {
    // Counts down from eight days ago to yesterday, so the sales are made in order of time and
    // today stays free.
    for (let ago = days; ago > 0; ago--)
      await atThatTime(Date.now() - ago * dayMs, later =>
        duringOneSession(async () => {
          for (let at = 0; at < customersADay; at++) {
            later(35)
            // Day 8 starts with guest 104 % 75 = 29 and goes on in steps of five.
            await sell(guests[(ago * 13 + at * 5) % guests.length]!, ago + at)
          }
        }),
      )
  })

function sell({ id: petId, customerId }: Guest, at: number) {
  const bath = productNamed(baths[at % baths.length]!)
  const good = productNamed(goods[at % goods.length]!)
  // For number 5 the basket holds "Banho e Tosa" at 130 and the large bag of food at 189.90, paid
  // by PIX as 5 is odd: 319.90 in one payment.
  const bought = at % 3 ? [bath, good] : [good]
  return createSale({
    customerId,
    items: bought.map(({ id }) => ({ id, quantity: 1, line_key: `line-${id}` })),
    payments: [
      { methodCode: at % 2 ? 'pix_manual' : 'cash', amount: bought.reduce((sum, { price }) => sum + price, 0) },
    ],
    petshopContext: { customerId, items: [{ productId: bath.id, lineKey: `line-${bath.id}`, petId }] },
    requestedDocumentType: 'non_fiscal',
    printAfterSale: false,
  } as SalePayload)
}
