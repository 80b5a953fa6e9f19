/*
 * Prints a sale's receipt at the computer where it was asked for and reports where it came out. A
 * sale found in this computer's records goes through the ordinary receipt queue, and otherwise
 * printFromCloud builds the receipt from the company's history. Both paths return the same
 * Printed, so the check for delivery and the answer are shared.
 */
import { hostname } from 'node:os'
import { getSetting } from '../../../frame/settings'
import { isDelivered } from '../../../printing/delivered'
import { printSaleReceipt } from '../../../printing/queue/queue'
import { printSyncedSaleReceipt } from '../../../printing/queue/receipt'
import { companySaleDetailReceiptSnapshot } from '../../../printing/receipt/synced-sale'
import type { PrintResult } from '../../../printing/types'
import type { SaleRow } from '../../../sale/store/store-sale'
import { saleElsewhere } from '../../../sales-history/company-copy/elsewhere'

type Printed = { result: PrintResult; source: string }

/** Whoever asks stands beside this computer's printer, wherever the sale was made. */
export async function printHere(sale: SaleRow | undefined, isOwn: boolean, saleUuid: string, copies: number) {
  // isOwn changes only the source that is reported, not how the receipt is printed.
  const { result, source }: Printed = sale
    ? {
        result: await printSaleReceipt(sale.id, true, copies),
        source: isOwn ? 'local_sale' : 'synced_local_sale',
      }
    : await printFromCloud(saleUuid, copies)
  // A job that was handed over but not confirmed counts as failed, so `printed` and `confirmed`
  // below are told only after delivery.
  if (!isDelivered(result))
    throw new Error('O Windows não confirmou a reimpressão na impressora configurada em Equipamentos.')
  return {
    printed: true,
    confirmed: true,
    destination: 'requesting_device',
    targetDeviceName: hostname(),
    printerName: result.printerName || getSetting('printer_name') || 'Padrão do Windows',
    source,
    result,
  }
}

/**
 * Turns what is known of the sale elsewhere into a receipt and prints it.
 */
async function printFromCloud(uuid: string, copies: number): Promise<Printed> {
  const told = await saleElsewhere(uuid)
  const receipt = companySaleDetailReceiptSnapshot(told, uuid)
  // A sale can be known before its items are, and would come out as a receipt without lines.
  if (!receipt.items.length)
    throw new Error('Os itens desta venda ainda não chegaram à sincronização. Atualize e tente novamente.')
  return {
    result: await printSyncedSaleReceipt(receipt, copies),
    source: told.receiptSnapshot ? 'cloud_snapshot' : 'cloud_detail_compatible',
  }
}
