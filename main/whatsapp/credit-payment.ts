/** Thanks a customer by WhatsApp for a payment and says what is left. True when the message is on its way. */
export function scheduleCreditPaymentMessage(_paymentId: number): boolean {
  // TODO(whatsapp): the company's WhatsApp cannot be connected yet; the screen offers the message by hand.
  return false
}
