/*
 * Runs the bulk change and the deletion of customers through the shop's channels against a
 * database with three equal customers. The first tests check which values change, for whom, and
 * which requests are refused with nothing changed. The last one walks through the rights that a
 * deletion asks for.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: julianaPin })
  // Leaves active out; the rows expected below rely on its default of 1.
  const add = shop.db.prepare(
    "INSERT INTO customers (id, name, tags, credit_limit, created_at, updated_at) VALUES (?, 'Cliente', 'antigo', 80, '', '')",
  )
  for (const id of [1, 2, 3]) add.run(id)
})
afterEach(() => shop.close())

/**
 * With raw() a row comes as an array in the order of the columns, so it can be compared with a
 * plain list.
 */
const stored = () =>
  shop.db.prepare('SELECT id, active, tags, credit_limit FROM customers ORDER BY id').raw().all() as unknown[][]

// The expected list holds active, tags and limit. Blank tags and an empty limit keep 'antigo' and
// 80, while a limit of -50 is stored as 0.
test.each<[string, object, [number, string, number]]>([
  ['status', { active: 0 }, [0, 'antigo', 80]],
  ['status as a form sends it', { active: '0', tags: ' ', credit_limit: '' }, [0, 'antigo', 80]],
  ['tags', { active: null, tags: ' vip ' }, [1, 'vip', 80]],
  ['limit', { credit_limit: -50 }, [1, 'antigo', 0]],
])('changes the %s of the chosen ones and nothing else', async (_, changes, [active, tags, limit]) => {
  // 0 and 'x' are no ids, 3 stands twice and 99 has no row, so one customer is changed.
  const answer = await shop.invoke('customers:bulk-update', { ids: [0, 'x', 3, 3, 99], changes })
  expect(answer).toEqual({ ok: true, count: 1 })
  expect(stored()).toEqual([
    [1, 1, 'antigo', 80],
    [2, 1, 'antigo', 80],
    [3, active, tags, limit],
  ])
})

// The second object holds settings to store before the request is made.
test.each<[string, object, object, string]>([
  ['without customers', {}, { ids: ['x'], changes: { active: 1 } }, 'Selecione ao menos um cliente.'],
  ['without a change', {}, { ids: [1], changes: { tags: '', active: '' } }, 'Escolha ao menos uma alteração.'],
  [
    'on a terminal',
    { device_role: 'terminal', host_device_name: 'Balcão' },
    { ids: [1], changes: { active: 0 } },
    'Os clientes são gerenciados pelo computador Host (Balcão).',
  ],
])('changes nothing %s', async (_, settings, request, message) => {
  for (const [key, value] of Object.entries(settings))
    shop.db.prepare('INSERT OR REPLACE INTO settings (key, value) VALUES (?, ?)').run(key, value)
  await expect(shop.invoke('customers:bulk-update', request)).rejects.toThrow(message)
  expect(stored()[0]).toEqual([1, 1, 'antigo', 80])
})

test('a deletion needs the owner at the screen and one person with both rights', async () => {
  const request = { id: 1, ids: [], pin: ritaPin, reason: 'Cadastro duplicado' }
  // Juliana is signed in, so the owner's PIN in the request is not enough.
  await expect(shop.invoke('customers:delete', request)).rejects.toThrow('Somente o proprietário ou um administrador')
  shop.login(ritaPin)
  // Leaves Juliana the right to customers alone. Her PIN then fails for the other right, though
  // the owner is at the screen.
  shop.db.exec(`UPDATE users SET permissions_json = '["customers"]' WHERE username = 'juliana'`)
  await expect(shop.invoke('customers:delete', { ...request, pin: julianaPin })).rejects.toThrow(
    '“Excluir contas e autorizar estornos”',
  )
  expect(stored()).toHaveLength(3)
  // The empty ids of the request give way to its single id.
  expect(await shop.invoke('customers:delete', request)).toMatchObject({ ok: true, count: 1, definitive: true })
  expect(await shop.invoke('customers:bulk-delete', { ...request, ids: [2, 3] })).toMatchObject({ count: 2 })
  expect(stored()).toEqual([])
})
