/** Tells a customer by WhatsApp what they now owe. True when the message is on its way. */
export function scheduleCreditSaleMessage(_saleId: number): boolean {
  // TODO(whatsapp): the company's WhatsApp cannot be connected yet; the screen offers the message by hand.
  return false
}
