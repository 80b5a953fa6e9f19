import { afterEach, beforeEach, expect, test } from 'vitest'
import { openShop, ritaPin, type Shop } from '../../../tests/shop'
import { getSetting, setSetting } from '../../frame/settings'
import { hostHistory544 } from '../../sales-history/company-copy/store'
import { syncHostHistory544 } from './recovery'

const route = '/api/sync/company-history544'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ cloud: true, login: ritaPin })
  const [company] = shop.cloud.state.companies
  // The revision rises with each sale and ends at the company's saleRevision of 1200, so that the
  // cloud has an order in which to hand them out.
  for (let number = 1; number <= 1200; number++) {
    const record = {
      syncUuid: `s${number}`,
      number: `V${number}`,
      status: 'completed',
      total: 1,
      createdAt: '2026-07-01',
    }
    company!.sales.set(`s${number}`, { uuid: `s${number}`, deviceId: 'till', record, taken: [], revision: number })
  }
  company!.saleRevision = 1200
})
afterEach(() => shop.close())

/**
 * 31 seconds is just past the 30 that have to lie between two attempts. Without the step the call
 * would answer `skipped`.
 */
const again = () => {
  shop.clock.advance(31_000)
  return syncHostHistory544()
}

test('the history is read page by page, and goes on where it stopped', async () => {
  shop.cloud.when(route, { as: 'half', once: true })
  await expect(again()).rejects.toThrow()
  // A failed attempt also counts as one, so the clock has to move again. The second call finds the
  // first still running and shares its result instead of starting its own.
  const [one, other] = await Promise.all([again(), syncHostHistory544()])
  expect([one, other]).toEqual([{ ok: true, applied: 1200 }, one])
  expect(hostHistory544().count()).toBe(1200)
  expect(
    shop.pushes.filter(({ payload }) => (payload as { source?: string }).source === 'host-history-recovery'),
  ).toHaveLength(2)
  // Right after a run the wait applies again. Once it is over, the stored cursor leaves nothing to
  // fetch, so 0 are applied.
  expect(await syncHostHistory544()).toEqual({ skipped: true })
  expect(await again()).toEqual({ ok: true, applied: 0 })
})

test.each([
  [{ tenantId: 'other' }, 'Histórico de outra empresa descartado.'],
  [{ rows: null }, 'O Cloud devolveu um histórico incompleto. A recuperação será retomada.'],
  [{ cursor: {} }, 'O Cloud devolveu um histórico incompleto. A recuperação será retomada.'],
])('an answer with %j is refused, and asked for again', async (fields, message) => {
  shop.cloud.when(route, { fields })
  await expect(again()).rejects.toThrow(message)
  // historyPage refuses the answer before a row is stored or the cursor is moved, so a later run
  // starts again from the same place.
  expect([hostHistory544().count(), getSetting('host_history_cursor544')]).toEqual([0, ''])
})

test('the cloud can have the copy emptied, and a terminal keeps none', async () => {
  await again()
  shop.cloud.when(route, { fields: { clear: true }, once: true })
  await again()
  // The cursor has to go with the copy. If it stayed, the next run would go on after sales that
  // are no longer there.
  expect([hostHistory544().count(), getSetting('host_history_cursor544')]).toEqual([0, ''])
  setSetting('device_role', 'terminal')
  expect(await again()).toEqual({ skipped: true })
})
