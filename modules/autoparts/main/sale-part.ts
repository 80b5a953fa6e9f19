import { isRecord } from '../../../common/json'
import { state } from '../../../main/frame/state'
import type { SalePart } from '../../../main/sale/parts'
import { proposalSection } from './proposal-section'
import { attachQuoteVehicle, attachSaleContext, fiscalAdditionalInfo, quoteVehicle } from './vehicle-context'

/** Parts are bought for a vehicle: sale, quote and their papers name it. */
export const autopartsSalePart: SalePart = {
  name: 'Autopeças',
  stored: ({ id, stamp, checkout }) => attachSaleContext(id, checkout.payload.vehicleContext, stamp),
  fiscalText: saleId => fiscalAdditionalInfo(state.db, saleId),
  quote: {
    fields(quoteId) {
      const vehicle = quoteVehicle(quoteId)
      return { vehicle_context: vehicle, vehicleContext: vehicle }
    },
    stored(quoteId, given, stamp) {
      // A till that knows nothing of vehicles takes none away.
      const vehicle = given.vehicleContext === undefined ? given.vehicle_context : given.vehicleContext
      if (vehicle !== undefined) attachQuoteVehicle(quoteId, isRecord(vehicle) ? vehicle : null, stamp)
    },
    section: quoteId => proposalSection(quoteVehicle(quoteId)),
  },
}
