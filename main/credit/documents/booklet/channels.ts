/*
 * Answers the requests about one credit sale's booklet: making its charges, saving, opening,
 * printing and sending it. Apart from generating and opening the folder, a request first asks
 * whether the debt is paid by bank slips and, if so, ends in openBankCredit501; the others go on
 * to the booklet's own PDF or printout. Saving stores the file's path on the sale, and the folder
 * request later reads it from there. A save that didn't come through is handed back as it is, and
 * nothing is opened or sent after it.
 */
import { existsSync } from 'node:fs'
import { textOf } from '../../../../common/fields'
import { byOperator } from '../../../access/guards'
import { messageOf } from '../../../frame/failure'
import { copyReportFileForSharing } from '../../../frame/share-file'
import { state } from '../../../frame/state'
import type { Keeping } from '../../../printing/page/keep-pdf'
import { scheduleCreditSaleMessage } from '../../../whatsapp/credit-sale'
import { creditBookletInstallments, creditBookletRow } from '../../booklet/booklet'
import { prepareCreditBooklet } from '../../booklet/prepare'
import { isBankCredit501, openBankCredit501 } from '../../slips/of-sale'
import { companyGuard } from '../../tracking/runs'
import { openedWith } from '../messages/send'
import { printCreditBooklet, saveCreditBookletPdf } from './hand-over'
import { creditBookletWhatsappReceipt } from './message'
import { agreedSettings } from './paper'

type OfCredit = { creditSaleId: number }
/** A debt that is paid by bank slips prints the banks' own documents, unless its booklet is meant. */
type AsBooklet = { asBooklet?: boolean }

/**
 * What generate doesn't take out by name (provider, chargeType, force) goes on to
 * prepareCreditBooklet as its options.
 */
type Generation = OfCredit & {
  provider?: string
  chargeType?: string
  force?: boolean
  savePdf?: boolean
  reveal?: boolean
}

/** Makes the charges of a booklet and its file. The charges stand, whatever becomes of the file. */
async function generate({ creditSaleId, savePdf = true, reveal = false, ...options }: Generation) {
  const guard = companyGuard()
  const prepared = await prepareCreditBooklet(creditSaleId, options)
  const isSlip = prepared.chargeType === 'boleto'
  // Null with an empty pdfError means that no file was tried, as for slips or with savePdf off;
  // null with a text means that saving threw.
  let pdf: Awaited<ReturnType<typeof saveCreditBookletPdf>> | null = null
  let pdfError = ''
  if (savePdf && !isSlip)
    try {
      pdf = await saveCreditBookletPdf(prepared.creditSaleId, { reveal })
    } catch (error) {
      // Called before the failure becomes a text, so whatever the guard throws leaves generate
      // instead of ending up in pdfError.
      guard()
      pdfError = messageOf(error) || 'Não foi possível salvar o PDF do carnê.'
    }
  // Read after saving, because saving writes the path and perhaps the status 'ready' to this row,
  // and the detail returned below should carry both.
  const credit = creditBookletRow(prepared.creditSaleId)
  // Only an explicit false turns the message off; a booklet whose settings say nothing about it
  // still gets one. Slips never do from here.
  const tells = !isSlip && agreedSettings(credit).sendWhatsapp !== false
  return {
    ...prepared,
    pdf,
    pdfError,
    whatsappAutomationScheduled: tells && scheduleCreditSaleMessage(credit.sale_id),
    detail: { credit, installments: creditBookletInstallments(credit.id) },
  }
}

async function pdf({
  creditSaleId,
  askPath = true,
  reveal = false,
  asBooklet = false,
}: OfCredit & Keeping & AsBooklet) {
  if (!asBooklet && isBankCredit501(creditSaleId)) return openBankCredit501(creditSaleId, 'save')
  return saveCreditBookletPdf(creditSaleId, { askPath, reveal })
}

async function open({ creditSaleId }: OfCredit) {
  // There is no asBooklet here, so a debt paid by bank slips opens the banks' documents in every
  // case.
  if (isBankCredit501(creditSaleId)) return openBankCredit501(creditSaleId, 'open')
  const saved = await saveCreditBookletPdf(creditSaleId)
  // Without a file there is no path to open, so the caller gets the unsuccessful result itself.
  if (!saved.ok) return saved
  try {
    await state.desktop.openPath(saved.filePath)
  } catch (error) {
    throw new Error(`Não foi possível abrir o carnê em PDF: ${messageOf(error)}`)
  }
  return { ...saved, opened: true as const }
}

type Printing = OfCredit & AsBooklet & { printerName?: string; showDialog?: boolean }

async function print({ creditSaleId, asBooklet = false, ...options }: Printing) {
  if (!asBooklet && isBankCredit501(creditSaleId)) return openBankCredit501(creditSaleId, 'print')
  return printCreditBooklet(creditSaleId, options)
}

function openFolder({ creditSaleId }: OfCredit) {
  const filePath = textOf(creditBookletRow(creditSaleId).booklet_pdf_path)
  // The path may be stored while the file has since been moved or deleted, so both are checked.
  // Nothing is generated here.
  if (!filePath || !existsSync(filePath)) throw new Error('Gere o PDF do carnê antes de abrir a pasta.')
  state.desktop.showInFolder(filePath)
  return { ok: true as const, filePath }
}

/**
 * The order matters: the PDF is saved first, then the chat is opened with the text, and last the
 * file is put on the clipboard, ready to be pasted into that chat.
 */
async function whatsapp({ creditSaleId, installmentId }: OfCredit & { installmentId?: number | null }) {
  if (isBankCredit501(creditSaleId)) return openBankCredit501(creditSaleId, 'whatsapp', installmentId)
  const guard = companyGuard()
  const saved = await saveCreditBookletPdf(creditSaleId)
  if (!saved.ok) return saved
  guard()
  const opened = await openedWith(creditBookletWhatsappReceipt(creditSaleId, installmentId))
  const attachment = await copyReportFileForSharing(saved.filePath)
  const copied = attachment.clipboard === 'file'
  // Where the clipboard doesn't hold the file itself, the folder is shown so that it can be
  // dragged over; the hint below follows the same choice.
  if (!copied) state.desktop.showInFolder(saved.filePath)
  return {
    ...opened,
    pdf: saved,
    attachment,
    hint: copied
      ? 'O PDF do carnê foi copiado como arquivo. Anexe-o na conversa aberta se o WhatsApp não o inserir automaticamente.'
      : 'WhatsApp aberto. O PDF do carnê foi salvo e a pasta foi exibida; arraste o arquivo para a conversa.',
  }
}

export const bookletPaperChannels = byOperator({
  'credit:booklet:generate': generate,
  'credit:booklet:pdf': pdf,
  'credit:booklet:open': open,
  'credit:booklet:print': print,
  'credit:booklet:open-folder': openFolder,
  'credit:booklet:whatsapp': whatsapp,
})
