/*
 * Checks that a CNPJ with letters is accepted, stored and found, in a shop opened for each test.
 * The first test follows a new company from registration to a Pix payload, typing its number in
 * lower case with punctuation and expecting it back as fourteen plain capitals and digits. The
 * second saves a customer and a supplier with such numbers, searches for them by fragments, then
 * sells, issues a note, finds the sale and cancels it. Within a test each step needs what the
 * earlier ones left behind.
 */
import { afterEach, expect, test } from 'vitest'
import { isProvenAccessKey, issuerOfKey } from '../common/fiscal/access-key'
import type { SaleResult } from '../common/selling/sale'
import { notesOf, openFiscalTill } from '../main/fiscal/issue/issue-fixtures'
import { getSetting } from '../main/frame/settings'
import { validatePixPayload } from '../main/payments/pix/emv'
import { buildManualPixPayload } from '../main/payments/pix/static-payload'
import { cash, stockProduct } from '../main/sale/sale-fixtures'
import { julianaPin, openShop, ritaPin, type Shop } from './shop'

/* Since 2026 a new company's CNPJ may have letters. It lives here like any other one. */

const own = '12ABC34501DE35'
const buyer = '9BXKZ7Q2000195'
const maker = 'B7D2KF91000109'

let shop: Shop
afterEach(() => shop?.close())

test('it registers, takes its first steps and is asked for nothing more', async () => {
  shop = await openShop({ cloud: true, settings: { tenant_id: '', auth_token: '', company_document: '' } })
  await shop.invoke('auth:register', {
    ...{ companyName: 'Empório Novo', name: 'Rita de Souza', document: '12.abc.345/01de-35' },
    ...{ email: 'rita@exemplo.test', whatsapp: '(11) 98765-4321', businessModule: 'retail' },
    ...{ password: 'segredo-da-rita', confirmPassword: 'segredo-da-rita' },
    ...{ acceptTerms: true, acceptWhatsappBilling: true },
  })
  await shop.invoke('operator:set-first-admin-pin', { pin: '2580', confirmPin: '2580' })
  await shop.invoke('operator:complete-company-profile', {
    ...{ company_document: '12.abc.345/01de-35', company_address: 'Rua A, 1', company_city: 'Santos' },
    ...{ company_state: 'SP', company_zip: '11000-000' },
  })
  expect(getSetting('company_document')).toBe(own)
  expect(await shop.invoke('settings:save', { company_document: own, company_name: 'Empório' })).toMatchObject({
    ok: true,
  })
  const { payload } = buildManualPixPayload({ key: '12.abc.345/01de-35', amountCents: 100 })
  expect(validatePixPayload(payload)).toMatchObject({ valid: true, key: own })
})

test('it sells to another one with the CNPJ on the note, finds it again and cancels the note', async () => {
  shop = await openFiscalTill()
  const account = shop.cloud.state.companies[0]!
  // Has to be set before the note is issued: its access key is later expected to name this number
  // as the issuer.
  account.fiscal.config = { ...account.fiscal.config, document: own }
  shop.login(ritaPin)
  const typed = { name: 'Bar Novo', document: '9b.xkz.7q2/0001-95', phone: '11987654321' }
  const customer = await shop.invoke('checkout:customer-save', typed)
  expect(customer).toMatchObject({ document: buyer })
  // Saving the same document twice has to find the customer who is there, not add a second one.
  expect(await shop.invoke('checkout:customer-save', typed)).toMatchObject({ id: customer.id })
  // Another Bar with the same phone but a numeric document: total 1 below then shows that the
  // search tells the two apart by number.
  await shop.invoke('checkout:customer-save', { ...typed, name: 'Bar Velho', document: '529.982.247-25' })
  await shop.invoke('db:insert', { table: 'suppliers', data: { name: 'Fábrica', document: maker } })

  // The whole number, its first eight characters without punctuation, and a piece from the middle
  // with punctuation.
  for (const search of ['9B.XKZ.7Q2/0001-95', '9bxkz7q2', 'xkz.7q2/00']) {
    const only = { total: 1, rows: [{ name: 'Bar Novo' }] }
    expect(await shop.invoke('customers:picker-search', { search })).toMatchObject(only)
    expect(await shop.invoke('customers:overview', { search, page: 1 })).toMatchObject(only)
  }
  for (const search of ['B7.D2K.F91/0001-09', 'b7d2k', '.f91/0001'])
    expect(await shop.invoke('suppliers:overview', { search, page: 1 })).toMatchObject({ total: 1 })

  shop.login(julianaPin)
  const { id } = (await shop.invoke('sales:create', {
    items: [{ id: stockProduct({ name: 'Café' }), quantity: 2 }],
    payments: [cash(20)],
    ...{ customerId: customer.id, customerDocument: buyer, includeCustomerDocument: true },
    ...{ fiscalRequired: true, requestedDocumentType: 'nfce' },
  })) as SaleResult
  await shop.invoke('fiscal:issue', { saleId: id, documentType: 'nfce' })
  const [note] = notesOf(shop)
  expect([issuerOfKey(note!.accessKey), isProvenAccessKey(note!.accessKey)]).toEqual([own, true])
  // Puts a space after each group of four, the last one included, so the search has to cope with a
  // trailing space too.
  const printedKey = note!.accessKey.replace(/(.{4})/g, '$1 ')
  for (const search of [printedKey, '9b.xkz.7q2/0001'])
    expect(await shop.invoke('sales:recent', { search })).toMatchObject({ rows: [{ id }] })
  // Only the last digit differs from the search above, so a match on the first characters alone
  // would show here.
  expect(await shop.invoke('sales:recent', { search: '9b.xkz.7q2/0002' })).toMatchObject({ rows: [] })
  await shop.invoke('sales:cancel', { saleId: id, reason: 'O cliente desistiu da compra', pin: ritaPin })
  expect(notesOf(shop)[0]).toMatchObject({ status: 'cancelled' })
})
