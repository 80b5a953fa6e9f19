import { type Answered, askerOf } from '../../shell/later'
import type { OrderAnswer } from './online/order'
import type { SaleReport } from './paper/report'

/** Operations of subsystems that are still to come, as a sale's papers and orders will ask for them. */
type LaterChannels = {
  'reports:export-pdf'(report: SaleReport): { canceled?: boolean; filePath?: string }
  'reports:share-whatsapp'(report: SaleReport): { instruction?: string }
  'storefront:order-action'(request: { id: number; action: string; operator: string; reason?: string }): OrderAnswer
  'storefront:order-status'(request: { id: number; status: string; message: string }): OrderAnswer
}

export const answers: Answered<keyof LaterChannels> = {
  'reports:export-pdf': true,
  'reports:share-whatsapp': true,
  'storefront:order-action': true,
  'storefront:order-status': true,
}

export const askLater = askerOf<LaterChannels>()
