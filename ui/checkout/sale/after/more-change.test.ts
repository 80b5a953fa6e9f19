import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { bringTablesToTill } from '../../../tables/register'
import { closeTill, guestPaysAhead, method, openTillWithTable, till } from '../../charge/test-till'
import { askedDocument } from '../../documents/load/asked'
import { loadSourceDocument } from '../../documents/load/load'
import { confirmCheckout } from '../confirm'
import { keepRowsTrue } from '../payment/rows'
import { startReceiving } from '../receiving'

const told = vi.hoisted(() => vi.fn())
vi.mock('../../../shell/kit/notices/notify', () => ({ notify: told, tellsFailure: () => false }))

beforeAll(() => {
  keepRowsTrue()
  bringTablesToTill()
})
beforeEach(() => openTillWithTable({}))
afterEach(closeTill)

const dishGetsCheaper = async () =>
  till.shop.db.exec(`UPDATE restaurant_table_items SET unit_price = 20, total = 20;
    UPDATE restaurant_tables SET content_revision = content_revision + 1`)

test.each([
  ['a guest has paid a part', () => guestPaysAhead(15), /Devolva R\$\s15,00 de troco/],
  ['a guest has paid all of it', () => guestPaysAhead(40), /Devolva R\$\s40,00 de troco/],
  ['a dish costs less', dishGetsCheaper, /Devolva R\$\s20,00 de troco/],
  ['nothing has happened', async () => {}, /concluída com sucesso/],
])('40 are on the counter for a table, and %s meanwhile: the till says what goes back', async (_, change, words) => {
  await loadSourceDocument(askedDocument('?table=5&action=pay')!, () => true)
  await startReceiving(method('cash').id)
  await change()
  await confirmCheckout()
  expect(told.mock.lastCall?.[0]).toMatch(words)
})
