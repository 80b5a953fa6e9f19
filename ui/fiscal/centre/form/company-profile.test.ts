import { expect, test } from 'vitest'
import { proposedCompany } from './company-profile'

const settings = {
  company_name: 'Padaria Sol',
  company_document: '11222333000181',
  company_address: 'Rua do Sol, 10',
  company_state: 'SP',
}

test('a first set-up begins with what the shop has told already, and only a first one', () => {
  expect(proposedCompany({ state: 'MG', crt: '1' }, settings)).toEqual({
    legalName: 'Padaria Sol',
    tradeName: 'Padaria Sol',
    document: '11222333000181',
    address: 'Rua do Sol',
    number: '10',
  })
  expect(proposedCompany({ legalName: 'Padaria Sol Ltda' }, settings)).toEqual({})
})
