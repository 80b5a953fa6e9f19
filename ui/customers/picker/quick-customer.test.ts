import { expect, test } from 'vitest'
import { emptyQuickCustomer, type QuickCustomer, quickCustomerRecord } from './quick-customer'

const typed = (fields: Partial<QuickCustomer>) => ({
  ...emptyQuickCustomer(),
  name: 'Ana',
  phone: '(11) 99999-9999',
  ...fields,
})

test('a new customer is handed over with one number for calls and messages, and the found address', () => {
  const found = { zipCode: '17010000', city: 'Bauru', cityCode: '3506003', state: 'SP' }
  expect(quickCustomerRecord(typed(found), false)).toMatchObject({
    ...found,
    phone: '11999999999',
    whatsapp: '11999999999',
    address: '',
    vehicle: undefined,
  })
  expect(() => quickCustomerRecord(typed({ phone: '99999-9999' }), false)).toThrow(
    'Informe um WhatsApp valido com DDD.',
  )
})

test.each<[Partial<QuickCustomer>, object | undefined]>([
  [{ vehicleMake: 'Honda' }, undefined],
  [{ vehiclePlate: 'abc-1d23' }, { plate: 'ABC1D23', year: 0 }],
  [
    { vehicleMake: 'Honda', vehicleModel: ' CG 160 ', vehicleYear: '2024' },
    { model: 'CG 160', year: 2024 },
  ],
])('a vehicle goes along once it can be told from others: %o', (fields, vehicle) => {
  const sent = quickCustomerRecord(typed(fields), true).vehicle
  if (vehicle) expect(sent).toMatchObject(vehicle)
  else expect(sent).toBeUndefined()
})
