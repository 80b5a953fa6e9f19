/*
 * Runs the team and vendor channels against a shop opened anew for each test, with two vendors and
 * sales written straight into the table. The date is fixed in March 2026, so the running month and
 * the months to come are known. The tests follow goals, links and sales through changes of login
 * name, deletion, a switch to a terminal and different periods. Logging in with another PIN
 * changes what the next calls may see.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../tests/shop'
import { vendors } from '../database/schema/shop'
import { insertRow } from '../database/write-row'
import { setSetting } from '../frame/settings'
import { resolveVendor } from './vendor'

let shop: Shop
const at = '2026-03-10T15:00:00.000Z'
/**
 * These ids rest on the order of insertion below: Carla goes first into the empty table, then Rui.
 */
const [carla, rui] = [1, 2]
beforeEach(async () => {
  shop = await openShop({ login: ritaPin, at, settings: { vendors_enabled: '1' } })
  const stamps = { created_at: at, updated_at: at }
  // Carla starts with a goal only on her own record, as kept before goals had months; Rui has
  // none. Several tests depend on that difference.
  insertRow(shop.db, vendors, {
    name: 'Carla',
    commission_percent: 5,
    goal_amount: 1000,
    goal_bonus_enabled: 1,
    goal_bonus_value: 80,
    ...stamps,
  })
  insertRow(shop.db, vendors, { name: 'Rui', commission_percent: 3.33, ...stamps })
})
afterEach(() => shop.close())

/**
 * Not reset between tests, so no two sales in this file share a number.
 */
let number = 0
function sell(sale: {
  total: number
  vendor?: number
  by?: string
  operatorId?: number
  day?: string
  time?: string
  status?: string
}) {
  // A sale is credited by operatorId, by name or by neither, so tests can tell these cases apart.
  // The record's time is 21:30 whatever `time` says, which matters when `time` is empty.
  const { total, vendor = null, by = '', operatorId = null, day = '2026-03-05', time = '', status = 'completed' } = sale
  shop.db
    .prepare(
      `INSERT INTO sales (number, vendor_id, subtotal, total, net_profit, payment_method, created_at, business_date,
         business_time, operator_id, operator_username, status)
       VALUES (?, ?, ?, ?, 1, 'cash', ?, ?, ?, ?, ?, ?)`,
    )
    .run(`T${++number}`, vendor, total, total, `${day}T21:30:00.000Z`, day, time, operatorId, by, status)
}

test('a month counts each sale once, for who sold it and for the vendor, and begins with the vendors’ older goals', async () => {
  // Juliana's first sale carries only her name and the second only her id; both must land on her
  // row, making 1000 in 2 orders. The cancelled 900 and the sale of February must not appear.
  sell({ total: 600, vendor: carla, by: 'juliana' })
  sell({ total: 400, vendor: carla, operatorId: 2 })
  sell({ total: 900, vendor: carla, by: 'juliana', status: 'cancelled' })
  sell({ total: 50, by: 'rita', day: '2026-02-28' })

  const { rows } = await shop.invoke('team:performance', { month: '2026-03' })
  expect(
    rows.map(({ name, amount, orders, progress, bonusDue }) => [name, amount, orders, progress, bonusDue]),
  ).toEqual([
    ['Dona Rita', 0, 0, 0, 0],
    ['Juliana', 1000, 2, 0, 0],
    ['Carla', 1000, 2, 100, 80],
    ['Rui', 0, 0, 0, 0],
  ])

  // The goal is the month's from now on; another one on the vendor's record is for months to come.
  shop.db.prepare('UPDATE vendors SET goal_amount = 5000, goal_bonus_enabled = 0 WHERE id = ?').run(carla)
  // The performance call above has stored 1000 as the goal for March, so the 5000 now on the
  // record must not show here.
  const [first] = await shop.invoke('vendors:performance')
  expect(first).toMatchObject({ goal_amount: 1000, goal_reached: true, goal_bonus_enabled: 1, goal_bonus_due: 80 })
  const wholeMonth = { dateFrom: '2026-03-01', dateTo: '2026-03-31' }
  // The default period ends today and this one on the 31st. Both must give the same row, though
  // only the whole month lets the goals reuse the sums already read.
  expect((await shop.invoke('vendors:performance', wholeMonth))[0]).toEqual(first)
  const [notice, ...others] = await shop.invoke('team:achievements')
  expect(notice).toMatchObject({ id: 'goal-2026-03-vendor:1', message: 'Carla: 2 pedidos • R$ 1000.00 • 100%' })
  expect(others).toEqual([])
  // A notice is handed out once: the same request now finds nothing new.
  expect(await shop.invoke('team:achievements')).toEqual([])

  const year = await shop.invoke('team:history', { year: 2026, kind: 'vendor' })
  expect(year.total).toMatchObject({ actual: 1000, target: 1000, progress: 100, reached: 1, bonus: 80 })
  // Index 3 is April, the first month after the running one.
  expect(year.months.map(({ future }) => future).indexOf(true)).toBe(3)
  await expect(shop.invoke('team:history', { year: 1999 })).rejects.toThrow('Selecione um ano válido.')

  // Who may see the vendors sees the same goals, though the team's are the management's.
  shop.db.exec(`UPDATE users SET permissions_json = '["vendors"]' WHERE username = 'juliana'`)
  shop.login(julianaPin)
  expect((await shop.invoke('vendors:performance'))[0]).toEqual(first)
})

test('whoever opens the reports first in a month finds the vendors’ goals', async () => {
  // No team channel is called before the report, so the goal still stands on Carla's record alone.
  sell({ total: 1000, vendor: carla })
  const { rows } = await shop.invoke('reports:run', { type: 'vendors' })
  expect(rows[0]).toMatchObject({ name: 'Carla', goal_amount: 1000, goal_label: 'Sim', goal_bonus_due: 80 })
})

test('who gets the login name of somebody deleted gets neither their sales nor their goals', async () => {
  const month = '2026-03'
  // The sale carries both the id and the name. The id decides, so the sale stays with the deleted
  // Juliana when a new person takes her name.
  sell({ total: 700, by: 'juliana', operatorId: 2 })
  await shop.invoke('team:save', { month, key: 'user:juliana', goal: { amount: 500 }, linkedVendorKey: 'vendor:2' })
  await shop.invoke('operator:delete', { id: 2, confirmed: true })
  await shop.invoke('operator:save', { name: 'Juliana Dias', username: 'juliana', role: 'cashier', pin: '2580' })
  const { rows } = await shop.invoke('team:performance', { month })
  // Row 0 is Dona Rita. The deleted Juliana still has a row because she has sales and a goal in
  // this month.
  expect(
    rows.slice(1, 3).map(({ name, amount, goal, linkedVendorKey }) => [name, amount, goal.amount, linkedVendorKey]),
  ).toEqual([
    ['Juliana', 700, 500, 'vendor:2'],
    ['Juliana Dias', 0, 0, ''],
  ])
})

const own = { name: 'Juliana', currentPin: julianaPin }
// Each change is a function because the shop is opened only after this table has been built.
test.each([
  [
    'by the owner',
    'juliana.reis',
    () => shop.invoke('operator:save', { id: 2, name: 'Juliana', username: 'juliana.reis' }),
  ],
  ['in capitals alone', 'JULIANA', () => shop.invoke('operator:save', { id: 2, name: 'Juliana', username: 'JULIANA' })],
  [
    'by herself',
    'juliana.reis',
    () => {
      shop.login(julianaPin)
      return shop.invoke('operator:update-profile', { ...own, username: 'juliana.reis' })
    },
  ],
  [
    'at her first access',
    'juliana.reis',
    () => {
      shop.db.exec('UPDATE users SET must_change_credentials = 1 WHERE id = 2')
      shop.login(julianaPin)
      return shop.invoke('operator:complete-first-access', { ...own, username: 'juliana.reis', pin: '7391' })
    },
  ],
])('a login name changed %s leaves her goal, her vendor and her sales hers', async (_, username, change) => {
  const month = '2026-03'
  // This sale follows her by id. The one of 30 below has only her old name and must follow the
  // change too, giving 730. The technician's 5 carries Rita's id, yet Rita must stay at 0.
  sell({ total: 700, by: 'juliana', operatorId: 2 })
  // On a phone.
  sell({ total: 30, by: 'juliana' })
  // In the place of whoever is in charge, a technician sells for nobody.
  sell({ total: 5, by: 'suporte-tecnico', operatorId: 1 })
  await shop.invoke('team:save', { month, key: 'user:juliana', goal: { amount: 500 }, linkedVendorKey: 'vendor:2' })
  await change()
  // Some of the changes leave Juliana logged in, and she would not see Rita's row.
  shop.login(ritaPin)
  const people = async () =>
    (await shop.invoke('team:performance', { month })).rows
      .filter(({ kind }) => kind === 'user')
      .map(row => [row.username, row.amount, row.goal.amount, row.linkedVendorName])
  const hers = [
    ['rita', 0, 0, ''],
    [username, 730, 500, 'Rui'],
  ]
  expect(await people()).toEqual(hers)
  // Here the new name differs from the old one in capitals alone, so the step of giving the old
  // name to somebody else is left out.
  if (username === 'JULIANA') return
  // The newcomer takes the old name and must start at 0, even though the sale of 30 was recorded
  // under just that name.
  await shop.invoke('operator:save', { name: 'Nova Moça', username: 'juliana', role: 'cashier', pin: '2580' })
  expect(await people()).toEqual([...hers, ['juliana', 0, 0, '']])
})

test('a linked vendor is credited with an employee’s sales, on a terminal by the Host’s numbers', async () => {
  // The empty goal is stored as zeros, so these calls matter only for the link.
  const link = (key: string, linkedVendorKey: string) =>
    shop.invoke('team:save', { month: '2026-03', key, goal: {}, linkedVendorKey })
  await expect(link('vendor:1', 'vendor:2')).rejects.toThrow('Vincule o vendedor a um funcionário.')
  await expect(link('user:juliana', 'vendor:9')).rejects.toThrow('Selecione um vendedor ativo.')
  await link('user:juliana', 'vendor:2')

  shop.login(julianaPin)
  expect(await shop.invoke('team:context')).toEqual({ id: rui, name: 'Rui' })
  const own = await shop.invoke('team:performance')
  expect(own).toMatchObject({ linkedVendorId: rui, canManage: false, vendors: [] })
  expect(own.rows.map(({ name }) => name)).toEqual(['Juliana', 'Rui'])
  // A vendor chosen explicitly wins over the link to Rui, and 'none' means no vendor rather than
  // the linked one.
  expect([resolveVendor(carla), resolveVendor('none')]).toEqual([carla, null])
  expect(() => resolveVendor(9)).toThrow('Selecione um vendedor ativo.')

  // Here Carla is the vendor that the Host numbers 2.
  setSetting('device_role', 'terminal')
  // The map leads from the Host's number to the local id. The stored link 'vendor:2' therefore
  // means Carla, local id 1, and no longer Rui.
  setSetting('host_master_local_id_map', JSON.stringify({ vendors: { 2: carla } }))
  expect(resolveVendor()).toBe(carla)
  shop.login(ritaPin)
  await expect(link('user:juliana', '')).rejects.toThrow('Metas e vendedores são gerenciados pelo computador Host')
  setSetting('vendors_enabled', '0')
  // With vendors switched off, even an explicit choice gives none.
  expect(resolveVendor(carla)).toBeNull()
})

test('the ranking of a period and its hours, with what each vendor earns', async () => {
  sell({ total: 100.1, vendor: rui, time: '18:00:00' })
  sell({ total: 100.1, vendor: rui, time: '22:00:00' })
  // Without a time of its own this sale counts at 21:30, the time of its record, and so falls
  // within the hours from 18:00 to 21:59 below.
  sell({ total: 70, vendor: carla, time: '' })
  sell({ total: 40, vendor: carla, time: '09:00:00' })
  sell({ total: 30, vendor: carla, day: '2026-02-27' })

  const sums = async (period: object) =>
    (await shop.invoke('vendors:performance', period)).map(row => [row.name, row.sale_count, row.commission_due])
  // Commission is taken on the total: 3.33 percent of 200.20 is 6.67.
  expect(await sums({})).toEqual([
    ['Rui', 2, 6.67],
    ['Carla', 2, 5.5],
  ])
  expect(await sums({ hourFrom: '18:00', hourTo: '21:59' })).toEqual([
    ['Rui', 1, 3.33],
    ['Carla', 1, 3.5],
  ])
  // The period ends before it begins, so no sale matches, but active vendors are still listed, by
  // name as their totals are equal.
  expect(await sums({ dateFrom: '2026-03-09', dateTo: '2026-02-01' })).toEqual([
    ['Carla', 0, 0],
    ['Rui', 0, 0],
  ])

  const { summary, rows } = await shop.invoke('vendors:sales', { vendorId: rui })
  expect(rows).toHaveLength(2)
  // Here each sale is rounded by itself, twice 3.33, so the sum is 6.66 and not the 6.67 of the
  // ranking.
  expect(summary).toMatchObject({ total_sales: 200.2, commission_due: 6.66 })
  await expect(shop.invoke('vendors:sales', { vendorId: 9 })).rejects.toThrow('Vendedor não encontrado.')

  shop.db.prepare('UPDATE vendors SET active = 0 WHERE id = ?').run(rui)
  expect(await shop.invoke('vendors:bulk-commission', { commissionPercent: 150 })).toMatchObject({
    commissionPercent: 100,
  })
  // The 150 asked for was cut to 100, and Rui, now inactive, keeps his 3.33.
  expect(shop.db.prepare('SELECT commission_percent FROM vendors').pluck().all()).toEqual([100, 3.33])
})
