import type { ComponentType } from 'react'
import type { Fields } from '../../common/fields'
import { type Answered, askerOf } from '../shell/later'

export type InvoiceOption = {
  id: number
  import_code: string
  imported_at: string
  issue_date: string
  number: string
  access_key: string
  supplier_name: string
  product_count: number
  created_count: number
  updated_count: number
}

/** Operations of subsystems that are still to come, as the catalog's screens will ask for them. */
type LaterChannels = {
  'fiscal:purchase:filter-options'(request: { limit: number; search: string }): InvoiceOption[]
  'autoparts:product:details'(request: { productId: number }): {
    fitments?: Fields[]
    relations?: Fields[]
    locations?: Fields[]
  }
  'autoparts:product-metadata:save'(record: Fields): unknown
  'autoparts:fitments:save'(request: Fields): unknown
  'autoparts:stock-locations:save'(request: Fields): unknown
  'autoparts:relations:save'(request: Fields): unknown
}

export const answers: Answered<keyof LaterChannels> = {
  'fiscal:purchase:filter-options': true,
  'autoparts:product:details': false,
  'autoparts:product-metadata:save': false,
  'autoparts:fitments:save': false,
  'autoparts:stock-locations:save': false,
  'autoparts:relations:save': false,
}

export const askLater = askerOf<LaterChannels>()

type InEditor = { product: Fields; onChange(product: Fields): void }

/* Parts of these screens that other folders bring. What is not there yet has no button either. */
export const AutoPartsProductApplicationEditor = undefined as ComponentType<InEditor> | undefined
export const BranchStock531 = undefined as ComponentType<{ productId: number }> | undefined
