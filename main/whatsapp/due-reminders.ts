/** Reminds customers by WhatsApp of what falls due, not too often. */
export function scheduleCompanyWhatsappDueReminders(): void {
  // TODO(whatsapp): the company's WhatsApp cannot be connected yet.
}
