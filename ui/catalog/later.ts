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
}

export const answers: Answered<keyof LaterChannels> = {
  'fiscal:purchase:filter-options': true,
}

export const askLater = askerOf<LaterChannels>()

/* Parts of these screens that other folders bring. What is not there yet has no button either. */
export { BranchStock531 } from '../../modules/branches/ui/BranchStock531'
