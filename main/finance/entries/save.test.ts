/*
 * Sends forms to `finance:save` in a shop opened anew before each test, and checks both the answer
 * and the rows left in the database. One slip is the ground for many of the forms: the tests
 * spread it and replace what they are about. A first save of it makes supplier 1, and later steps
 * lean on that id. Refusals are checked against the tables too, since a supplier could otherwise
 * outlive the entry it was made for.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { EntryForm } from '../../../common/finance/entry-form'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import { reader } from '../../sales-history/cancel/cancel-fixtures'

let shop: Shop
beforeEach(async () => {
  // Half past eleven at night at UTC-3 is already 02:30 on 1 August in UTC, so a day taken from
  // UTC would come out as 2026-08-01 instead of 2026-07-31.
  shop = await openShop({ login: ritaPin, at: '2026-07-31T23:30:00-03:00' })
  // Customer 1, with a capital and an accent that the search by name below leaves out.
  shop.db.exec("INSERT INTO customers (name, created_at, updated_at) VALUES ('Ana Lúcia', '', '')")
})
afterEach(() => shop.close())

const save = (form: EntryForm) => shop.invoke('finance:save', form)
const rows = (sql: string) => reader(shop).all(sql)

/**
 * Text throughout, as a form sends it. The blanks around the description and the punctuation of
 * the supplier's document are there to be stripped.
 */
const slip: EntryForm = {
  type: 'payable',
  description: ' Farinha ',
  amount: '100.00',
  due_date: '2026-08-10',
  supplier_name: 'Moinho Zumbá',
  supplier_document: '11.444.777/0001-61',
  create_supplier: '1',
  document_number: '4821-7',
  attachment_path: '/anexos/1.pdf',
}

test('a slip in three installments brings its supplier with it, and the next one finds them', async () => {
  const saved = await save({ ...slip, installment_count: '3', installment_interval_days: '30' })
  expect(saved).toMatchObject({ installmentsCreated: 3, intervalDays: 30, person: 'Moinho Zumbá', supplier_id: 1 })
  // The group ends in a random UUID, so it is taken from the answer; every part must then bear the
  // same one.
  const { recurrence_group } = saved
  const part = (installment: string, due_date: string, amount: number) =>
    expect.objectContaining({
      description: `Farinha • parcela ${installment}`,
      installment,
      due_date,
      amount,
      recurrence_group,
      attachment_path: slip.attachment_path,
      status: 'open',
    })
  // 100.00 in three gives 33.33 twice and leaves the odd cent to the last part. Thirty days from
  // 10 August is 9 September, and thirty more is 9 October: the interval counts days, not months.
  expect(saved.series).toEqual([
    part('1/3', '2026-08-10', 33.33),
    part('2/3', '2026-09-09', 33.33),
    part('3/3', '2026-10-09', 33.34),
  ])
  // Another name with the same document leads to the same supplier, and the stored name wins over
  // the typed one.
  expect(await save({ ...slip, supplier_name: 'Zumbá Alimentos' })).toMatchObject({
    person: 'Moinho Zumbá',
    supplier_id: 1,
  })
  expect(rows('SELECT name, document, note FROM suppliers')).toEqual([
    { name: 'Moinho Zumbá', document: '11444777000161', note: 'Cadastrado ao importar o boleto 4821-7' },
  ])
})

test('who owes is found by name, and what is entered as paid was paid on the shop’s day', async () => {
  const owed: EntryForm = { type: 'receivable', description: 'Aluguel do freezer', amount: 50, status: 'paid' }
  // Neither a due date nor a paid amount is sent: the entry falls due on the shop's day and counts
  // as paid in full, 50 of 50.
  expect(await save({ ...owed, person: 'ana  lucia' })).toMatchObject({
    customer_id: 1,
    due_date: '2026-07-31',
    paid_at: '2026-07-31T12:00:00',
    paid_amount: 50,
  })
  await save(slip)
  // Somebody who owes may be a supplier as well. The id settles it, so the name makes no second
  // customer.
  expect(await save({ ...owed, supplier_id: '1', person: 'Moinho Zumbá' })).toMatchObject({ customer_id: null })
  expect(rows('SELECT name FROM customers')).toHaveLength(1)
})

// Each case spoils one thing in a slip that would otherwise be stored. `1O0` has a letter O in it,
// and 0.02 is two cents for three parts.
test.each<[EntryForm, string]>([
  [{ amount: '' }, 'Informe um valor maior que zero.'],
  [{ amount: '0,00' }, 'Informe um valor maior que zero.'],
  [{ amount: '-10' }, 'Informe um valor maior que zero.'],
  [{ amount: '1O0' }, 'Informe um valor maior que zero.'],
  [{ amount: '0.02', installment_count: 3 }, 'O valor não chega a um centavo'],
  [{ due_date: '2026-02-31' }, 'Vencimento inválido.'],
  [{ due_date: '0260-07-08' }, 'Vencimento inválido.'],
  [{ description: ' ' }, 'Informe a descrição.'],
  [{ status: 'partial' as never }, 'Status inválido.'],
  [{ paid_amount: '-5' }, 'Confira o valor já pago.'],
  [{ customer_id: 9 }, 'Cliente ou fornecedor não encontrado.'],
  [{ type: 'receivable', person: 'Novo Cliente', supplier_id: 9 }, 'Cliente ou fornecedor não encontrado.'],
])('%o is refused, and leaves nobody behind', async (wrong, refusal) => {
  await expect(save({ ...slip, ...wrong })).rejects.toThrow(refusal)
  // The slip asks for a new supplier, so an empty result also shows that none was kept from a save
  // that failed.
  expect(rows('SELECT id FROM suppliers UNION ALL SELECT id FROM accounts')).toEqual([])
  expect(rows('SELECT id FROM customers')).toHaveLength(1)
})

test('a supplier is made by the owner, at the Host', async () => {
  // The right to edit finances is not enough to make a supplier: the first refusal is about who is
  // logged in, the second about the machine.
  shop.db.exec(`UPDATE users SET permissions_json = '["sell","finance_edit"]' WHERE name = 'Juliana'`)
  shop.login(julianaPin)
  await expect(save(slip)).rejects.toThrow('Somente o proprietário ou um administrador')
  shop.login(ritaPin)
  setSettings({ device_role: 'terminal' })
  await expect(save(slip)).rejects.toThrow('O cadastro automático do fornecedor são gerenciados pelo computador Host')
  expect(rows('SELECT id FROM suppliers UNION ALL SELECT id FROM accounts')).toEqual([])
})

test('an entry is edited under a PIN, and only in what was sent', async () => {
  const { id } = await save(slip)
  // Without a PIN the edit is refused even though the owner is logged in.
  await expect(save({ id, description: 'Fubá' })).rejects.toThrow('PIN inválido.')
  expect(await save({ id, description: 'Fubá', pin: ritaPin })).toMatchObject({ description: 'Fubá', amount: 100 })
  expect(rows('SELECT due_date, supplier_id FROM accounts')).toEqual([{ due_date: '2026-08-10', supplier_id: 1 }])
})
