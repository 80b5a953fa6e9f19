/*
 * Plays a shop with two computers, a host and a till, and follows one alternator through sales,
 * claims, a cancellation and a restored copy. After each exchange both databases must show the
 * same stock. The steps build on each other: the stock begins at 5, each sale takes one of the 24
 * V size, and each claim may bring back just the one that was sold.
 */
import { afterEach, expect, test } from 'vitest'
import type { FieldRefusal } from '../../../../../common/field-refusal'
import type { Fields } from '../../../../../common/fields'
import { type Company, openCompany } from '../../../../../tests/company'
import { ritaPin } from '../../../../../tests/shop'

const modules = async () => ({
  ...(await import('../../../../../main/sale/sale-fixtures')),
  ...(await import('../../../../../main/sync/history/recovery')),
  ...(await import('./with-sale')),
})
let company: Company<Awaited<ReturnType<typeof modules>>>
afterEach(() => company.close())

test('a part comes back under the number of its receipt, is approved twice, and is back once on every computer', async () => {
  company = await openCompany({ computers: 2, modules })
  const [host, till] = company.computers as [(typeof company.computers)[0], (typeof company.computers)[0]]
  // The host goes a second time, so that what the till handed over in between can reach it within
  // the same round.
  const exchange = async () => {
    for (const computer of [host, till, host]) await computer.exchange()
  }
  const stocks = () =>
    [host, till].map(({ db }) => db.prepare("SELECT stock FROM products WHERE name = 'Alternador'").pluck().get())
  host.login(ritaPin)
  await host.invoke('cash:open', { openingAmount: 100 })
  const id = host.modules.stockProduct({ name: 'Alternador', stock: 5 })
  host.modules.stockVariant({ product_id: id, name: '12 V', stock: 3 })
  // The sizes add up to the product's 5. One of the 24 V is sold below, which leaves 4.
  const variant_id = host.modules.stockVariant({ product_id: id, name: '24 V', stock: 2 })
  const items = [{ id, variant_id, quantity: 1 }]
  const sale = await host.invoke('sales:create', { items, payments: [host.modules.cash(10)] })
  await exchange()
  expect(stocks()).toEqual([4, 4])

  // A refused field comes back as an answer and not as an exception. It is thrown here, so that a
  // save that should have worked can't fail unnoticed.
  const save = async (form: Fields) => {
    const answer = (await host.invoke('autoparts:warranties:save', form)) as Partial<FieldRefusal> & {
      warranty: Fields & { id: number }
    }
    if (answer.fieldRefusal) throw new Error(answer.fieldRefusal.message)
    return answer.warranty
  }
  const { number } = sale as Fields
  const claim = { productId: id, defectDescription: 'Não carrega' }
  await expect(save({ ...claim, saleNumber: '7' })).rejects.toThrow('Nenhuma venda conhecida')
  await expect(save({ ...claim, quantity: '-2' })).rejects.toThrow('Confira a quantidade.')
  await expect(save({ defectDescription: 'Não carrega' })).rejects.toThrow('Informe o produto e o defeito relatado.')
  await expect(save({ ...claim, id: 99 })).rejects.toThrow('Garantia não encontrada.')
  // The number is typed in small letters and must still find the sale. The claim is merely opened,
  // so nothing moves yet although the part is to be returned.
  const opened = await save({ ...claim, saleNumber: String(number).toLowerCase(), returnToStock: true })
  expect(opened).toMatchObject({ sale_number: number, product_name: 'Alternador', status: 'opened', quantity: 1 })
  expect(opened.protocol).toMatch(/^GAR-\d{8}-000001$/)

  // Sends only the id and the status; the sale, the defect and the opening time have to come from
  // the stored row. This save takes the stock from 4 to 5.
  const approved = await save({ id: opened.id, status: 'approved' })
  expect(approved).toMatchObject({
    sale_number: number,
    defect_description: 'Não carrega',
    opened_at: opened.opened_at,
  })
  // Approved again, now for 3. The old stamp stays, so the stock remains at 5 and doesn't become
  // 8.
  expect(await save({ id: opened.id, status: 'approved', returnToStock: 1, quantity: 3 })).toMatchObject({
    stock_returned_at: approved.stock_returned_at,
  })
  await exchange()
  expect(stocks()).toEqual([5, 5])
  // The receipt said 24 V, so that size is at 2 again and the 12 V is untouched.
  const sizes = till.db.prepare('SELECT name, stock FROM product_variants ORDER BY name').raw().all()
  expect(sizes).toEqual([
    ['12 V', 3],
    ['24 V', 2],
  ])

  // Most receipts come from another till.
  till.login(ritaPin)
  await till.invoke('cash:open', { openingAmount: 100 })
  // Looked up by name in the till's own database, as the host's ids need not hold there.
  const [there, size] = till.db
    .prepare("SELECT product_id, id FROM product_variants WHERE name = '24 V'")
    .raw()
    .get() as [number, number]
  const sold = (await till.invoke('sales:create', {
    items: [{ id: there, variant_id: size, quantity: 1 }],
    payments: [till.modules.cash(10)],
  })) as Fields
  await exchange()
  expect(stocks()).toEqual([4, 4])
  // The host accepts the till's receipt number only once the sale is in its copy of the history.
  await host.modules.syncHostHistory544()
  const other = await save({ ...claim, saleNumber: sold.number, returnToStock: true })
  expect(await save({ id: other.id, status: 'approved' })).toMatchObject({ sale_id: null, sale_number: sold.number })
  await exchange()
  expect(stocks()).toEqual([5, 5])
  expect(till.db.prepare('SELECT name, stock FROM product_variants ORDER BY name').raw().all()).toEqual(sizes)

  // Somebody claims it anew, and then the till takes its sale back.
  await save({ ...claim, saleNumber: sold.number, returnToStock: true, status: 'approved' })
  // One was sold and the older claim has already returned it, so the newer claim's part is taken
  // off again.
  await exchange()
  expect(stocks()).toEqual([5, 5])
  // The cancellation returns the part by itself. Once the host has read the history anew,
  // countPartsElsewhere has to withdraw what the claim had put back, or there would be 6.
  await till.invoke('sales:cancel', { saleId: sold.id as number, reason: 'Devolveu tudo', pin: ritaPin })
  await exchange()
  host.modules.forgetHostHistory()
  await host.modules.syncHostHistory544()
  host.modules.countPartsElsewhere()
  await exchange()
  expect(stocks()).toEqual([5, 5])
  expect(till.db.prepare('SELECT name, stock FROM product_variants ORDER BY name').raw().all()).toEqual(sizes)

  // A copy from before the approval is put back, and somebody approves anew.
  host.db.prepare('UPDATE autoparts_warranties SET stock_returned_at = NULL, quantity = 1 WHERE id = 1').run()
  // Only the host is set back to the time before the approval; the till still counts 5.
  host.db.prepare('UPDATE products SET stock = 4').run()
  host.db.prepare("UPDATE product_variants SET stock = 1 WHERE name = '24 V'").run()
  // The protocol and creation time are the old ones, and so is the movement's key. The host goes
  // from 4 to 5, and the till, which knows that key, must not go to 6.
  await save({ id: opened.id, status: 'approved' })
  await exchange()
  expect(stocks()).toEqual([5, 5])
})
