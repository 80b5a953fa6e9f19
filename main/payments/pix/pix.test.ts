/*
 * Holds the writer of Pix payloads against the reader, and the rules for keys against tables of
 * typed examples. A static payload from buildManualPixPayload and a dynamic one put together from
 * single fields serve as samples, first whole and then spoiled in one place.
 */
import { expect, test } from 'vitest'
import { pixCrc16, pixEmvField, validatePixPayload } from './emv'
import { normalizePixKey } from './key'
import { buildManualPixPayload, cleanPixText } from './static-payload'

const key = '0f8fad5b-d9cb-469f-a165-70867728950e'
const { payload } = buildManualPixPayload({ key, amountCents: 1 })
/**
 * Signs a text anew, so that a sample is refused for its altered fields and not for a stale
 * checksum.
 */
const signed = (text: string) => `${text}6304${pixCrc16(`${text}6304`)}`
const dynamic = signed(
  pixEmvField('00', '01') +
    pixEmvField('26', pixEmvField('00', 'br.gov.bcb.pix') + pixEmvField('25', 'pix.test/1')) +
    pixEmvField('59', 'JOÃO'),
)

test('a payload for the shop’s own key reads back as what was asked', () => {
  // The published check value of this CRC variant.
  expect(pixCrc16('123456789')).toBe('29B1')
  expect(validatePixPayload(payload)).toMatchObject({
    valid: true,
    key,
    dynamic: false,
    fields: { 54: '0.01', 59: 'QUORVO', 60: 'SAO PAULO' },
  })
  expect(validatePixPayload(dynamic)).toMatchObject({ valid: true, dynamic: true, fields: { 59: 'JOÃO' } })
  // The "&" leaves two spaces, which become one, and the cut at 25 signs keeps just the L of
  // "Ltda".
  expect(cleanPixText('Padaria São João & Filhos Ltda', 25)).toBe('PADARIA SAO JOAO FILHOS L')
  for (const amountCents of [0, 1.5, -1]) expect(() => buildManualPixPayload({ key, amountCents })).toThrow('inválido')
})

// Changing 0.01 to 0.02 keeps all lengths right, so only the checksum notices. The doubled field
// is 000201, the first six signs.
test.each([
  ['too short', '0002', 'Pix Copia e Cola vazio ou incompleto.'],
  ['changed on its way', payload.replace('0.01', '0.02'), 'CRC do Pix inválido.'],
  ['followed by another field', `${payload}64011`, 'CRC do Pix fora da posição correta.'],
  ['followed by a stray sign', `${payload}x`, 'Pix Copia e Cola incompleto.'],
  ['with a field twice', signed(`${payload.slice(0, 6)}${payload.slice(0, -8)}`), 'Campo EMV duplicado.'],
])('refuses a payload that is %s', (_, text, error) => {
  expect(validatePixPayload(text)).toEqual({ valid: false, error })
})

// Eleven digits that do not add up as a CPF become a phone number. In the last row the type given
// is ignored, because the key inside the payload decides.
test.each([
  ['(11) 98765-4321', 'random', '+5511987654321', 'phone'],
  ['529.982.247-25', 'random', '52998224725', 'cpf'],
  ['11.222.333/0001-81', 'random', '11222333000181', 'cnpj'],
  ['12abc34501de35', 'cnpj', '12ABC34501DE35', 'cnpj'],
  [key.toUpperCase(), 'random', key, 'random'],
  ['Loja@Exemplo.test', 'email', 'loja@exemplo.test', 'email'],
  [payload, 'cpf', key, 'random'],
])('the key %s', (typed, type, stored, keyType) => {
  expect(normalizePixKey(typed, type)).toEqual({ key: stored, keyType })
})

test.each([
  ['loja@exemplo.test', 'random', /^Chave aleatória inválida/],
  ['123', 'cpf', /^CPF Pix deve ter/],
  [dynamic, 'random', /Pix dinâmico/],
])('refuses the key %s', (typed, type, message) => {
  expect(() => normalizePixKey(typed, type)).toThrow(message)
})
