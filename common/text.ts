const asText = (value: unknown): string => (value === null || value === undefined ? '' : String(value))

/** The folding behind searches and name comparisons: no accents, no capitals, no outer blanks. */
export function foldSearchText(value: unknown): string {
  // Portuguese has no small letters of its own. Asking for its locale takes five times as long, and indexes ask a lot.
  return withoutMarks(asText(value)).replace(/ß/g, 'ss').toLowerCase().trim()
}

/** Key of a spreadsheet's column header: "Preço de Venda (R$)" is "preco de venda r". */
export function normalizedImportHeader(value: unknown): string {
  return withoutMarks(asText(value))
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
}

const htmlEntities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', "'": '&#39;', '"': '&quot;' }

/** Guards every value that enters an HTML document made by the program. */
export function escapeHtml(value: unknown): string {
  return asText(value).replace(/[&<>'"]/g, sign => htmlEntities[sign]!)
}

export const digitsOf = (value: unknown): string => asText(value).replace(/\D/g, '')

/** Digits with the country code in front of a national number. */
export function normalizeBrazilPhone(value: unknown): string {
  const digits = digitsOf(value).replace(/^00/, '')
  return digits.length === 10 || digits.length === 11 ? `55${digits}` : digits
}

/** "(11) 98765-4321"; what is no Brazilian number stays as it was typed. */
export function phoneText(value: unknown): string {
  const masked = digitsOf(value).replace(/^(\d{2})(\d{4,5})(\d{4})$/, '($1) $2-$3')
  return masked.startsWith('(') ? masked : asText(value).trim()
}

export function normalizeSha256(value: unknown): string {
  const text = asText(value).trim().toLowerCase()
  return /^[0-9a-f]{64}$/.test(text) ? text : ''
}

function withoutMarks(text: string): string {
  return text.normalize('NFD').replace(/[\u0300-\u036f]/g, '')
}
