/*
 * Checks how customers are stored and recognised, by the editor, the till, an imported sheet and
 * the functions themselves. One helper writes records as told, unchecked, to set up old or odd
 * data; the other goes through the editor's channels, where what is typed is checked. The tests
 * then compare what a change keeps, refuses or clears, and whom a set of signs means.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../tests/shop'
import type { Signs } from './known'
import { type CustomerRow, knownCustomer, saveCustomer } from './save'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: ritaPin })
})
afterEach(() => shop.close())

const cpf = '52998224725'
const phone = '11987654321'
/**
 * As told, fields are stored without being checked or brought into form, so marks and invalid
 * values survive. Answers with the new ids in the order given.
 */
const add = (...people: Partial<CustomerRow>[]) =>
  people.map(person => saveCustomer(person, undefined, { asTold: true }))
const edit = (data: object, id?: number) =>
  id
    ? shop.invoke('db:update', { table: 'customers', id, data })
    : shop.invoke('db:insert', { table: 'customers', data })

test('a couple with one CPF is stored by the editor, and saved again by editor and till', async () => {
  const ana = await edit({ name: 'Ana', phone, document: '529.982.247-25' })
  const rui = await edit({ name: 'Rui', phone, document: cpf })
  expect([ana, rui]).toMatchObject([{ document: cpf }, { document: cpf }])
  const typed = { name: 'Rui', document: cpf, phone }
  expect(await shop.invoke('checkout:customer-save', { ...typed, id: rui!.id, address: 'Rua 1' })).toMatchObject({
    id: rui!.id,
    address: 'Rua 1',
  })
  // The same CPF is no change, so it isn't checked again. The name and phone left out here are
  // taken from the stored record.
  expect(await edit({ document: cpf, notes: 'Portão azul' }, ana!.id)).toMatchObject({ notes: 'Portão azul' })
  // Typed as somebody new, the name tells which of them it is; a son is one more.
  expect(await shop.invoke('checkout:customer-save', { ...typed, createOnly: true })).toMatchObject({ id: rui!.id })
  // The CPF and phone fit two customers but the name fits neither, so a third record with the next
  // id is made.
  expect(await shop.invoke('checkout:customer-save', { ...typed, name: 'Davi' })).toMatchObject({ id: rui!.id + 1 })
  expect(shop.db.prepare('SELECT name FROM customers ORDER BY id').pluck().all()).toEqual(['Ana', 'Rui', 'Davi'])
})

test('what was stored long ago keeps nobody from saving, what is typed now is checked', async () => {
  // None of document, email and municipality code would pass the check if typed today.
  const [id] = add({ name: 'Ana', phone, document: '123', email: 'ana', city: 'Santos', state: 'SP', city_code: '7' })
  const kept = { document: '123', email: 'ana', city_code: '7' }
  expect(await edit({ notes: 'x', document: '123' }, id)).toMatchObject(kept)
  expect(await shop.invoke('checkout:customer-save', { id, name: 'Ana Luz', ...kept })).toMatchObject(kept)
  // One digit off from what is stored makes it a change, and only changes are checked.
  await expect(edit({ document: '124' }, id)).rejects.toThrow('Confira o CPF/CNPJ do cliente.')
  await expect(edit({ email: 'ana@' }, id)).rejects.toThrow('Confira o e-mail do cliente.')
  // Cities are compared folded: capitals alone are no move, so the code stays. Campinas is one,
  // and the code is emptied.
  expect(await edit({ city: 'SANTOS' }, id)).toMatchObject({ city_code: '7' })
  expect(await edit({ city: 'Campinas' }, id)).toMatchObject({ city_code: '' })
})

test('a sheet that moves a customer takes the old municipality away, and says so', async () => {
  add({ name: 'Ana', city: 'Santos', state: 'SP', city_code: '3548500' })
  const path = join(shop.desktop.root, 'clientes.csv')
  writeFileSync(path, 'Nome;Cidade\nAna;Campinas')
  shop.desktop.answers.push([path])
  const preview = await shop.invoke('customers:import:choose', { kind: 'customers' })
  // The sheet has no column for the code, yet the preview must list its removal beside the new
  // city, and nothing else.
  const changes = [{ label: 'Cidade' }, { label: 'Código IBGE', from: '3548500', to: '' }]
  expect(preview).toMatchObject({ changed: [{ changes }] })
  await shop.invoke('customers:import:commit', { token: (preview as { token: string }).token })
  expect(shop.db.prepare('SELECT city, city_code FROM customers').all()).toEqual([{ city: 'Campinas', city_code: '' }])
})

// The third column is the name of the customer who must be found, or undefined where the signs may
// mean nobody. A document held by two needs a name to settle it.
test.each<[string, Partial<Signs>, string | undefined]>([
  ['a document, whatever the name', { document: cpf, name: 'Outra' }, 'Ana Souza'],
  ['a document of two, by the name', { document: '11222333000181', name: 'loja do zé' }, 'Loja do Zé'],
  ['nobody by a document of two alone', { document: '11222333000181' }, undefined],
  ['a code', { code: 'A7' }, 'Zé'],
  ['a name and a number, with the country', { name: 'bia  lima', phone: '+55 21 3333-4444' }, 'Bia Lima'],
  ['no namesake with another number', { name: 'Bia Lima', phone: '1155556666' }, undefined],
  ['who is reached there, under a short name', { name: 'Bia', phone: '2133334444' }, 'Bia Lima'],
  ['no namesake with another document', { name: 'Ana Souza', document: '11144477735' }, undefined],
  ['nobody who was deleted', { name: 'Caio' }, undefined],
  ['a CNPJ with letters, however it was stored', { document: '12.ABC.345/01DE-35' }, 'Bar Novo'],
])('signs mean %s', (_, signs, name) => {
  // Stored as told, the last document keeps its marks and small letters. The search strips the
  // marks and compares with the sought number both as it is and in small letters, so
  // 12abc34501de35 is found.
  add(
    { name: 'Ana Souza', document: '529.982.247-25' },
    { name: 'Zé', document: '11222333000181', external_code: 'A7' },
    { name: 'Loja do Zé', document: '11222333000181' },
    { name: 'Bia Lima', whatsapp: '(21) 3333-4444' },
    { name: 'Caio', deleted_at: '2026-01-01' },
    { name: 'Bar Novo', document: '12.abc.345/01de-35' },
  )
  expect(knownCustomer(signs)?.name).toBe(name)
})
