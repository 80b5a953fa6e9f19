/*
 * Binds the channels of the counter search, the plate lookup and the customers' cars to their
 * handlers. The whole table passes through `byOperator`; saving and removing a car in the garage
 * pass through `byOwnerOnHost` as well, while the save at checkout does not.
 */
import { byOperator, byOwnerOnHost } from '../../../../main/access/guards'
import { customerVehicleHistory } from './garage/history'
import { listCustomerVehicles } from './garage/list'
import { removeCustomerVehicle, saveCheckoutVehicle, saveCustomerVehicle } from './garage/save'
import { vehiclesOfPart } from './part-vehicles'
import { vehicleOfPlate } from './plate'
import { searchAtCounter } from './search'

/**
 * One wording, handed to both owner guards.
 */
const garage = 'Os veículos dos clientes'

/** The counter and the customers' garage. */
export const counterChannels = byOperator({
  'autoparts:search': searchAtCounter,
  'autoparts:part-vehicles': vehiclesOfPart,
  'autoparts:plate:lookup': vehicleOfPlate,
  'autoparts:customer-vehicles:list': listCustomerVehicles,
  'autoparts:customer-vehicles:save': byOwnerOnHost(garage, saveCustomerVehicle),
  'autoparts:customer-vehicles:delete': byOwnerOnHost(garage, removeCustomerVehicle),
  'autoparts:customer-vehicles:history': customerVehicleHistory,
  // At any till: a customer who is new there comes with a car.
  'autoparts:checkout-customer-vehicle:save': saveCheckoutVehicle,
})
