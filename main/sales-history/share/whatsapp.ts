/*
 * Shares a sale's receipt: checks the sale and the phone, saves the PDF, puts it on the clipboard
 * and opens the chat with the message filled in. Whatever can be refused early is refused before a
 * file is written. The user still attaches the PDF and sends the message, as the returned
 * instruction says.
 */
import { isSet, textOf } from '../../../common/fields'
import { normalizeBrazilPhone } from '../../../common/text'
import { whatsAppLink } from '../../customers/contact'
import { copyReportFileForSharing } from '../../frame/share-file'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { saleReceiptPdfData, saveSaleReceiptPdf } from '../../printing/receipt/pdf'
import { saleDetails } from '../details'
import { receiptMessage } from './message'

type Sharing = { saleId?: unknown; phone?: unknown; fiscal?: unknown }

/** Opens a chat with the customer, the receipt in words and its PDF ready to be pasted beside them. */
export async function shareSaleByWhatsApp(request: Sharing) {
  const fiscal = isSet(request.fiscal)
  // Taken before the first await and checked again once the PDF is saved, so that a change of
  // company in between stops the receipt before it reaches the clipboard or the chat.
  const company = tenantRequestContext()
  // Fails for a sale that is gone.
  const { document } = saleReceiptPdfData(request.saleId, { fiscal })
  const details = saleDetails(request.saleId)
  // A phone in the request goes before the customer's stored one.
  const phone = normalizeBrazilPhone(textOf(request.phone) || details.sale.customer_phone)
  // Twelve digits are the country code 55, a two-digit area code and at least eight more; "(11)
  // 98765-4321" becomes 5511987654321, which has thirteen.
  if (phone.length < 12) throw new Error('Informe WhatsApp com DDD para enviar o comprovante.')

  const saved = await saveSaleReceiptPdf(request.saleId, { fiscal })
  if (!saved.ok) throw new Error('O comprovante em PDF não foi salvo.')
  assertTenantRequestContext(company)
  // Copied before the chat opens, so the file can be pasted as soon as the chat is there.
  const { clipboard } = await copyReportFileForSharing(saved.filePath)
  const note = fiscal ? { accessKey: textOf(document?.access_key), protocol: textOf(document?.protocol) } : null
  const url = whatsAppLink({ phone, message: receiptMessage(details, note, saved.fileName) })
  await state.desktop.openAddress(url)
  // Only the path could be copied, so the user needs the file in view to drag it.
  if (clipboard === 'path') state.desktop.showInFolder(saved.filePath)
  return {
    ok: true as const,
    url,
    pdfPath: saved.filePath,
    fileName: saved.fileName,
    clipboard,
    instruction:
      clipboard === 'file'
        ? 'WhatsApp aberto e o comprovante PDF já está copiado. Na conversa, pressione Ctrl+V para anexar o arquivo e depois envie.'
        : 'WhatsApp aberto. O comprovante PDF foi criado e a pasta foi exibida; arraste o arquivo para a conversa e envie.',
  }
}
