/*
 * Sells on credit with a fiscal note due only after full payment, and counts the notes that come
 * out. The first test leaves issuing to the payment itself; the second runs the retry queue by
 * hand, so that a count of zero can't just mean that the note is late.
 */
import { expect, test, vi } from 'vitest'
import { ritaPin } from '../../tests/shop'
import { notesOf, openFiscalTill } from '../fiscal/issue/issue-fixtures'
import { processFiscalRetryQueue } from '../fiscal/queue/run'
import { cancelReturn, takeBack } from '../returns/money/money-fixtures'
import { saleReturnDetail } from '../returns/money/sale-detail'
import { sellOnCredit } from '../sales-history/cancel/cancel-fixtures'

const oncePaid = { creditFiscalChoice492: 'paid', fiscalAfterPaymentDocumentType497: 'nfce' } as const

test('who gets a note once everything is paid has it right after the last payment', async () => {
  const shop = await openFiscalTill()
  try {
    await sellOnCredit(shop, oncePaid)
    shop.login(ritaPin)
    await shop.invoke('credit:pay', { installmentId: 1, pin: ritaPin })
    await shop.invoke('credit:pay', { installmentId: 2, pin: ritaPin })
    // The last payment only schedules the release, with setImmediate, so no note exists yet; the
    // next line polls until it does.
    expect(notesOf(shop)).toHaveLength(0)
    await vi.waitFor(() => expect(notesOf(shop)).toHaveLength(1))
  } finally {
    await shop.close()
  }
})

test('goods that came back end a debt, and bring no note; a sale that turns out to be paid at once has its own', async () => {
  const shop = await openFiscalTill()
  try {
    const { id: saleId } = await sellOnCredit(shop, oncePaid)
    const items = [{ saleItemId: saleReturnDetail(saleId).items[0]!.id!, quantity: 2 }]
    const { return_id } = await takeBack(shop, saleId, { items })
    // The debt is settled here without money, so its status alone must not bring a note.
    expect(shop.db.prepare('SELECT status FROM credit_sales').pluck().get()).toBe('paid')
    await processFiscalRetryQueue()
    expect(notesOf(shop)).toHaveLength(0)

    // The return is undone before the sale is changed to cash; then exactly one note is expected.
    await cancelReturn(shop, return_id)
    const methodId = Number(shop.db.prepare("SELECT id FROM payment_methods WHERE code = 'cash'").pluck().get())
    await shop.invoke('sales:change-payment-method', { saleId, methodId, pin: ritaPin, reason: 'Pagou na hora' })
    await processFiscalRetryQueue()
    expect(notesOf(shop)).toHaveLength(1)
  } finally {
    await shop.close()
  }
})
