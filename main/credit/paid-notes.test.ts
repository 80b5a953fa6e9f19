import { expect, test, vi } from 'vitest'
import { ritaPin } from '../../tests/shop'
import { notesOf, openFiscalTill } from '../fiscal/issue/issue-fixtures'
import { sellOnCredit } from '../sales-history/cancel/cancel-fixtures'

test('who gets a note once everything is paid has it right after the last payment', async () => {
  const shop = await openFiscalTill()
  try {
    await sellOnCredit(shop, { creditFiscalChoice492: 'paid', fiscalAfterPaymentDocumentType497: 'nfce' })
    shop.login(ritaPin)
    await shop.invoke('credit:pay', { installmentId: 1, pin: ritaPin })
    await shop.invoke('credit:pay', { installmentId: 2, pin: ritaPin })
    expect(notesOf(shop)).toHaveLength(0)
    await vi.waitFor(() => expect(notesOf(shop)).toHaveLength(1))
  } finally {
    await shop.close()
  }
})
