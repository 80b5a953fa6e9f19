/** The lines of a page as people read them: blanks are one blank, and empty lines are none. */
export const linesOf = (text: string): string[] =>
  text
    .normalize('NFC')
    .split(/\r?\n/)
    .map(line => line.replace(/\s+/g, ' ').trim())
    .filter(Boolean)

/** "3.500,00" is 3500. Without a comma the dot stands before the decimals. */
export function printedNumber(text: string): number | null {
  const plain = text.includes(',') ? text.replaceAll('.', '').replace(',', '.') : text
  const number = plain ? Number(plain) : Number.NaN
  return Number.isFinite(number) ? number : null
}
