/*
 * Builds the whole example shop for car parts by running the other steps in the order they depend
 * on each other. The account and its kind of business come first, then people, payments and
 * vehicle types. Models lead to parts and cars, and these feed the sales, complaints, workshop
 * orders, purchases and counts.
 */
import { openCash } from '../../../main/cash/open'
import { defaultCloudUrl } from '../../../main/frame/cloud-address'
import { refreshAccountRecord } from '../../../main/login/account/record'
import { saveOperator } from '../../../main/login/people/employees'
import { saveCatalogPreferences } from '../../../modules/autoparts/main/vehicles/agreed-preferences'
import { fillComputer, signOn } from '../company'
import { people } from '../goods'
import { setUpPayments } from '../payments'
import { companyRecord } from '../record'
import { withFullShelves } from '../sales'
import { welcomeDrivers } from './garage'
import { fillPartShelves } from './goods'
import { sellPartsForWeeks } from './sales'
import { listVehicles } from './vehicles'
import { askSuppliers, countShelves, receivePurchases, takeComplaints, workOnCars } from './workshop'

/* A shop for parts of cars, motorcycles and trucks, with its workshop: orders and warranties in every state. */

await fillComputer(async () => {
  await signOn(undefined, { ...companyRecord, company_name: 'Autopeças Rota Sul' })
  await fetch(`${defaultCloudUrl()}/business/autoparts`, { method: 'POST' })
  await refreshAccountRecord({ allowOffline: false })
  for (const person of people) await saveOperator(person)
  await setUpPayments()
  await saveCatalogPreferences({ vehicleTypes: ['car', 'motorcycle', 'truck'] })
  const models = listVehicles()
  // The same model objects go to the shelves and to the drivers; a copy made in between would
  // break the lookup of parts by car.
  const fitting = fillPartShelves(models)
  const cars = welcomeDrivers(models)
  // The order of this list matters: purchases and counts take their parts from it by position.
  const parts = [...fitting.values()].flat()
  const supplier = askSuppliers(parts)
  await withFullShelves(async () => {
    // The inner call finishes first, as a complaint needs the sale, part and car it is about.
    await takeComplaints(await sellPartsForWeeks(cars, fitting), supplier)
  })
  await workOnCars(cars, fitting)
  receivePurchases(parts, supplier)
  countShelves(parts)
  // Opened last, after the past sales have run through their own sessions.
  openCash({ openingAmount: 150 })
})
