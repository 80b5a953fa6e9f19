import { byPetRight } from '../frame/rights'
import { petshopAtTill } from './at-till'
import { listFiscalPending, retryFiscalPending } from './service-invoice'

/** What the till asks of the pet shop. */
export const petSaleChannels = {
  ...byPetRight('sell', { 'petshop:pos:context': petshopAtTill }),
  ...byPetRight('petshop_reports', {
    'petshop:fiscal-pending:list': listFiscalPending,
    'petshop:fiscal-pending:retry': retryFiscalPending,
  }),
}
