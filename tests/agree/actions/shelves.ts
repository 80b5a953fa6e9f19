/*
 * Changes goods at the Host: deliveries, counts, new goods, labels, removals and photos. The Host
 * is asked first, then the books get the same change. New goods enter the shelves, the list of
 * goods and the labels together, because the other actions draw from these; removal takes them out
 * of the last two but keeps the shelf.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { roundCurrency } from '../../../common/money'
import { sha256, webp } from '../../photo-shop'
import { ritaPin } from '../../shop'
import type { Day } from '../day'
import { type Good, isComposed, millilitres, place } from '../goods'
import { shownAt } from './selling'

/**
 * Composed goods and boxes are left out of deliveries and counts.
 */
const onShelf = (day: Day): Good[] => day.goods.filter(good => !isComposed(good) && !good.boxed)

export async function receive(day: Day): Promise<string> {
  const { draw, books } = day
  const { host } = day
  const goods = draw.shuffled(onShelf(day)).slice(0, 1 + draw.below(3))
  // Stays in the order of goods, because the books and the returned words pair the two by index.
  const delivery = goods.map(good => {
    const { id, variantId } = shownAt(host, good)!
    return { productId: id, ...(variantId && { variantId }), quantity: 1 + draw.below(12) }
  })
  const { entries } = await host.invoke('stock:bulk-preview', { entries: delivery })
  await day.askSurely(books.host, 'stock:bulk-add', { entries, requestId: `delivery-of-the-day-${day.next()}` })
  // Some places are kept in millilitres: 3 pieces of a place listed with 500 are booked as 1500.
  // Places not listed count by the piece.
  for (const [index, good] of goods.entries())
    books.move(books.host, [{ [place(good)]: delivery[index]!.quantity * (millilitres[place(good)] ?? 1) }])
  return `recebe ${goods.map((good, index) => `${delivery[index]!.quantity} ${place(good)}`).join(', ')}`
}

export async function count(day: Day): Promise<string> {
  const { draw, books } = day
  const { host } = day
  const good = draw.one(onShelf(day))
  const { id, variantId } = shownAt(host, good)!
  const stock = 20 + draw.below(40)
  // A sized good has its stock on the variant, any other on the product itself, so each needs its
  // own channel.
  if (variantId)
    await host.invoke('products:save', { id, data: { variants: [{ id: variantId, stock }] }, variantIds: [variantId] })
  else await host.invoke('products:component-stock-set', { id, stock })
  // The places of all sizes under this code. They are handed to the books only when the counted
  // good has a size.
  const sizes = day.goods.filter(({ code, size }) => size && code === good.code).map(place)
  books.count(place(good), stock * (millilitres[place(good)] ?? 1), good.size ? sizes : [])
  return `conta ${stock} ${place(good)}`
}

export async function create(day: Day): Promise<string> {
  const number = day.next()
  // remove finds its goods by this prefix, so the two must change together.
  const code = `NOVO-${number}`
  const stock = day.draw.below(20)
  // Drawn in cents and never below 1: a draw of 2550 gives 26.50.
  const price = roundCurrency(1 + day.draw.below(5000) / 100)
  await day.host.invoke('products:save', { data: { sku: code, name: `Novidade ${number}`, price, stock } })
  day.books.put(code, stock)
  day.goods.push({ code, takes: { [code]: 1 }, amounts: [1, 2] })
  day.books.labels.set(code, { price, name: `Novidade ${number}` })
  return `cadastra ${code} com ${stock}`
}

/** Another price, name or barcode. */
export async function relabel(day: Day): Promise<string> {
  const { draw, books } = day
  const { host } = day
  const code = draw.one([...books.labels.keys()])
  // shownAt looks only at code, size and boxed, so takes and amounts may stay empty.
  const { id } = shownAt(host, { code, takes: {}, amounts: [] })!
  const number = day.next()
  // One of the three is changed. The name is cut at its first dot before the new number is added,
  // so “Novidade 5 • 9” becomes “Novidade 5 • 12” and does not grow with each change.
  const change = draw.one([
    { price: roundCurrency(1 + draw.below(9000) / 100) },
    { name: `${books.labels.get(code)!.name.split(' • ')[0]} • ${number}` },
    { barcode: `${7_891_000_000_000 + number}` },
  ])
  await host.invoke('products:save', { id, data: change })
  books.labels.set(code, { ...books.labels.get(code)!, ...change })
  return `muda ${code}: ${JSON.stringify(change)}`
}

/** Nobody sells it any more; what was sold before still counts. */
export async function remove(day: Day): Promise<string | null> {
  const { draw, books, goods } = day
  const news = goods.filter(({ code }) => code.startsWith('NOVO'))
  if (!news.length) return null
  const good = draw.one(news)
  const { host } = day
  // The id is looked up before the deletion, as shownAt finds no deleted product.
  await host.invoke('products:delete', {
    ids: [shownAt(host, good)!.id],
    pin: ritaPin,
    reason: 'Não vende',
  })
  // From here on nobody can draw it for a sale or a new label. Its shelf is only marked as gone,
  // so earlier sales of it can still be reckoned.
  goods.splice(goods.indexOf(good), 1)
  books.labels.delete(good.code)
  books.shelves.get(good.code)!.gone = true
  return `exclui ${good.code}`
}

/** Another photo, or the first one. */
export async function photograph(day: Day): Promise<string> {
  const { draw, books } = day
  const { host } = day
  const code = draw.one([...books.labels.keys()])
  // The number goes into both the picture and the file name, so a later photo does not overwrite
  // an earlier one.
  const number = day.next()
  const picture = webp(4, 3, number)
  const folder = host.modules.tenantAssetDirectory('product-images')
  mkdirSync(folder, { recursive: true })
  const file = join(folder, `foto-${number}.webp`)
  writeFileSync(file, picture)
  const { id } = shownAt(host, { code, takes: {}, amounts: [] })!
  await host.invoke('products:save', { id, data: { image_path: file } })
  // The books keep the hash of the bytes and not the path, so a photo can be compared by its
  // content wherever it is stored.
  books.photos.set(code, sha256(picture))
  return `fotografa ${code}`
}
