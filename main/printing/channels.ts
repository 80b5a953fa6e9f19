/*
 * Binds the channel names for printing to the operations that answer them. The whole table goes
 * through byOperator from the access guards, so an entry added here passes through it like its
 * neighbours.
 */
import { byOperator } from '../access/guards'
import { openPrinterPreferences, printerList, printerStatus, serialPorts } from './operations/printers'
import { printReceipt, saveReceiptPdf } from './operations/receipt'
import { previewReceipt, savePrinterProfile, testPrinter, testPrinterWithSale } from './operations/setup'

export const printingChannels = byOperator({
  'printer:list': printerList,
  'printer:serial:ports': serialPorts,
  'printer:test': testPrinter,
  'printer:test-sale': testPrinterWithSale,
  'printer:open-preferences': openPrinterPreferences,
  'printer:status': printerStatus,
  'printer:preview': previewReceipt,
  'printer:profile:save': savePrinterProfile,
  'receipt:print': printReceipt,
  'sales:receipt-pdf': saveReceiptPdf,
})
