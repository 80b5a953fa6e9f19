/*
 * Runs the sales search against a real till database filled with sales that differ in status,
 * type, day and customer. Filters, paging, the hint at another register and the refusals are then
 * checked on that one set, so a sale added here shifts the expected pages.
 */
import { afterEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openTill } from '../../sale/sale-fixtures'

let shop: Shop
afterEach(() => shop.close())

test('the sales that something may come back from are found by number, customer and business day', async () => {
  shop = await openTill()
  const add = shop.db.prepare(
    `INSERT INTO sales (number, customer_name, subtotal, total, payment_method, status, sale_type, business_date, business_time, created_at, updated_at)
     VALUES (?, ?, 1, 1, '', ?, ?, ?, ?, ?, '')`,
  )
  // Late in the evening it is the next day already in the clock of the world.
  add.run('V1', 'Ana 100%', 'completed', 'sale', '2026-07-30', '23:30:00', '2026-07-31T02:30:00.000Z')
  // With no business day of its own, this sale is found by the date in `created_at`.
  add.run('V2', 'Bia', 'credit_receivable', 'credit_origin', '', '', '2026-07-29T12:00:00.000Z')
  add.run('V3', 'Ana', 'cancelled', 'sale', '2026-07-30', '12:00:00', '2026-07-30T15:00:00.000Z')
  add.run('V4', 'Ana', 'completed', 'credit_receipt', '2026-07-30', '12:00:00', '2026-07-30T15:00:00.000Z')
  // Day and time are equal for these twenty, so the id decides: V24 comes first, V5 last.
  for (let sale = 5; sale < 25; sale++)
    add.run(`V${sale}`, '', 'completed', 'sale', '2026-07-01', '12:00:00', '2026-07-01T15:00:00.000Z')
  // `asked` is spread last, so a case can replace the PIN.
  const found = async (asked: object) => {
    const { rows, ...page } = await shop.invoke('returns:sales-search', { pin: ritaPin, ...asked })
    return { numbers: rows.map(({ number }) => number), ...page }
  }
  expect(await found({})).toMatchObject({ page: 1, hasMore: true, pageSize: 20 })
  // Of 22 sales that qualify, page one takes V1, V2 and V24 down to V7; two are left.
  expect(await found({ page: 2 })).toMatchObject({ numbers: ['V6', 'V5'], hasMore: false })
  // `%` and `_` are searched as plain characters. V1 belongs to 30 July by its business day, so a
  // search from the 31st misses it.
  const cases: [object, string[]][] = [
    [{ search: 'ana' }, ['V1']],
    [{ search: '100%' }, ['V1']],
    [{ search: '%' }, ['V1']],
    [{ search: '_' }, []],
    [{ from: '2026-07-29', to: '2026-07-30' }, ['V1', 'V2']],
    [{ from: '2026-07-31' }, []],
  ]
  for (const [asked, numbers] of cases) expect((await found(asked)).numbers).toEqual(numbers)
  // Only the Host's copy has this number, and the search gives just its last five digits.
  shop.db.exec(
    "INSERT INTO host_sales544 (id, number, origin_register_code) VALUES (-1, 'V2026073112345671', 'CX-8D4F8')",
  )
  expect(await found({ search: '45671' })).toMatchObject({ elsewhere: { register: 'CX-8D4F8' } })
  await expect(found({ from: '2026-02-30' })).rejects.toThrow('Escolha uma data válida.')
  await expect(found({ from: '2026-07-02', to: '2026-07-01' })).rejects.toThrow('anterior à data final')
  await expect(found({ pin: '' })).rejects.toThrow('não tem permissão')
})
