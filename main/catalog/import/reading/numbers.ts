/** Reads a number as people type it: "R$ 2.345,67", "1,5" or "2,345.67". What is none is 0. */
export function parseImportNumber(value: unknown): number {
  if (typeof value === 'number') return Number.isFinite(value) ? value : 0
  let text = String(value ?? '')
    .replace(/\s+/g, '')
    .replace(/r\$/gi, '')
    .replace(/[^\d,.-]/g, '')
  // Of two different signs the last one stands before the decimals.
  if (text.lastIndexOf(',') > text.lastIndexOf('.')) text = text.replaceAll('.', '').replace(',', '.')
  else text = text.replaceAll(',', '')
  const number = Number(text)
  return Number.isFinite(number) ? number : 0
}
