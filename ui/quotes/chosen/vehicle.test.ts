import { expect, test } from 'vitest'
import { vehicleLines } from './vehicle'

test.each([
  [{ plate: 'TPS7677', mileage: '' }, 'Placa TPS7677'],
  [{ plate: 'TPS7677', mileage: '84500', vin: '9BW' }, 'Placa TPS7677 • 84.500 km • Chassi 9BW'],
  [{}, 'Veículo identificado pela aplicação'],
])('a quoted vehicle says what is known of it: %j', (known, details) => {
  expect(vehicleLines({ make: 'Fiat', model: 'Uno', year: 0, ...known } as Parameters<typeof vehicleLines>[0])).toEqual(
    {
      name: 'Fiat • Uno',
      details,
    },
  )
})
