import type { DeliveryCustomer } from '../records'

/** Who gets the goods, as a sale names its buyer. */
export const buyerOf = (customer: DeliveryCustomer) => ({
  customerName: customer.name,
  customerPhone: customer.phone,
  customerAddress: customer.address,
  customerNumber: customer.number,
  customerComplement: customer.complement,
  customerNeighborhood: customer.neighborhood,
  customerCity: customer.city,
  customerCityCode: customer.city_code,
  customerState: customer.state,
  customerZipCode: customer.zip_code,
})
