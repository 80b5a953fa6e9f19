import { openContactWhatsApp } from '../../../customers/contact'
import { repairWhatsappUnicode } from '../../../whatsapp/message-text'

/** Opens the conversation with a customer, the text ready to be sent; a person sends it. */
export async function openedWith<Receipt extends { phone: string; message: string }>(receipt: Receipt) {
  const told = { ...receipt, message: repairWhatsappUnicode(receipt.message) }
  return { ...(await openContactWhatsApp(told)), receipt: told }
}
