import type { ReactNode } from 'react'
import { ReceiptPrinterSettings } from '../printing/receipt-printer/ReceiptPrinterSettings'

/** What hangs on this computer. `children` stand above it, where another screen shows it as one of its parts. */
export const EquipmentScreen = ({ children }: { children?: ReactNode }) => (
  <ReceiptPrinterSettings>{children}</ReceiptPrinterSettings>
)
