/** An e-mail as it is compared and sent: what keyboards with accents and full-width letters leave in it is gone. */
export function normalizeAccountEmail(value: unknown): string {
  return String(value ?? '')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f\s`^~]/g, '')
    .replace(/\u3002/g, '.')
    .toLowerCase()
}

export function isValidEmail(value: unknown): boolean {
  return /^[^\s@]+@[a-z0-9](?:[a-z0-9.-]*[a-z0-9])?\.[a-z]{2,}$/.test(normalizeAccountEmail(value))
}
