/**
 * Reads an amount as people type, paste and scan it: "12,5", "1.250,75", "1,250.75", "R$ 10,00".
 * A single mark is always the decimal one, so "1.250" is 1.25. Nothing readable gives null.
 */
export function parseMoneyInput(text: string, min = 0, decimals = 2): number | null {
  const clean = text.replace(/[^\d,.-]/g, '')
  const sign = clean.startsWith('-') ? -1 : 1
  const figures = clean.replaceAll('-', '')
  const digits = figures.replace(/\D/g, '')
  if (!digits) return null

  const mark = Math.max(figures.lastIndexOf(','), figures.lastIndexOf('.'))
  const after = figures.slice(mark + 1)
  const bothMarks = figures.includes(',') && figures.includes('.')
  const isDecimal = mark >= 0 && (bothMarks || figures.indexOf(figures[mark]!) === mark || after.length <= 2)
  const value = sign * Number(isDecimal ? `${figures.slice(0, mark).replace(/\D/g, '') || '0'}.${after}` : digits)
  if (!Number.isFinite(value)) return null

  const scale = 10 ** decimals
  // The increment takes 1.005, which is stored a little lower, to 1.01.
  return Math.max(min, Math.round((value + Number.EPSILON) * scale) / scale)
}

/** "1.250,75": how an amount stands in its field; while it is typed, without the dots. */
export function moneyText(value: unknown, decimals = 2, grouping = true): string {
  const amount = Number(value) || 0
  return amount.toLocaleString('pt-BR', {
    minimumFractionDigits: 2,
    maximumFractionDigits: decimals,
    useGrouping: grouping,
  })
}
