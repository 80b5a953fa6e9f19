import type { Fields } from '../../common/fields'
import { customerIdentity } from '../../common/people/customer-identity'
import { sha256 } from '../frame/sha256'

/** The key by which every computer of the company finds a customer. The database knows it as `pdv_customer_key`. */
export const returnCustomerKey = (customer: Fields): string => sha256(customerIdentity(customer))
