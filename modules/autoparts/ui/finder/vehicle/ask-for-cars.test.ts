import { afterEach, expect, test, vi } from 'vitest'
import { rendererApi } from '../../../../../ui/shell/client'
import { askForCars, type FoundCars } from './ask-for-cars'

afterEach(() => {
  vi.restoreAllMocks()
})

const own = { id: 5, customer_id: 2, plate: 'RST4E27' }

test.each([
  ['nothing', null, []],
  ['the plate’s car all the same', own, [{ vehicle: own }]],
])('where the catalog cannot be read, that is told, and %s is shown', async (_, plate, found) => {
  vi.spyOn(rendererApi, 'invoke').mockImplementation((async (channel: string) => {
    if (channel === 'autoparts:plate:lookup') return plate
    throw new Error('Sem resposta.')
  }) as never)
  let told: FoundCars | undefined
  askForCars('rst-4e27', 0, cars => {
    told = cars
  })
  const answer = { text: 'rst-4e27', asksPlate: false, error: 'Sem resposta.', found }
  await vi.waitFor(() => expect(told).toMatchObject(answer))
})
