/*
 * Checks which rows of fiscal_documents count as notes. One test mixes rows of several kinds and
 * looks at filter, order and repair; the other stores a note under different words and compares
 * the reports, the fiscal status and the receipt.
 */
import { afterEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { fiscalStanding } from '../../printing/receipt/fiscal-values'
import { authorizedFiscalDocumentsForSale, documentsOfSale } from './documents'
import { openFiscalTill, sellWithNote } from './issue-fixtures'

let shop: Shop
afterEach(() => shop.close())

test('a note counts by what it is, and an older row is put right', async () => {
  shop = await openFiscalTill()
  const saleId = await sellWithNote(shop)
  const add =
    shop.db.prepare(`INSERT INTO fiscal_documents (sale_id, document_type, status, access_key, model, created_at, updated_at)
    VALUES (${saleId}, ?, ?, ?, ?, '', '')`)
  // Type and model say nothing useful here, but the key holds 65 after its first 20 digits, so the
  // row has to come out as nfce.
  add.run('non_fiscal', 'Autorizada', `${'3'.repeat(20)}65${'3'.repeat(22)}`, '')
  add.run('nfce', 'pending_confirmation', '', '65')
  add.run('non_fiscal', 'issued', '', '')
  add.run('', 'emitida', '', '55')
  const found = authorizedFiscalDocumentsForSale(saleId).map(({ id, document_type, model }) => [
    id,
    document_type,
    model,
  ])
  // Newest first. Row 2 still waits and row 3 is a plain receipt, so both drop out.
  expect(found).toEqual([
    [4, 'nfe', '55'],
    [1, 'nfce', '65'],
  ])
  // Looks into the table itself: the repair must be stored, not just returned.
  expect(shop.db.prepare('SELECT document_type, model FROM fiscal_documents WHERE id = 1').raw().get()).toEqual([
    'nfce',
    '65',
  ])
})

test('whatever word a note is stored under, everybody gives the same answer', async () => {
  shop = await openFiscalTill()
  const saleId = await sellWithNote(shop)
  shop.db.exec(`INSERT INTO fiscal_documents (sale_id, document_type, status, access_key, created_at, updated_at)
    VALUES (${saleId}, 'nfce', '', '${'3'.repeat(44)}', '', '')`)
  shop.login(ritaPin)
  const ask = async (status: string) => {
    shop.db.prepare('UPDATE fiscal_documents SET status = ?').run(status)
    const { fiscal } = await shop.invoke('reports:studio-overview', {})
    const { totals } = await shop.invoke('fiscal:status')
    const [note] = documentsOfSale(saleId)
    return [fiscal.authorized, fiscal.cancelled, totals.authorized, fiscalStanding(note!)]
  }
  // "ok" counts as authorized in all four places. "Cancelada" moves the count from authorized to
  // cancelled and leaves the receipt without a valid note.
  expect(await ask('ok')).toEqual([1, 0, 1, 'authorized'])
  expect(await ask('Cancelada')).toEqual([0, 1, 0, 'none'])
})
