/*
 * Checks how vehicles are saved, found, changed and deleted, through the shop's channels. Each
 * test opens a till of its own, saves a few vehicles and compares the labels, years or rows that
 * come back. The vehicles are chosen so that a wrong reading of a year, a kind or a search word
 * would bring up one too many or one too few.
 */
import { expect, test } from 'vitest'
import type { Page } from '../../../../main/frame/paging'
import { setSetting } from '../../../../main/frame/settings'
import { openTill } from '../../../../main/sale/sale-fixtures'
import { julianaPin, ritaPin } from '../../../../tests/shop'
import type { ListedVehicle } from '../records'
import type { VehicleFilters } from './list'

/**
 * Writes the chosen kinds straight into the settings, past the preferences channel, so a test can
 * switch them between two searches.
 */
const types = (...list: string[]) => setSetting('autoparts_vehicle_types_json', JSON.stringify(list))

test('what the shop typed is found by any part of it, without accents, for its year and its kind', async () => {
  const shop = await openTill({ login: ritaPin })
  types('car', 'truck')
  const save = (vehicle: object) => shop.invoke('autoparts:vehicles:save', vehicle as never)
  await save({ make: 'Citroën', model: 'C3', version: 'Tendance', yearStart: 2010, yearEnd: 2018 })
  await save({ make: 'Citroën', model: 'C3', version: 'Origine', yearStart: 2016, yearEnd: 2020 })
  await save({ make: 'Volvo', model: 'FH', vehicleType: 'truck' })
  const found = async (filters: VehicleFilters) =>
    ((await shop.invoke('autoparts:vehicles:list', filters)) as ListedVehicle[]).map(({ label }) => label)

  expect(await found({ query: 'CITROEN c3' })).toHaveLength(2)
  // 2015 lies within 2010–2018 but before 2016–2020, so only one of the two versions fits.
  expect(await found({ make: 'citroen', model: 'c3', year: 2015 })).toEqual(['Citroën • C3 • Tendance • 2010–2018'])
  // The percent sign is searched for as a plain character; as an SQL wildcard it would find all
  // three vehicles.
  expect(await found({ query: '%' })).toEqual([])
  // A vehicle saved without years fits any year, while both others begin after 1990.
  expect(await found({ year: 1990 })).toEqual(['Volvo • FH • todos os anos'])
  types('car')
  // A kind that is not selected stays hidden even when it is asked for by name; only
  // `includeAllVehicleTypes` lifts that.
  expect(await found({ vehicleType: 'truck' })).toEqual([])
  expect(await found({ vehicleType: 'truck', includeAllVehicleTypes: true })).toHaveLength(1)
  // Two versions of the C3 are one model but two vehicles. The years are those in which they
  // begin, newest first, and the truck is left out because only cars are selected now.
  expect(await shop.invoke('autoparts:facets')).toEqual({
    makes: [{ vehicle_type: 'car', make: 'Citroën', model_count: 1, vehicle_count: 2 }],
    years: [2016, 2010],
  })
  // Page 9 lies beyond the two cars and falls back to page 1, a size of 5 is raised to 10, and the
  // request number comes back as text.
  const page = (await shop.invoke('autoparts:vehicles:list', { page: 9, pageSize: 5, requestId: 7 })) as Page<unknown>
  expect(page).toMatchObject({ page: 1, pageSize: 10, total: 2, from: 1, to: 2, requestId: '7' })
})

test('a year behind the model is the car’s, unless the model is called so', async () => {
  const shop = await openTill({ login: ritaPin })
  types('car')
  const save = (vehicle: object) => shop.invoke('autoparts:vehicles:save', vehicle as never)
  await save({ make: 'Nauta', model: 'Onda 2.0', version: 'Flex', yearStart: 2012, yearEnd: 2016 })
  await save({ make: 'Nauta', model: 'Onda 2.0', version: 'Flex', yearStart: 2017 })
  await save({ make: 'Serrana', model: '2008', yearStart: 2019, yearEnd: 2020 })
  // Begins in 2008, so it would turn up below if "2008" were read as a year there.
  await save({ make: 'Serrana', model: 'Vila', yearStart: 2008 })
  const found = async (query: string) =>
    ((await shop.invoke('autoparts:vehicles:list', { query, page: 1 })) as Page<ListedVehicle>).rows.map(
      ({ model, year_start }) => `${model} ${year_start}`,
    )
  // No model is called 2015, so it is taken as a year: within 2012–2016, but before the one that
  // begins in 2017.
  expect(await found('onda 2015')).toEqual(['Onda 2.0 2012'])
  expect(await found('serrana 2008')).toEqual(['2008 2019'])
  // The first number is the model's name and the second its year, the last of 2019–2020.
  expect(await found('serrana 2008 2020')).toEqual(['2008 2019'])
  // A year that fits none gives an empty list; the search does not fall back to the model without
  // its year.
  expect(await found('onda 1990')).toEqual([])
})

test('a vehicle is changed by the owner alone, and one that is not there is refused', async () => {
  const shop = await openTill({ login: ritaPin })
  const [saved] = await shop.invoke('autoparts:vehicles:save', { make: 'Fiat', model: 'Uno', doors: 4 })
  const changed = { ...saved, yearStart: 2012, yearEnd: 2010, chassisStart: '9bd' }
  // The end year 2010 lies before the start and is raised to 2012, and the chassis prefix is
  // stored in capitals. The id is the same, so the vehicle was changed and not added a second
  // time.
  expect(await shop.invoke('autoparts:vehicles:save', changed)).toMatchObject([
    { id: saved!.id, doors: 4, year_start: 2012, year_end: 2012, chassis_start: '9BD', source: 'manual' },
  ])
  await expect(shop.invoke('autoparts:vehicles:save', { id: 999, make: 'Fiat', model: 'Uno' })).rejects.toThrow(
    'Veículo não encontrado.',
  )
  await expect(shop.invoke('autoparts:vehicles:save', { make: 'Fiat' })).rejects.toThrow('Informe montadora e modelo.')
  await shop.invoke('autoparts:vehicles:delete', { id: saved!.id })
  expect(await shop.invoke('autoparts:vehicles:list')).toEqual([])
  // The same data was accepted under the first login, so the refusal comes from who is logged in.
  shop.login(julianaPin)
  await expect(shop.invoke('autoparts:vehicles:save', { make: 'Fiat', model: 'Uno' })).rejects.toThrow(/administrador/)
})
