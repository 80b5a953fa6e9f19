import type { ComponentType } from 'react'
import type { Fields } from '../../common/fields'

/* Parts of this screen that other folders bring. What is not there yet has no place either. */
export const AutoPartsQuoteVehicleEditor = undefined as
  | ComponentType<{ vehicle: Fields | null; onChange(vehicle: Fields | null): void }>
  | undefined
