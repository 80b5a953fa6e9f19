/*
 * Runs the purchases:create channel against a shop opened anew for each test, then checks the
 * answers and what the tables hold. invoice() gives one valid form, and a test overrides the
 * fields it wants to change. The cases cover what a purchase writes, what a repeated form gets
 * back, that a refusal leaves no rows, and who may enter a purchase. The request id stays the same
 * unless overridden, so the order of calls within a test matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { setSetting } from '../../frame/settings'
import { stockProduct, stockVariant } from '../../sale/sale-fixtures'
import type { PurchaseRequest } from './types'

let shop: Shop
let coffee: number
let shirt: number
let small: number
beforeEach(async () => {
  // The shop's evening: in UTC the next day has begun.
  shop = await openShop({ login: ritaPin, at: '2026-03-02T01:30:00.000Z' })
  // Supplier 2 is inactive and serves one of the refusals. Supplier 1 has a punctuated document,
  // while the stored invoice is expected to show its digits alone.
  shop.db.exec(`INSERT INTO suppliers (id, name, document, active, created_at, updated_at)
    VALUES (1, 'Torrefação Serra', '11.222.333/0001-81', 1, '', ''), (2, 'Fechado', '', 0, '', '')`)
  coffee = stockProduct({ name: 'Café', stock: 10, cost: 4 })
  shirt = stockProduct({ name: 'Camisa', stock: 5, price: 50, cost: 20 })
  small = stockVariant({ product_id: shirt, name: 'P', stock: 2, price: 50, cost: 20 })
  stockVariant({ product_id: shirt, name: 'M', stock: 3, price: 50, cost: 20 })
})
afterEach(() => shop.close())

const all = (sql: string) => shop.db.prepare(sql).raw().all()
/**
 * The lines come to 31.5 + 48 + 0 + 10.5 = 90, and the freight of 10 makes the total of 100. The
 * line with updateStock false is stored without moving the stock, and the one with quantity 0
 * leaves no row.
 */
const invoice = (more: PurchaseRequest = {}): PurchaseRequest => ({
  requestId: 'purchase-0001',
  supplierId: '1',
  invoiceNumber: '7788',
  accessKey: '3526 0311.2223 3300 0181 5500 1000 0077 8810 0007 7881',
  freight: '10,00',
  total: 100,
  installments: '3',
  items: [
    { productId: coffee, quantity: '6', unitCost: '5,25', total: 31.5 },
    { productId: shirt, variantId: small, quantity: 2, unitCost: 24 },
    { productId: coffee, quantity: 1, unitCost: 0, updateStock: false },
    { description: 'Etiquetas', quantity: 1, unitCost: 10.5 },
    { productId: coffee, quantity: 0 },
  ],
  ...more,
})

test('an invoice brings its goods, their cost and what is to be paid, once', async () => {
  const answer = await shop.invoke('purchases:create', invoice())
  expect(answer).toMatchObject({
    purchase: { entry_date: '2026-03-01', subtotal: 100, freight: 10, total: 100, status: 'received' },
    invoice: { number: '7788', issuer_document: '11222333000181', issuer_name: 'Torrefação Serra', status: 'manual' },
  })
  const written = () => ({
    stock: all('SELECT stock, cost, supplier_id, cloud_stock_force FROM products ORDER BY id'),
    sizes: all('SELECT stock, cost FROM product_variants ORDER BY id'),
    lines: all(
      'SELECT description, quantity, total, stock_applied_quantity, stock_before, stock_after FROM purchase_items',
    ),
    payables: all('SELECT description, person, amount, due_date, installment FROM accounts'),
    movements: all(
      'SELECT variant_id, quantity, previous_stock, new_stock, reason, sync_eligible FROM stock_adjustments',
    ),
  })
  const after = written()
  // Coffee takes the new cost of 5.25 as it is, not averaged with the 10 held at 4. The shirt's
  // cost is the mean of its sizes weighted by stock: (4 × 24 + 3 × 20) / 7 = 22.285714. The last
  // installment takes the odd cent, and the first falls due on the entry date.
  expect(after).toEqual({
    stock: [
      [16, 5.25, 1, 0],
      [7, 22.285714, 1, 0],
    ],
    sizes: [
      [4, 24],
      [3, 20],
    ],
    lines: [
      ['Item da compra', 6, 31.5, 6, 10, 16],
      ['Item da compra', 2, 48, 2, 2, 4],
      ['Item da compra', 1, 0, 0, 16, 16],
      ['Etiquetas', 1, 10.5, 0, null, null],
    ],
    payables: [
      ['Nota de entrada 7788 • parcela 1/3', 'Torrefação Serra', 33.33, '2026-03-01', '1/3'],
      ['Nota de entrada 7788 • parcela 2/3', 'Torrefação Serra', 33.33, '2026-04-01', '2/3'],
      ['Nota de entrada 7788 • parcela 3/3', 'Torrefação Serra', 33.34, '2026-05-01', '3/3'],
    ],
    movements: [
      [null, 6, 10, 16, 'Entrada manual da nota 7788', 1],
      [small, 2, 2, 4, 'Entrada manual da nota 7788', 1],
    ],
  })

  // The same form, its fields in another order.
  const repeated = Object.fromEntries(Object.entries(invoice()).reverse())
  // The field names are sorted before hashing, so the hash matches and the stored answer comes
  // back.
  expect(await shop.invoke('purchases:create', repeated)).toEqual({ ...answer, deduplicated: true })
  await expect(shop.invoke('purchases:create', invoice({ freight: 11 }))).rejects.toThrow(
    'Esta nota já foi registrada com outros dados.',
  )
  expect(written()).toEqual(after)
  expect(await shop.invoke('purchases:list', { search: 'serra' })).toMatchObject([
    { supplier_name: 'Torrefação Serra' },
  ])

  // The request id stays taken after a cancellation, so an old form cannot bring the goods in
  // again.
  shop.db.exec("UPDATE purchases SET status = 'cancelled'")
  await expect(shop.invoke('purchases:create', invoice())).rejects.toThrow('não será criada outra entrada')
})

test('what is refused leaves nothing behind, and its form can be sent again', async () => {
  // A good coffee line goes ahead of the faulty one, so that stock added for it before the refusal
  // would show.
  const one = (line: object) => ({ items: [invoice().items![0]!, { productId: coffee, quantity: 1, ...line }] })
  const gin = stockProduct({ name: 'Gim', fraction_sale_enabled: 1 })
  const refused: [wrong: PurchaseRequest, refusal: string][] = [
    [{ requestId: 'a/b' }, 'Identificador da nota inválido.'],
    [{ photoPageIds: ['p1'] }, 'Confira as fotos, produtos e valores antes de registrar.'],
    [{ supplierId: 2 }, 'O fornecedor selecionado não está disponível.'],
    [{ total: 0 }, 'Informe o valor total da nota de entrada.'],
    [{ accessKey: '123' }, 'A chave de acesso deve conter 44 dígitos.'],
    [{ notes: 'n'.repeat(1e6) }, 'pode ter até 2000 caracteres'],
    [one({ quantity: '-2' }), 'Confira os valores e as quantidades da nota.'],
    [one({ quantity: '1e9' }), 'pode passar de 999.999.999,99'],
    [one({ productId: 99 }), 'O produto escolhido na nota não existe mais.'],
    [one({ productId: shirt }), 'Escolha o tamanho/cor de Camisa antes de lançar o estoque.'],
    [one({ variantId: small }), 'A variação escolhida na nota não pertence ao produto'],
    [
      one({ productId: gin, variantId: stockVariant({ product_id: gin, name: 'Dose' }) }),
      'Faça a entrada do produto fracionado na unidade-base.',
    ],
    [one({ productId: stockProduct({ name: 'Cesta', recipe_enabled: 1 }) }), 'Cesta: o estoque é controlado'],
  ]
  for (const [wrong, refusal] of refused)
    await expect(shop.invoke('purchases:create', invoice(wrong)), refusal).rejects.toThrow(refusal)
  expect(all('SELECT stock FROM products WHERE id <= 2')).toEqual([[10], [5]])
  // An empty request table means that purchase-0001 is still free, which the next step relies on.
  for (const table of ['purchases', 'purchase_items', 'accounts', 'stock_adjustments', 'purchase_write_requests532'])
    expect(all(`SELECT * FROM ${table}`)).toEqual([])

  await shop.invoke('purchases:create', invoice())
  // The new request id gets past the check for repeats, so it is the access key that stops this
  // entry.
  await expect(shop.invoke('purchases:create', invoice({ requestId: 'purchase-0002' }))).rejects.toThrow(
    'Esta chave de acesso já foi lançada.',
  )
})

// A total of 1.00 is 100 cents for 120 parts, so some must be 0: rounding each up to 0.01 would
// come to 1.20. The impossible due date does not stop the purchase.
test('many installments of a small sum add up to it, none below nothing', async () => {
  await shop.invoke('purchases:create', {
    total: 1,
    installments: 120,
    issuerName: 'Feira',
    firstDueDate: '2026-13-45',
  })
  const amounts = all('SELECT amount FROM accounts').flat() as number[]
  expect([amounts.length, Math.min(...amounts), Math.round(amounts.reduce((sum, each) => sum + each) * 100)]).toEqual([
    120, 0, 100,
  ])
  expect(all('SELECT issuer_name FROM purchase_invoices')).toEqual([['Feira']])
})

// The invoice is stored first, so a repeat would otherwise be answered as known. The refusals show
// that rights come before that lookup.
test('a cashier and a terminal enter no invoice, not even one that is known', async () => {
  await shop.invoke('purchases:create', invoice())
  shop.login(julianaPin)
  await expect(shop.invoke('purchases:create', invoice())).rejects.toThrow(
    'pode alterar as notas de entrada e o estoque.',
  )
  // Back to the login that may enter invoices, so that it is the device's role that refuses the
  // next call.
  shop.login(ritaPin)
  setSetting('device_role', 'terminal')
  await expect(shop.invoke('purchases:create', invoice())).rejects.toThrow('são gerenciados pelo computador Host')
})
