import { type Place, phone, sumOf } from '../books'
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
  const line = { good, quantity, price: total }
  const took = takenBy([line])
  books.sales.push({ at, uuid: syncUuid, took, total: sumOf([total]), cash: total, lines: [line], state: 'phone' })
  // The Host has not heard of it yet when it counts.
  books.move(phone, took, -1)
  books.pay(at, total)
  return `o celular vende ${quantity} ${good.size ?? good.code} por ${total}`
}

/** A waiter's order, to be taken away. It waits at the Host until somebody charges it, and takes nothing from the shelf. */
export async function order(day: Day, at: Place): Promise<string | null> {
  const { draw, company } = day
  const { cloud, account } = company
  const row = draw.one(
    [...account.catalog.values()].filter(
      ({ product, deleted }) => !deleted && day.books.labels.has(String(product.sku)),
    ),
  )
  const quantity = 1 + draw.below(3)
  const command = cloud.orderAtTable(account, { items: [{ catalogKey: row.catalogKey, quantity }] })
  if (draw.chance(0.3)) cloud.sendAgain(account, command)
  day.books.orders.push({ at, mark: String(command.payload.remoteOrderId), quantity })
  return `o garçom pede ${quantity} ${row.product.sku}`
}
