import { expect, test } from 'vitest'
import { startingTerms, usualTerms } from '../terms'
import { chargeOf, usualFor } from './charge'

const both = { provider: 'stone', mercadoPagoConnected: true, pagBankConnected: true, instructions: 'Da loja' } as const
const terms = startingTerms(usualTerms, false)

test.each([
  ['plain credit makes none', {}, 'fiado', both, { made: false, slip: false }],
  ['ticked by the shop', {}, 'fiado', { ...both, defaultEnabled: true }, { made: true, type: 'pix' }],
  ['unticked for this sale', { generateBooklet: false }, 'fiado', { ...both, defaultEnabled: true }, { made: false }],
  ['ticked, with no way to be paid by', {}, 'fiado', { defaultEnabled: true }, { made: false }],
  ['as the shop has it', {}, 'booklet', both, { made: true, slip: false, type: 'pix', provider: 'stone' }],
  ['a slip by who can issue one', {}, 'boleto', both, { slip: true, provider: 'mercadopago' }],
  ['as chosen', { bookletProvider: 'pagbank' }, 'boleto', both, { provider: 'pagbank' }],
  ['a slip that nobody issues', { bookletChargeType: 'boleto' }, 'booklet', {}, { slip: true, provider: 'auto' }],
] as const)('the charge of a debt: %s', (_, chosen, mode, booklet, charge) =>
  expect(chargeOf({ ...terms, ...chosen }, mode, booklet, { name: 'Ana' })).toMatchObject(charge),
)

test("what is printed on a booklet: the shop's words, the customer's, and what was typed for this one, even nothing", () => {
  const instructions = (name: string, typed?: string) =>
    chargeOf({ ...terms, bookletInstructions: typed }, 'booklet', both, {
      name: 'Ana',
      bookletPaymentInstructions: name,
    }).instructions
  expect([instructions(''), instructions('Da Ana'), instructions('Da Ana', '')]).toEqual(['Da loja', 'Da Ana', ''])
})

test('a bank slip of the shop that usually gives 45 days falls due in the 29 that its provider takes', () =>
  expect(usualFor('boleto', { ...usualTerms, dueDays: 45, installments: 3 }, 'mercadopago')).toMatchObject({
    dueDays: 29,
    installments: 1,
  }))
