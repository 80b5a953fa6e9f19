/*
 * Sends commands as the phone would and looks at the rows they leave behind. A command that
 * succeeds answers with an object, a refused one with the text of its error.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { obey } from '../../tests/commands'
import { openShop, type Shop } from '../../tests/shop'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, at: '2026-03-10T23:30:00.000-03:00' })
})
afterEach(() => shop.close())

const rows = (table: string) => shop.db.prepare<[], Record<string, unknown>>(`SELECT * FROM ${table} ORDER BY id`).all()

test('a customer is changed by the phone, and no document belongs to two', async () => {
  const ana = { name: 'Ana  Souza', document: '529.982.247-25', phone: '+55 (11) 98765-4321', address: 'Rua A, 1' }
  expect(await obey(shop, 'customer.upsert', ana)).toEqual({ customerId: 1, created: true })
  // Double spaces in the name shrink to one, and document and phone lose their punctuation.
  expect(rows('customers')[0]).toMatchObject({ name: 'Ana Souza', document: '52998224725', phone: '+5511987654321' })
  expect(await obey(shop, 'customer.upsert', { ...ana, name: 'Bia' })).toBe(
    'Este CPF/CNPJ já pertence ao cliente Ana Souza. Abra o cadastro existente para editar.',
  )
  shop.db.exec("UPDATE customers SET whatsapp = '5511987654321', credit_limit = 300")
  // An id of 0 gives way to sourceMasterId. The new phone is carried over to the WhatsApp number,
  // which was the same before; the missing address and the null limit leave what is stored.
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
  // A phone and a document that are not sent are emptied, while the address stays.
  await obey(shop, 'customer.upsert', { id: 1, name: 'Ana' })
  expect(rows('customers')).toMatchObject([{ name: 'Ana', phone: '', document: '', address: 'Rua A, 1' }])
  expect(await obey(shop, 'supplier.upsert', { name: 'A' })).toBe('Informe o nome do fornecedor.')
  expect(await obey(shop, 'supplier.upsert', { name: 'Atacado', contact_name: 'Rui' })).toMatchObject({ supplierId: 1 })
})
