/*
 * Tests repairs that run when a database is opened. Each test makes sales through the till, bends
 * the stored rows into the faulty state with plain SQL, calls upgrade and compares what the tables
 * hold afterwards. Every test gets a shop of its own, so ids and queue entries don't carry over.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shop } from '../../../tests/shop'
import { upgrade } from '../../database/upgrade'
import { openFiscalTill, sellWithNote } from '../issue/issue-fixtures'
import type { FiscalDocumentRow } from '../types'

let shop: Shop
beforeEach(async () => {
  shop = await openFiscalTill()
})
afterEach(() => shop.close())

const queue = () => shop.db.prepare('SELECT sale_id, document_type, status FROM fiscal_retry_queue ORDER BY id').all()
const types = () => shop.db.prepare('SELECT requested_document_type FROM sales ORDER BY id').pluck().all()

test('goods that an earlier version took for services get their note; services none', async () => {
  // The sales are made one after the other, so that ordering by id gives goods, service, issued in
  // the expectations below.
  const [goods, service, issued] = [await sellWithNote(shop), await sellWithNote(shop), await sellWithNote(shop)]
  await shop.invoke('fiscal:issue', { saleId: issued, documentType: 'nfce' })
  // All three sales are marked nfse, the issued one too. The settings row that bears the repair's
  // name is deleted so that the repair runs on this database.
  shop.db.exec(`UPDATE sales SET requested_document_type = 'nfse';
    UPDATE sale_items SET product_type_snapshot = 'service', fiscal_item_type_snapshot = 'service' WHERE sale_id = ${goods};
    UPDATE products SET product_type = 'service' WHERE id = (SELECT product_id FROM sale_items WHERE sale_id = ${service});
    DELETE FROM fiscal_retry_queue WHERE sale_id = ${goods};
    DELETE FROM settings WHERE key = 'fiscal_nfse_route_repair_v1072'`)
  // The second opening must change nothing: the audit trail below has to hold exactly one entry.
  for (let opening = 0; opening < 2; opening++) upgrade(shop.db)
  expect(types()).toEqual(['nfce', 'non_fiscal', 'nfse'])
  // The goods sale comes last, though it was made first, because its queue entry is inserted anew
  // and gets the highest id.
  expect(queue()).toEqual([
    { sale_id: service, document_type: 'nfce', status: 'not_requested' },
    { sale_id: issued, document_type: 'nfce', status: 'issued' },
    { sale_id: goods, document_type: 'nfce', status: 'pending' },
  ])
  const trail = "SELECT details FROM audit_logs WHERE action = 'fiscal.nfse_route_repair_v1072'"
  expect(
    shop.db
      .prepare<[], string>(trail)
      .pluck()
      .all()
      .map(text => JSON.parse(text)),
  ).toMatchObject([{ convertedSales: 1, disabledServiceSales: 1, protectedAuthorizedSales: 1, repairedSaleItems: 1 }])
})

// The second column is the SET clause of an extra update. In the last row both expressions read
// the old protocol, so column and answer lose the same two leading digits and still agree; only
// the length is then wrong.
test.each([
  ['a protocol of 17 digits that its answer proves', '', 'authorized'],
  [
    'an answer about another key',
    "provider_response = replace(provider_response, access_key, 'x')",
    'pending_confirmation',
  ],
  [
    'a protocol of 15 digits',
    'protocol = substr(protocol, 3), provider_response = replace(provider_response, protocol, substr(protocol, 3))',
    'pending_confirmation',
  ],
])('%s: the note is %3$s after a start', async (_, change, status) => {
  const saleId = await sellWithNote(shop)
  await shop.invoke('fiscal:issue', { saleId, documentType: 'nfce' })
  // The answer is changed before the column, because replace has to find the old protocol in it.
  shop.db.exec(`UPDATE fiscal_documents SET provider_response = replace(provider_response, protocol, '12' || protocol);
    UPDATE fiscal_documents SET protocol = '12' || protocol, status = 'pending_confirmation', authorized_at = NULL;
    UPDATE fiscal_retry_queue SET status = 'waiting_correction'`)
  if (change) shop.db.exec(`UPDATE fiscal_documents SET ${change}`)
  upgrade(shop.db)
  const row = shop.db.prepare<[], FiscalDocumentRow>('SELECT * FROM fiscal_documents').get()!
  expect([row.status, Boolean(row.authorized_at)]).toEqual([status, status === 'authorized'])
  expect(queue()).toMatchObject([{ status: status === 'authorized' ? 'issued' : 'waiting_correction' }])
})
