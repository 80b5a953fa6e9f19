/*
 * Checks the two halves of a fiscal request in isolation: how a product line becomes an item, and
 * how payments become rows. Most cases are table rows, giving an input and only the fields that
 * matter for it. The tables cover fallbacks and refusals for items first, then the code chosen for
 * a payment, and last the sums over several payments.
 */
import { expect, test } from 'vitest'
import { normalizeFiscalDefaults } from '../../../../common/fiscal/configuration'
import { fiscalRequestItem } from './item'
import { fiscalRequestPayments, paymentCode } from './payment'

/**
 * Both arguments are spread last, so a row can override the defaults, even blanking the valid NCM
 * with an empty string.
 */
const item = (line: object, config: object = {}) =>
  fiscalRequestItem(
    { description: 'Café', ...line },
    1,
    normalizeFiscalDefaults({ defaultNcm: '2202.10.00', ...config }),
  )

test.each([
  ['its own codes', { ncm: '0901.21.00', cest: '17.096.00' }, {}, { ncm: '09012100', cest: '1709600' }],
  [
    'zeros for an NCM',
    { ncm: '0000.00.00' },
    {},
    { ncm: '22021000', fiscalSource: { ncm: 'central', ncmFallbackReason: 'zero_placeholder' } },
  ],
  [
    'an NCM with letters',
    { ncm: '0901210O' },
    {},
    { ncm: '22021000', fiscalSource: { ncmFallbackReason: 'invalid_product_format' } },
  ],
  ['a real barcode', { barcode: '7891000315507' }, {}, { barcode: '7891000315507', gtinValid: true }],
  ['a shop’s barcode', { barcode: '7891000315508' }, {}, { barcode: 'SEM GTIN', gtinValid: false }],
  ['a small company', {}, { crt: 1 }, { csosn: '102', cst: '', cfop: '5102', origin: '0', unit: 'UN' }],
  ['a large company', { cst: '60' }, { crt: 3 }, { csosn: '', cst: '60', fiscalSource: { tax: 'product' } }],
  ['goods of our own', { merchandise_source: 'own' }, {}, { cfop: '5101', cfopOtherState: '6101' }],
  ['its own CFOP', { cfop: '', cfop_same_state: '5.405' }, {}, { cfop: '5405', fiscalSource: { cfop: 'product' } }],
  [
    'taxes that are zero',
    { ibs_cbs_enabled: 0, cbs_rate: 0 },
    {},
    { ibsCbsEnabled: false, cbsRate: 0, ibsUfRate: 0.1 },
  ],
])('an item with %s', (_, line, config, expected) => {
  // Fields that a row leaves out are not compared, also inside fiscalSource.
  expect(item(line, config)).toMatchObject(expected)
})

// A bad NCM stops the note only because the default is blanked here too; otherwise the default
// steps in, as above. A bad CEST gets no such help: 17096 on the product throws although the
// default 1709600 is well formed.
test.each([
  [{ ncm: '123' }, { defaultNcm: '' }, "Produto 'Café': não há NCM válido no produto nem na Tributação padrão."],
  [{ cest: '17096' }, { defaultCest: '1709600' }, "Produto 'Café': CEST no cadastro do produto inválido."],
  [{}, { defaultCest: '17096' }, "Produto 'Café': CEST padrão na Central Fiscal inválido."],
])('%o stops the note', (line, config, message) => {
  expect(() => item(line, config)).toThrow(message)
})

// Several rows hang on the order of the rules: "Crédito Loja" also matches the credit card's rule,
// but the shop's credit is tried first and gives 05. For PIX, "manual" means 20 unless the words
// also name a provider, which gives 17.
test.each([
  ['pix', 'PIX', 'manual', '20'],
  ['pix', 'PIX Mercado Pago', 'manual', '17'],
  ['pix_checkout', 'Pix', 'cloud', '17'],
  ['cash', 'Dinheiro', 'manual', '01'],
  ['store', 'Crédito Loja', '', '05'],
  ['credit_store', 'Fiado / convênio', '', '05'],
  ['customer_credit', 'Crédito de devolução', '', '21'],
  ['credit', 'Cartão de Crédito', 'tef', '03'],
  ['debit', 'Débito', '', '04'],
  ['boleto', 'Boleto', '', '15'],
  ['x', 'Vale', '', '99'],
])('%s, %s by %s is paid as %s %s', (method_code, method_name, provider, code) => {
  expect(paymentCode({ method_code, method_name, provider })).toBe(code)
})

const around = { salePaymentMethod: 'cash', issuerState: 'SP', terminalConnected: true }
const cash = (amount: number, more: object = {}) => ({ method_code: 'cash', method_name: 'Dinheiro', amount, ...more })
const card = (amount: number) => ({ method_code: 'debit', method_name: 'Débito', provider: 'tef', amount })

test('payments add up to the sale and its change, in cents', () => {
  // The rows carry 10 + 100 = 110 against 55.50 due, so 54.50 is change. It lands on the cash row
  // although the card comes first.
  expect(
    fiscalRequestPayments([card(10), cash(45.5, { received_amount: 100, change_amount: 54.5 })], 55.5, around),
  ).toMatchObject([
    { amount: 10, changeAmount: 0, integrationType: '1' },
    { saleAmount: 45.5, amount: 100, receivedAmount: 100, changeAmount: 54.5, integrationType: '2' },
  ])
  // 3333 + 6666 cents leave one cent of 10000 open. The last row takes it in amount, while
  // saleAmount keeps the 66.66 that was recorded.
  expect(fiscalRequestPayments([card(33.33), card(66.66)], 100, around)).toMatchObject([
    { amount: 33.33, changeAmount: 0 },
    { amount: 66.67, saleAmount: 66.66, receivedAmount: 66.67 },
  ])
  expect(() => fiscalRequestPayments([], 10, around)).toThrow('não possui forma de pagamento registrada')
})
