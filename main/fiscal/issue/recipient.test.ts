/*
 * Checks whose document number goes out on a note when the customer comes from the shop's list.
 * Each case sells one product to the same customer, issues the NFC-e and examines the body that
 * the simulated cloud received.
 */
import { afterEach, expect, test } from 'vitest'
import type { SalePayload, SaleResult } from '../../../common/selling/sale'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cash, stockProduct } from '../../sale/sale-fixtures'
import { openFiscalTill } from './issue-fixtures'

let shop: Shop
afterEach(() => shop.close())

const customerDocument = '52998224725'
/**
 * Spread last into the sale, so these payments replace the cash ones.
 */
const onCredit: Partial<SalePayload> = {
  payments: [{ methodCode: 'credit_store', amount: 10 }],
  creditTerms: { adminPin: ritaPin, installments: 1 },
}

// The last column is the number expected in the request; '' also means that the explicit-request
// flag must be false.
test.each([
  ['with the CPF on the note', { includeCustomerDocument: true }, customerDocument],
  ['without it', { includeCustomerDocument: false }, ''],
  ['without it, on store credit', { ...onCredit, includeCustomerDocument: false }, ''],
])('somebody from the list %s', async (_, asked, document) => {
  shop = await openFiscalTill()
  shop.db.exec(`INSERT INTO customers (id, name, document, created_at, updated_at)
    VALUES (7, 'Ana', '${customerDocument}', '', '')`)
  const { id: saleId } = (await shop.invoke('sales:create', {
    items: [{ id: stockProduct({}), quantity: 1 }],
    payments: [cash(10)],
    customerId: 7,
    customerDocument,
    fiscalRequired: true,
    requestedDocumentType: 'nfce',
    ...asked,
  })) as SaleResult
  expect(await shop.invoke('fiscal:issue', { saleId, documentType: 'nfce' })).toMatchObject({ authorized: true })
  // The customer's name is expected in all cases; only the number depends on the choice.
  const sent = shop.cloud.calls.find(({ route }) => route === '/api/fiscal/issue')!.body
  expect(sent).toMatchObject({
    explicitCustomerDocumentRequest: document !== '',
    sale: { customer: { name: 'Ana', document } },
  })
})
