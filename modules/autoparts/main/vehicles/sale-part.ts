import type { SalePart } from '../../../../main/sale/parts'
import { countPartsOnce } from '../workshop/warranties/with-sale'
import { fiscalText, proposalSection, receiptSection, sheetSection } from './papers'
import { attachQuoteContext, attachSaleContext, quoteVehicle, saleVehicle } from './sold-vehicle'

/** Parts are bought for a vehicle: sale, quote and their papers name it. What a warranty put back comes back once. */
export const autopartsSalePart: SalePart = {
  name: 'Autopeças',
  stored({ id, stamp, checkout }) {
    const quoteId = checkout.document?.columns?.quote_id
    if (quoteId) attachSaleContext(id, quoteVehicle(quoteId), stamp)
    // What the till says now is newer than the quote.
    attachSaleContext(id, checkout.payload.vehicleContext, stamp)
  },
  corrected: ({ id }, { what, stamp }) => void (what === 'goods' && countPartsOnce(id, stamp)),
  takenBack: ({ id }, { stamp }) => countPartsOnce(id, stamp),
  returned: (saleId, { returnId, cancelled, stamp }) => countPartsOnce(saleId, stamp, cancelled ? returnId : 0),
  fiscalText: saleId => fiscalText(saleVehicle(saleId)),
  receipt: { section: (saleId, paper) => (paper === 'a4' ? sheetSection : receiptSection)(saleVehicle(saleId)) },
  quote: {
    fields(quoteId) {
      const vehicle = quoteVehicle(quoteId)
      return { vehicle_context: vehicle, vehicleContext: vehicle }
    },
    stored(quoteId, given, stamp) {
      // A till that knows nothing of vehicles takes none away.
      const vehicle = given.vehicleContext === undefined ? given.vehicle_context : given.vehicleContext
      if (vehicle !== undefined) attachQuoteContext(quoteId, vehicle, stamp)
    },
    section: quoteId => proposalSection(quoteVehicle(quoteId)),
  },
}
