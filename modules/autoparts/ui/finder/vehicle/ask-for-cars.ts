import { rendererApi } from '../../../../../ui/shell/client'
import { errorMessage } from '../../../../../ui/shell/error-message'
import { typedModel } from '../../../common/vehicle'
import type { ListedCustomerVehicle, ListedVehicle } from '../../../main/records'
import { vehiclePage } from '../../vehicle/find'
import { type FoundVehicle, foundVehicles, type VehicleAnswers } from './found-vehicles'
import { mayBePlate } from './typed'

export type FoundCars = {
  found: readonly FoundVehicle[]
  /** The text that was answered. */
  text: string
  /** A plate is still being asked for outside the shop. */
  asksPlate: boolean
  /** Why the shop itself has no answer. */
  error: string
}

/** Cars for what is typed. The shop's own answers are told at once, whatever the network does with a plate. */
export function askForCars(text: string, customerId: number, tell: (cars: FoundCars) => void): void {
  const query = text.trim()
  const answers: VehicleAnswers = { saved: [], plate: null, catalog: [] }
  let asksPlate = mayBePlate(query)
  let error = ''
  let shopAnswered = false
  const hear = () => {
    const found = foundVehicles(answers)
    // A car that somebody owns is worth showing before the rest is known; nothing isn't.
    if (shopAnswered || found.length) tell({ found, text, asksPlate, error })
  }
  if (asksPlate)
    rendererApi
      .invoke('autoparts:plate:lookup', { plate: query })
      .catch(() => null)
      .then(plate => {
        asksPlate = false
        answers.plate = plate
        hear()
      })
  Promise.all([modelsCalled(query), customerId ? carsOf(customerId, query) : []])
    .then(
      ([catalog, saved]) => Object.assign(answers, { catalog, saved }),
      failure => {
        error = errorMessage(failure)
      },
    )
    .then(() => {
      shopAnswered = true
      hear()
    })
}

/** Where a year was typed, its rows come before those for all years. */
async function modelsCalled(query: string): Promise<readonly ListedVehicle[]> {
  const { rows } = await vehiclePage({ query, page: 1, pageSize: 80 })
  return typedModel(query).year
    ? rows.toSorted((one, other) => Number(!one.year_start) - Number(!other.year_start))
    : rows
}

async function carsOf(customerId: number, query: string): Promise<readonly ListedCustomerVehicle[]> {
  const request = { customerId, query, page: 1, pageSize: 100 }
  const answer = await rendererApi.invoke('autoparts:customer-vehicles:list', request)
  return 'rows' in answer ? answer.rows : answer
}
