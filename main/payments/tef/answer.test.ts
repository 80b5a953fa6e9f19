/*
 * Checks how the raw text of a TEF bridge becomes a result: finding the JSON, translating the
 * status and keeping card data out. Most cases run parsing and cleaning together, as one depends
 * on the shape the other returns.
 */
import { expect, test } from 'vitest'
import { tefParseBridgeResponse, tefSanitizeResult } from './answer'

const read = (text: string) => tefSanitizeResult(tefParseBridgeResponse(text))

test('the answer is found among what the bridge says on its way', () => {
  expect(read('Insira o cartão\r\nProcessando...\r\n{"situacao":"Aprovado","NSU":"12-3"}\r\n')).toMatchObject({
    status: 'approved',
    nsu: '12-3',
  })
  expect(read('\uFEFF{"status":"negado"}').status).toBe('declined')
  expect(() => read('<html>')).toThrow('O bridge TEF não devolveu uma resposta JSON válida.')
})

// An empty status is present and ends the search, giving "error", while null lets "result" speak.
// The word "constructor" must not be looked up among an object's inherited members.
test.each([
  ['', 'error'],
  ['[{"status":"approved"}]', 'error'],
  ['{"status":"","result":"approved"}', 'error'],
  ['{"status":null,"result":"approved"}', 'approved'],
  ['{"status":"autorizado"}', 'pending_confirmation'],
  ['{"status":" Tempo_Esgotado "}', 'tempo_esgotado'],
  ['{"status":"constructor"}', 'constructor'],
])('%s means %s', (answer, status) => {
  expect(read(answer).status).toBe(status)
})

test('no card data comes through, whatever the bridge calls it', () => {
  const card = '4111111111111111'
  const result = tefSanitizeResult({
    status: 'approved',
    card_number: card,
    'Track-2': card,
    PinBlock: card,
    last4: '4111 1111 1111 1111',
    message: `Cartão 4111 1111 1111 1111\r\n\taprovado, CNPJ 11222333000181`,
    receiptCustomer: 'VISA ************1111\n║ R$ 10,00 ║ Olá 🙂',
    confirmationRequired: 'TRUE',
    anything: card,
  })
  // White space is removed before the comparison, so the number would be found even if it came
  // through in groups of four.
  expect(JSON.stringify(result).replace(/\s/g, '')).not.toContain(card)
  expect(result).toMatchObject({
    cardLast4: '1111',
    message: 'Cartão •••• 1111 aprovado, CNPJ 11222333000181',
    receiptCustomer: 'VISA ************1111\n R$ 10,00  Olá ',
    confirmationRequired: true,
  })
})
