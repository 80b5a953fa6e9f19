import { type Answered, askerOf } from '../../shell/later'
import type { OrderAnswer } from './online/order'
import type { SaleReport } from './paper/report'

type HostAction =
  | { action: 'print'; saleUuid: string; copies: 1 }
  | { action: 'fiscalize'; saleUuid: string; documentType: 'nfce'; document: string; silent: true; pin: string }
  | { action: 'cancel'; saleUuid: string; reason: string; pin: string }
  | { action: 'change_payment'; saleUuid: string; methodId: number; pin: string; reason: string }

/** Operations of subsystems that are still to come, as a sale's papers, notes, orders and corrections will ask for them. */
type LaterChannels = {
  /** The Host prints another register's sale itself; everything else that register is told to do. */
  'host:sale-action'(request: HostAction): {
    cancelled?: boolean
    confirmed?: boolean
    printed?: boolean
    printerName?: string
  }
  'reports:export-pdf'(report: SaleReport): { canceled?: boolean; filePath?: string }
  'reports:share-whatsapp'(report: SaleReport): { instruction?: string }
  'storefront:order-action'(request: { id: number; action: string; operator: string; reason?: string }): OrderAnswer
  'storefront:order-status'(request: { id: number; status: string; message: string }): OrderAnswer
}

export const answers: Answered<keyof LaterChannels> = {
  'host:sale-action': true,
  'reports:export-pdf': true,
  'reports:share-whatsapp': true,
  'storefront:order-action': false,
  'storefront:order-status': false,
}

export const askLater = askerOf<LaterChannels>()
