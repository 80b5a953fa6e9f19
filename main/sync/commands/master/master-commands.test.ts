/*
 * Sends commands as the phone would and checks the rows that they leave in the shop's database.
 * The tests turn on what a field means when it is left out, null or oddly written, and on commands
 * that must not take effect twice. A refusal comes back from obey as its message, so it is
 * compared like any other answer.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../../../tests/shop'
import { stockProduct } from '../../../sale/sale-fixtures'
import { obey } from '../command-fixtures'

let shop: Shop
beforeEach(async () => {
  // Half past eleven at night in the shop is already the 11th in UTC, so a due date taken from UTC
  // would be a day off.
  shop = await openShop({ cloud: true, at: '2026-03-10T23:30:00.000-03:00' })
})
afterEach(() => shop.close())

const rows = (table: string) => shop.db.prepare<[], Record<string, unknown>>(`SELECT * FROM ${table} ORDER BY id`).all()

test('a category keeps what the phone leaves out, and its products follow its name', async () => {
  const created = await obey(shop, 'category.upsert', { name: ' Bebidas ', kitchenRoute: false, color: 'red' })
  expect(created).toEqual({ categoryId: expect.any(Number), created: true })
  const { categoryId: id } = created as { categoryId: number }
  const category = () => rows('categories').find(row => row.id === id)
  // The name is trimmed, and "red", not being a hex color, gives way to the default.
  expect(category()).toMatchObject({ name: 'Bebidas', color: '#2563eb', icon: 'folder', kitchen_route: 0 })
  stockProduct({ name: 'Suco', category: 'Bebidas' })
  await obey(shop, 'category.upsert', { id, name: 'Sucos', color: '#112233', description: null })
  expect(category()).toMatchObject({ name: 'Sucos', color: '#112233', kitchen_route: 0 })
  expect(rows('products')[0]).toMatchObject({ category: 'Sucos' })

  shop.db.exec(`UPDATE categories SET active = 0, deleted_at = 'x' WHERE id = ${id}`)
  // Saving a removed category by its id brings it back instead of making a second one.
  expect(await obey(shop, 'category.upsert', { id, name: 'Sucos' })).toEqual({ categoryId: id, updated: true })
  expect(category()).toMatchObject({ active: 1, deleted_at: '' })
})

test('a customer is changed by the phone, and no document belongs to two', async () => {
  const ana = { name: 'Ana  Souza', document: '529.982.247-25', phone: '+55 (11) 98765-4321', address: 'Rua A, 1' }
  expect(await obey(shop, 'customer.upsert', ana)).toEqual({ customerId: 1, created: true })
  expect(rows('customers')[0]).toMatchObject({ name: 'Ana Souza', document: '52998224725', phone: '+5511987654321' })
  expect(await obey(shop, 'customer.upsert', { ...ana, name: 'Bia' })).toBe(
    'Este CPF/CNPJ já pertence ao cliente Ana Souza. Abra o cadastro existente para editar.',
  )
  shop.db.exec("UPDATE customers SET whatsapp = '5511987654321', credit_limit = 300")
  // With id 0 the customer is found by sourceMasterId. The WhatsApp number matched the old phone
  // but for the plus sign, so it follows the new one; the absent address and the null limit keep
  // their values.
  await obey(shop, 'customer.upsert', {
    ...ana,
    id: 0,
    sourceMasterId: 1,
    phone: '11 3333-4444',
    address: undefined,
    creditLimit: null,
  })
  expect(rows('customers')).toMatchObject([
    { phone: '1133334444', whatsapp: '1133334444', address: 'Rua A, 1', credit_limit: 300 },
  ])
  await obey(shop, 'customer.upsert', { id: 1, name: 'Ana' })
  // Leaving out phone and document empties them, whereas an absent address stays.
  expect(rows('customers')).toMatchObject([{ name: 'Ana', phone: '', document: '', address: 'Rua A, 1' }])
  expect(await obey(shop, 'supplier.upsert', { name: 'A' })).toBe('Informe o nome do fornecedor.')
  expect(await obey(shop, 'supplier.upsert', { name: 'Atacado', contact_name: 'Rui' })).toMatchObject({ supplierId: 1 })
})

test('a bill in installments is split to the cent', async () => {
  const bill = { kind: 'receivable', name: 'Festa', amount: 100, dueDate: '2026-01-31', installmentCount: 3 }
  expect(await obey(shop, 'account.upsert', bill)).toMatchObject({ accountIds: [1, 2, 3], installmentsCreated: 3 })
  // 100 / 3 gives 33.33, and the cent left over goes to the first part. The dates are 30 days
  // apart, not a month: January 31 leads to March 2 and then April 1.
  expect(rows('accounts')).toMatchObject([
    { description: 'Festa • parcela 1/3', amount: 33.34, due_date: '2026-01-31', type: 'receivable' },
    { description: 'Festa • parcela 2/3', amount: 33.33, due_date: '2026-03-02' },
    { description: 'Festa • parcela 3/3', amount: 33.33, due_date: '2026-04-01', installment: '3/3' },
  ])
  const groups = new Set(rows('accounts').map(row => row.recurrence_group))
  expect([...groups]).toEqual([expect.stringMatching(/^android-/)])
  await obey(shop, 'account.upsert', { description: 'Gás', amountCents: 1999 })
  // It is still the tenth in the shop.
  expect(rows('accounts')[3]).toMatchObject({ amount: 19.99, due_date: '2026-03-10', type: 'payable', status: 'open' })
})

test('a note from the phone changes nothing else of a debt, and a payment is one of the ledger', async () => {
  await obey(shop, 'account.upsert', { type: 'receivable', description: 'Ana', amount: 50, dueDate: '2026-03-20' })
  // Null for amount and status counts as not sent, so the debt stays at 50 and open.
  await obey(shop, 'account.upsert', { id: 1, description: 'Ana', note: 'Liga amanhã', amount: null, status: null })
  const entry = { type: 'receivable', amount: 50, due_date: '2026-03-20', note: 'Liga amanhã' }
  expect(rows('accounts')).toMatchObject([{ ...entry, status: 'open', paid_at: null }])

  await obey(shop, 'account.upsert', { id: 1, description: 'Ana', status: 'paid' })
  const paid = { ...entry, status: 'paid', paid_at: '2026-03-10T12:00:00', paid_amount: 50 }
  expect(rows('accounts')).toMatchObject([paid])
  shop.clock.advance(86_400_000)
  await obey(shop, 'account.upsert', { id: 1, description: 'Ana', status: 'paid' })
  // Paying again a day later neither moves the date of payment nor adds a second entry to the
  // ledger.
  expect(rows('accounts')).toMatchObject([paid])
  expect(rows('account_payments')).toMatchObject([{ amount: 50, authorized_by_name: 'Aplicativo Android' }])
  expect(await obey(shop, 'account.upsert', { id: 1, description: 'Ana', amount: 0 })).toMatch('O total deve ser')
})
