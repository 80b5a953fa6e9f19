import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, type Shop } from '../../tests/shop'
import { saveCheckoutCustomer } from './checkout-customer'

let shop: Shop
beforeEach(async () => {
  shop = await openShop()
})
afterEach(() => shop.close())

const save = (input: object) => saveCheckoutCustomer({ ...input })
const ana = {
  name: 'Ana Souza',
  document: '529.982.247-25',
  phone: '(11) 98765-4321',
  city: 'Santos',
  cityCode: '3548500',
}

test('one CPF is one customer, and what the form leaves out stays', () => {
  const first = save(ana)
  expect(first).toMatchObject({ document: '52998224725', whatsapp: '11987654321', taxpayer_indicator: 9 })
  expect(save({ name: 'Outra', document: ana.document, createOnly: true })).toEqual(first)
  expect(save({ name: 'Ana S. Lima', document: ana.document, email: 'ana@example.com' })).toMatchObject({
    id: first.id,
    name: 'Ana S. Lima',
    phone: '11987654321',
    city_code: '3548500',
  })
  // Typed as somebody new at the till: the form's empty fields are no answers.
  const blank = { id: '', email: '', address: '', city: '', cityCode: '', zipCode: '' }
  expect(save({ ...blank, name: 'Ana S. Lima', document: ana.document, address: 'Rua 1' })).toMatchObject({
    id: first.id,
    email: 'ana@example.com',
    address: 'Rua 1',
    city: 'Santos',
    city_code: '3548500',
  })
  // The code of the old city would put the new address on documents of the wrong one.
  expect(save({ id: first.id, city: 'Campinas' })).toMatchObject({ name: 'Ana S. Lima', city_code: '' })
})

test.each([
  [{ name: 'A' }, 'Informe o nome completo do cliente.'],
  [{ document: '111' }, 'Confira o CPF/CNPJ do cliente.'],
  [{ id: 2, document: ana.document }, 'Este CPF/CNPJ já pertence a outro cadastro. Selecione o cliente correto.'],
  [{ id: 99, document: '' }, 'Cliente não encontrado. Selecione novamente.'],
  [{ email: 'ana@' }, 'Confira o e-mail do cliente.'],
  [{ cityCode: '9548500' }, 'Informe o código IBGE do município com 7 dígitos ou deixe vazio.'],
])('refuses %j and writes nothing', (change, message) => {
  save(ana)
  save({ name: 'Bia' })
  const customers = () => shop.db.prepare('SELECT * FROM customers').all()
  const before = customers()
  expect(() => save({ name: 'Caio', ...change })).toThrow(message)
  expect(customers()).toEqual(before)
})

test('an order to another address leaves the one that the shop knows as it is; where there is none, it tells it', () => {
  const buyer = { name: 'Ana Prado', phone: '18999990001' }
  const order = { ...buyer, address: 'Rua das Acácias', number: '12', complement: '', city: 'Assis' }
  const { id } = save(buyer)
  expect(save(order)).toMatchObject({ id, address: 'Rua das Acácias', number: '12', city: 'Assis' })
  save({ id, address: 'Rua Velha', number: '7', complement: 'apto 3' })
  expect(save(order)).toMatchObject({ id, address: 'Rua Velha', number: '7', complement: 'apto 3' })
})
