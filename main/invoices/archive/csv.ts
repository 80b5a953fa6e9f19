/**
 * One cell of a list that a spreadsheet program opens. Such programs compute what begins like a formula, round long
 * numbers, drop the zeros before them and take "12/5" for a day: those are given as a text, to be shown as it stands.
 */
export function csvCell(value: unknown): string {
  const text = String(value ?? '').replace(/\s+/g, ' ')
  const isChanged = /^ ?[=+\-@]/.test(text) || /^(0\d+|\d{12,}|\d+[/-]\d+)$/.test(text)
  const cell = isChanged ? `=${quoted(text)}` : text
  return /[;"]/.test(cell) ? quoted(cell) : cell
}

const quoted = (text: string): string => `"${text.replaceAll('"', '""')}"`
