import type { ComponentType, ReactNode } from 'react'
import type { SaleDetailAnswer } from '../../main/sales-history/detail'
import { type Answered, askerOf } from '../shell/later'

/** Operations of subsystems that are still to come, as the sales screen will ask for them. */
type LaterChannels = {
  'credit:booklet:refresh-payments'(request: { creditSaleId: number; consultOnly: true }): unknown
}

export const answers: Answered<keyof LaterChannels> = {
  'credit:booklet:refresh-payments': false,
}

export const askLater = askerOf<LaterChannels>()

type OfSale = { details: SaleDetailAnswer; refresh(): Promise<void> }
type Dialog = { onClose(): void; onDone(message?: string): void }

export type SalePaper = {
  /** Something of it is under way. */
  busy: boolean
  print(): void
  savePdf(): void
  sendWhatsApp(): void
  /** What it asks first. */
  dialog: ReactNode
}

/* Parts of this screen that other folders bring. What is not there yet has no button either. */
/** Sends, saves and prints the receipt. */
export const SalePaperActions = undefined as ComponentType<OfSale> | undefined
/** The same for the column beside the list, where printing is the next step. */
export const useSalePaper = (_details: SaleDetailAnswer | undefined): SalePaper | undefined => undefined
/** Issues the note, saves its XML, or has another register issue it. */
export const SaleFiscalSection = undefined as ComponentType<OfSale> | undefined
/** Installments and papers of the debt. */
export const SaleCreditSection = undefined as ComponentType<OfSale> | undefined
/** Moves an online order on. */
export const OnlineOrderControl = undefined as ComponentType<OfSale> | undefined
export const SaleReturnDialog = undefined as ComponentType<Dialog & { saleId: number }> | undefined
export const CreditStatusDialog = undefined as
  | ComponentType<Dialog & { creditSaleId: number; status: 'open' | 'paid' | 'cancelled' }>
  | undefined
