import { companyWhatsappCreditContextBySale } from './credit-sale-message'
import { scheduleCompanyWhatsapp } from './outbox/schedule'

/** Tells a customer by WhatsApp what they now owe. True when the message is on its way. */
export function scheduleCreditSaleMessage(saleId: number): boolean {
  const message = companyWhatsappCreditContextBySale(saleId)
  return message !== null && scheduleCompanyWhatsapp(message)
}
