import { expect, test } from 'vitest'
import { withFoundAddress } from './found-address'

const found = { address: 'Rua Nova', neighborhood: 'Centro', city: 'Bauru', state: 'SP', zip_code: '17010000' }
const before = {
  id: 1,
  zip_code: '17010-000',
  address: 'Rua Velha',
  neighborhood: '',
  city: 'Marília',
  city_code: '35',
}

test('an address fills in what nobody typed meanwhile', () => {
  const now = { ...before, neighborhood: 'Vila', number: '12' }
  expect(withFoundAddress(now, before, { ...found, city_code: '3506003' }, 'zip_code')).toEqual({
    ...found,
    id: 1,
    neighborhood: 'Vila',
    number: '12',
    city_code: '3506003',
    dirty: true,
  })
})

test('another city never keeps the former one’s number', () => {
  expect(withFoundAddress(before, before, found, 'zip_code')).toMatchObject({ city: 'Bauru', city_code: '' })
  const same = { ...before, city: 'Bauru', state: 'SP' }
  expect(withFoundAddress(same, same, found, 'zip_code')).toMatchObject({ city_code: '35' })
  const checkout = { zipCode: '17010000', cityCode: '35' }
  expect(withFoundAddress(checkout, checkout, { ...found, city_code: '3506003' }, 'zipCode')).toMatchObject({
    cityCode: '3506003',
  })
})

test.each([{ zip_code: '17010001' }, { id: 2 }])('an answer for another record is dropped: %o', change => {
  expect(withFoundAddress({ ...before, ...change }, before, found, 'zip_code')).toBeNull()
})
