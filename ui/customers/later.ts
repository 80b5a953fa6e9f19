import type { ComponentType } from 'react'
import type { Fields } from '../../common/fields'
import type { notify } from '../shell/kit/notices/notify'

/* What a line of business adds to the customer's record. What is not there yet has no place either. */
type OfAssets = { customer: Fields; notify: typeof notify }
export const CustomerVehiclesTab = undefined as ComponentType<OfAssets> | undefined
export const CustomerPetsTab = undefined as ComponentType<OfAssets> | undefined
