export type NumberRules = { min?: number; max?: number; decimals?: number }

/** Reads a quantity, a percentage or another plain number; null when it is none. */
export function readNumber(text: string, { min, max, decimals = 3 }: NumberRules = {}): number | null {
  const clean = text.replace(/[^\d,.-]/g, '').replace(',', '.')
  if (!/\d/.test(clean)) return null
  let value = Number(clean)
  if (!Number.isFinite(value)) return null
  if (min !== undefined) value = Math.max(min, value)
  if (max !== undefined && Number.isFinite(max)) value = Math.min(max, value)
  const scale = 10 ** Math.max(0, decimals)
  return Math.round(value * scale) / scale
}

/** What a field keeps of a typed text: one decimal mark and no zeros in front. */
export function cleanNumberText(typed: string): string {
  let text = typed.replace(/[^\d,.-]/g, '')
  // Pasted as the program writes it: "1.250,75" are not 1,25 units.
  if (/^-?\d{1,3}(\.\d{3})+,\d*$/.test(text)) text = text.replaceAll('.', '')
  const mark = text.search(/[,.]/)
  if (mark >= 0) text = text.slice(0, mark + 1) + text.slice(mark + 1).replace(/[,.]/g, '')
  return text.replace(/^(-?)0+(?=\d)/, '$1')
}

export function numberText(value: unknown, decimals = 3): string {
  return (Number(value) || 0).toLocaleString('pt-BR', { maximumFractionDigits: Math.max(0, decimals) })
}
