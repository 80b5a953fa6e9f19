import { expect, test } from 'vitest'
import type { Fields } from '../../../common/fields'
import { customerChanges, customerRefusals, editableCustomer, withPlace } from './customer'

const stored: Fields = {
  id: 7,
  name: 'Ana Prado',
  phone: '1133334444',
  whatsapp: '',
  email: 'sem e-mail',
  state: 'sp ',
  city: 'Bauru',
  city_code: '3506003',
  store_credit_balance: 50,
  loyalty_points: 12,
  taxpayer_indicator: 9,
  price_table: null,
  notes: null,
}
const loaded = editableCustomer(stored)

test.each<[string, Fields, Fields]>([
  ['nothing of what was merely loaded', {}, {}],
  [
    'a phone number in both its places',
    { whatsapp: '(11) 98765-4321' },
    { whatsapp: '11987654321', phone: '11987654321' },
  ],
  ['no number that was only written otherwise', { whatsapp: '11 33334444' }, {}],
  ['a balance that somebody corrected', { store_credit_balance: 0 }, { store_credit_balance: 0 }],
  ['what was emptied', { city: '', state: '' }, { city: '', state: '' }],
])('sends %s', (_, edits, data) => {
  expect(customerChanges(loaded, { ...loaded, ...edits })).toEqual(data)
})

test('a new customer is sent with what was typed', () => {
  const record = { ...editableCustomer({ active: 1, name: ' Bia ' }), whatsapp: '11987654321', tags: 'VIP' }
  expect(customerChanges({ active: 1 }, record)).toEqual({
    name: 'Bia',
    whatsapp: '11987654321',
    phone: '11987654321',
    tags: 'VIP',
  })
})

test('a state that is none counts as not chosen, and stays until somebody chooses', () => {
  const odd = editableCustomer({ ...stored, state: 'São Paulo' })
  expect(odd.state).toBe('')
  expect(customerChanges(odd, { ...odd, notes: 'x' })).toEqual({ notes: 'x' })
})

test('the municipality’s code goes with its city and comes back with it', () => {
  const typed = withPlace(withPlace(loaded, { city: 'Maríli' }), { city: 'Marília' })
  expect(typed).toMatchObject({ city: 'Marília', city_code: '' })
  expect(withPlace(typed, { city: 'bauru' })).toMatchObject({ city_code: '3506003' })
  expect(withPlace(loaded, { state: 'PR' })).toMatchObject({ city_code: '' })
})

test.each<[string, Fields]>([
  ['name', { name: ' ' }],
  ['whatsapp', { whatsapp: '98765-4321' }],
  ['whatsapp', { whatsapp: '55 (11) 98765-43210' }],
  ['document', { document: '529.982.247-26' }],
  ['email', { email: 'ana@' }],
  ['notes', { notes: 'x'.repeat(1 << 20) }],
])('refuses at "%s" %o', (field, edits) => {
  expect(customerRefusals(loaded, { ...loaded, ...edits })).toMatchObject([{ field }])
})

test('an e-mail that was wrong before keeps nobody from saving something else', () => {
  expect(customerRefusals(loaded, { ...loaded, notes: 'Portão azul' })).toEqual([])
})
