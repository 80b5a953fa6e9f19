import { type Place, sumOf } from '../books'
import type { Day } from '../day'
import { takenBy } from './selling'

/** The company's phone sells without any computer; the Host hears of it with its next exchange, now and then twice. */
export async function sellByPhone(day: Day, at: Place): Promise<string | null> {
  const { books, draw, company } = day
  const { cloud, account } = company
  const good = draw.one(day.goods.filter(({ boxed }) => !boxed))
  const row = [...account.catalog.values()].find(({ product, deleted }) => product.sku === good.code && !deleted)
  if (!row) return null
  const size = (row.product.variants as { sku: string; name: string }[] | undefined)?.find(one => one.sku === good.size)
  const quantity = draw.one(good.amounts)
  const sale = cloud.sellOnPhone(account, {
    items: [{ catalogKey: row.catalogKey, quantity, ...(size && { size: size.name }) }],
    printReceipt: false,
  })
  if (draw.chance(0.3)) cloud.sendAgain(account, sale)
  const { syncUuid, total } = sale.payload as { syncUuid: string; total: number }
  const took = takenBy([{ good, quantity }])
  books.sales.push({ at, uuid: syncUuid, took, total: sumOf([total]), cash: total, goods: [good], state: 'phone' })
  // The Host has not heard of it yet when it counts.
  books.move(1, took, -1)
  books.pay(at, total)
  return `o celular vende ${quantity} ${good.size ?? good.code} por ${total}`
}
