import { type ReactNode, useState } from 'react'
import type { Fields } from '../../../../common/fields'
import { isOwnerOrAdmin } from '../../../shell/layout/access'
import { useShell } from '../../../shell/layout/shell'
import { makePaper, type PaperTask, papersOf, paperWork, printReceipt, saveReceiptPdf, shareReport } from './receipt'
import { WhatsAppDialog } from './WhatsAppDialog'

/** What one can do with a sale's receipt. What cannot be done with this one is missing. */
export type SalePaper = {
  /** What is under way. */
  busy: PaperTask | ''
  print?(): void
  savePdf?(): void
  sendWhatsApp?(): void
  /** What it asks first. */
  dialog: ReactNode
}

/** `sale`: its line in the list or its whole record, with its newest note. */
export function useSalePaper(sale: Fields | undefined): SalePaper {
  const { busy } = paperWork()
  const { operator, deviceRole } = useShell('operator', 'deviceRole')
  const [shared, share] = useState<Fields>()
  if (!sale) return { busy, dialog: null }
  const can = papersOf(sale, isOwnerOrAdmin(operator) && deviceRole.isHost)
  return {
    busy,
    print: can.print ? () => makePaper('print', () => printReceipt(sale)) : undefined,
    savePdf: () => makePaper('pdf', () => saveReceiptPdf(sale)),
    sendWhatsApp: () => (can.asksNumber ? share(sale) : makePaper('share', () => shareReport(sale))),
    dialog: shared && <WhatsAppDialog sale={shared} onClose={() => share(undefined)} />,
  }
}
