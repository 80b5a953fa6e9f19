import { expect, test } from 'vitest'
import { fitsSlip, missingForSlip } from './slip'

const ana = {
  name: 'Ana Souza',
  document: '11144477735',
  email: 'ana@exemplo.test',
  zipCode: '17010000',
  address: 'Rua das Flores',
  number: 'S/N',
  neighborhood: 'Centro',
  city: 'Bauru',
  state: 'SP',
}

test.each([
  ['all is known', {}, 'mercadopago', []],
  ['one name and no e-mail', { name: 'Ana', email: ' ' }, 'mercadopago', ['name', 'email']],
  ['another provider takes one name', { name: 'Ana', email: 'ana@exemplo' }, 'pagbank', ['email']],
  ['a second name that nobody can read', { name: 'Ana \u200B' }, 'mercadopago', ['name']],
  ['no address', { zipCode: '1701000', number: '', state: 'S' }, 'pagbank', ['zipCode', 'number', 'state']],
])('a bank slip asks for what is missing: %s', (_, parts, provider, fields) =>
  expect(missingForSlip({ ...ana, ...parts }, provider).map(({ field }) => field)).toEqual(fields),
)

test.each([
  ['2026-03-01', 'mercadopago', false],
  ['2026-03-02', 'mercadopago', true],
  ['2026-03-30', 'mercadopago', true],
  ['2026-03-31', 'mercadopago', false],
  ['2026-03-31', 'pagbank', true],
])('on 1 March a slip for %s through %s: %s', (dueDate, provider, fits) =>
  expect(fitsSlip(dueDate, '2026-03-01', provider)).toBe(fits),
)
