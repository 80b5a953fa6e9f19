import { byOperator, byOwnerOnHost } from '../../access/guards'
import { findCompanyAddress, locateCompany } from './company'
import { findCustomerByPhone } from './customer'
import { type AddressRequest, lookupBrazilAddressFast } from './lookup'

/** Where an order goes: the address is what counts, its point is for fees by distance. */
async function findDeliveryAddress(request: AddressRequest) {
  const found = await lookupBrazilAddressFast(request)
  const { coordinatesReady, warning = '', error } = found
  const withoutPoint =
    'Endereço localizado sem coordenadas. CEP exato e faixa de CEP continuam disponíveis; somente a regra por raio precisa do ponto da loja.'
  return { ...found, warning: coordinatesReady ? warning : warning || error || withoutPoint }
}

export const addressChannels = byOperator({
  'address:company:lookup': findCompanyAddress,
  'delivery:address:lookup': findDeliveryAddress,
  'delivery:customer:lookup': findCustomerByPhone,
  // It stands on the company's fiscal documents.
  'delivery:company-location:lookup': byOwnerOnHost('Os dados de endereço da empresa', locateCompany),
})
