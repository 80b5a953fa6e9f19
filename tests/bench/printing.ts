/*
 * Measures receipt printing on a network printer that the benchmark starts itself: the preview, a
 * receipt as text, a receipt as a picture, and how long another client's request waits while
 * twenty receipts come out. Each step works with the profile saved last, so the order of the steps
 * matters. The printer's list of jobs tells when all receipts have arrived.
 */
import { setTimeout as pause } from 'node:timers/promises'
import type { SalePayload } from '../../common/selling/sale'
import type { Db } from '../../main/database/connection'
import { startNetworkPrinter } from '../printer'
import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, note, time } from './figures'
import { tenLines } from './requests'

/** Receipts of ten lines on a printer in the network. It stays set up: the till is measured with its printing on. */
export async function measurePrinting(line: Line, other: Bystander, db: Db): Promise<void> {
  heading('Receipts')
  const printer = await startNetworkPrinter()
  const setUp = (printer_command_mode: string) =>
    line.invoke('printer:profile:save', {
      printer_transport: 'network',
      printer_network_host: '127.0.0.1',
      printer_network_port: printer.port,
      printer_command_mode,
    })
  const sell = (run: number, printAfterSale: boolean) =>
    line.invoke('sales:create', { ...(tenLines(db, run) as SalePayload), printAfterSale }) as Promise<{ id: number }>

  await setUp('escpos_text')
  const { id: saleId } = await sell(0, false)
  // The hidden browser starts with the first one.
  const print = () => line.invoke('receipt:print', { saleId })
  note({
    name: 'printer:preview, the last sale',
    ms: await time(20, () => line.invoke('printer:preview')),
    limit: { ms: 50 },
  })
  note({ name: 'receipt:print, as text', ms: await time(9, print), limit: { ms: 500 } })
  await setUp('escpos_raster')
  note({ name: 'receipt:print, as a picture', ms: await time(9, print), limit: { ms: 1000 } })

  // The picture mode was saved last; without this the twenty receipts would be measured in that
  // mode.
  await setUp('escpos_text')
  // The list already holds the jobs from above, so the end is counted from here: with 18 in it,
  // the loop waits for 38.
  const before = printer.jobs.length
  for (let run = 1; run <= 20; run++) await sell(run, true)
  const printed = (async () => {
    while (printer.jobs.length < before + 20) await pause(20)
  })()
  note({
    name: 'Longest wait of a request beside 20 receipts',
    ms: await other.longestWait(printed),
    limit: { ms: 50 },
  })
}
