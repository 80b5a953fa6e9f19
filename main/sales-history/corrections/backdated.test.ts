/*
 * Runs backdated sales through the shop's channels and compares stock, drawer and stored rows
 * before and after. A new till is opened before each test and closed after it, so numbers and
 * books start equal and no test sees another's sales. The requests come from one default, two
 * coffees at 10 paid in cash, of which a test overrides only what it is about.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { openTill, stockProduct, stockVariant } from '../../sale/sale-fixtures'
import type { BackdatedSaleRequest } from './backdated'
import { books, methodId, storedSale } from './correction-fixtures'

let shop: Shop
/**
 * The product's id, set anew before each test. The default request reads it when it is called, not
 * when the tests are declared.
 */
let coffee = 0
beforeEach(async () => {
  shop = await openTill()
  shop.login(ritaPin)
  coffee = stockProduct({ name: 'Café', price: 10, stock: 10 })
})
afterEach(() => shop.close())

/** The shop's clock stands at 09:00 of Friday, 31/07/2026. */
const enter = (request: Partial<BackdatedSaleRequest> = {}) =>
  shop.invoke('sales:create-retroactive', {
    businessDate: '2026-07-25',
    businessTime: '23:30',
    items: [{ productId: coffee, quantity: 2 }],
    paymentMethodId: methodId(shop, 'cash'),
    reason: 'Anotada no caderno',
    ...request,
  })
/**
 * The time is read too, because a backdated sale moves its stock movements to the day on which it
 * happened.
 */
const movements = () => shop.db.prepare('SELECT quantity, reason, created_at FROM stock_adjustments').all()

test('last Saturday’s forgotten sale stands on Saturday, and today’s drawer does not move', async () => {
  const before = books(shop)
  const { saleId, number, total, sale } = await enter({ discount: 5, customerName: ' Ana ' })
  // Two coffees at 10 less the discount of 5 make 15, and the number carries the day of the sale,
  // not the day of entry.
  expect([total, number.slice(0, 10), sale.payments]).toMatchObject([15, 'VR20260725', [{ amount: 15 }]])
  expect(storedSale(shop, saleId)).toMatchObject({
    business_date: '2026-07-25',
    business_time: '23:30:00',
    // Already Sunday in Greenwich.
    created_at: '2026-07-26T02:30:00.000Z',
    cash_session_id: null,
    customer_name: 'Ana',
    fiscal_requested: 0,
    sale_origin: 'retroactive_admin',
    status: 'completed',
  })
  // Without adjustStock neither the drawer nor the stock differs, and no movement is written.
  expect([books(shop), movements()]).toEqual([before, []])
  const again = await enter()
  expect(again.number).not.toBe(number)
})

test('goods that still lie on the shelf on paper leave it: by the product, its size and its parts', async () => {
  const shirt = stockProduct({ name: 'Camisa', stock: 7 })
  const sizes = ['M', 'G'].map(name =>
    stockVariant({ product_id: shirt, name, price: 50, stock: name === 'M' ? 4 : 3 }),
  )
  // The cake is made of two coffees, so selling one takes coffee from the shelf.
  const cake = stockProduct({
    name: 'Bolo',
    price: 30,
    stock: 5,
    recipe_enabled: 1,
    recipe_items_json: JSON.stringify([{ componentProductId: coffee, quantity: 2, unit: 'UN' }]),
  })
  const before = books(shop)
  const items = [
    { productId: coffee, quantity: 1 },
    { productId: coffee, quantity: 2, unitPrice: 0 },
    { productId: shirt, quantity: 1, variantId: sizes[1]! },
    { productId: cake, quantity: 1 },
  ]
  const { saleId, number, total } = await enter({ items, adjustStock: true })
  // 10 for the coffee, 0 for the two whose price was sent as 0, 50 for the shirt and 30 for the
  // cake.
  expect(total).toBe(90)
  // Coffee goes from 10 to 5: one, two, and two more inside the cake. The shirt goes from 7 to 6.
  // The cake shows 2, as many as five coffees still allow at two each.
  expect(books(shop).products).toMatchObject([{ stock: 5 }, { stock: 6 }, { stock: 2 }])
  const movement = { reason: `Venda retroativa ${number}`, created_at: '2026-07-26T02:30:00.000Z' }
  expect(movements()).toEqual([
    { ...movement, quantity: -1 },
    { ...movement, quantity: -2 },
    { ...movement, quantity: -1 },
  ])
  // Only size G, the one named in the request, went from 3 to 2.
  expect(shop.db.prepare('SELECT stock FROM product_variants').pluck().all()).toEqual([4, 2])

  // Cancelling has to return the size and the cake's coffees as well, or the books would not equal
  // those from before.
  await shop.invoke('sales:cancel', { saleId, reason: 'Lançada em dobro', pin: ritaPin })
  expect(books(shop)).toEqual(before)
})

test('a sale that took nothing gives nothing back: not when it is edited, and not when it is cancelled', async () => {
  const before = books(shop)
  const corrected = { pin: ritaPin, reason: 'Eram três' }
  const { saleId } = await enter()
  // Three coffees raise the total to 30, yet the stock stays at 10, since this sale never took its
  // goods from there.
  await shop.invoke('sales:update-items', { ...corrected, saleId, items: [{ productId: coffee, quantity: 3 }] })
  expect([storedSale(shop, saleId).total, books(shop)]).toEqual([30, before])
  await shop.invoke('sales:cancel', { ...corrected, saleId })
  expect(books(shop)).toEqual(before)

  const taken = await enter({ adjustStock: true })
  const items = [{ productId: coffee, quantity: 3 }]
  await shop.invoke('sales:update-items', { ...corrected, saleId: taken.saleId, items })
  // The same edit twice: the first takes the stock from 8 to 7, and the second must leave it there
  // instead of taking three again.
  await shop.invoke('sales:update-items', { ...corrected, saleId: taken.saleId, items })
  expect(books(shop).products).toMatchObject([{ stock: 7 }])
  await shop.invoke('sales:cancel', { ...corrected, saleId: taken.saleId })
  expect(books(shop)).toEqual(before)
})

// The shop's clock stands at 09:00, so 09:04 lies within the five minutes allowed and 09:06 does
// not. " abc " is five characters long with its blanks, and is refused because they do not count.
// The negative quantity names product 1, which has to exist because the product is looked up
// first.
test.each<[string, Partial<BackdatedSaleRequest>, string | null]>([
  ['four minutes ahead: another clock', { businessDate: '2026-07-31', businessTime: '09:04' }, null],
  ['six minutes ahead', { businessDate: '2026-07-31', businessTime: '09:06' }, 'não pode ter data futura'],
  [
    'the last century',
    { businessDate: '1999-12-31', businessTime: '12:00' },
    'Escolha uma data posterior a 01/01/2000.',
  ],
  ['the 31st of February', { businessDate: '2026-02-31' }, 'A data informada não existe'],
  ['no date', { businessDate: '' }, 'Informe uma data e um horário válidos.'],
  ['no goods', { items: [] }, 'Adicione pelo menos um produto'],
  ['no reason', { reason: ' abc ' }, 'Informe o motivo do lançamento retroativo.'],
  ['no method', { paymentMethodId: 0 }, 'Escolha uma forma de pagamento ativa.'],
  ['a product that is gone', { items: [{ productId: 99, quantity: 1 }] }, 'Produto da linha 1 não foi encontrado.'],
  ['a negative quantity', { items: [{ productId: 1, quantity: -1 }] }, 'Informe a quantidade da linha 1.'],
])('%s', async (_, request, refusal) => {
  const sales = () => shop.db.prepare('SELECT count(*) FROM sales').pluck().get()
  if (refusal) await expect(enter(request)).rejects.toThrow(refusal)
  else await enter(request)
  // The till is new for each case, so a refusal must leave no sale at all, not even a partly
  // written one.
  expect(sales()).toBe(refusal ? 0 : 1)
})

test('a debt needs terms, a size must be named, and a cashier enters nothing', async () => {
  await expect(enter({ paymentMethodId: methodId(shop, 'credit_store') })).rejects.toThrow('use o módulo Fiados')
  await expect(enter({ paymentMethodId: methodId(shop, 'customer_credit') })).rejects.toThrow('utilizado pelo checkout')
  const shirt = stockProduct({ name: 'Camisa' })
  for (const name of ['M', 'G']) stockVariant({ product_id: shirt, name })
  await expect(enter({ items: [{ productId: shirt, quantity: 1 }] })).rejects.toThrow('A variação da linha 1')
  // The cashier logs in last, because the refusals above must come from the request and not from
  // the role.
  shop.login(julianaPin)
  await expect(enter()).rejects.toThrow('Somente o proprietário ou um administrador pode lançar uma venda retroativa.')
})
