/**
 * One cell of a list that a spreadsheet program opens. Such programs compute what begins like a formula, and round long
 * numbers or drop the zeros before them: those are given as a text that the program is told to show as it stands.
 */
export function csvCell(value: unknown): string {
  const text = String(value ?? '').replace(/\s+/g, ' ')
  const isChanged = /^ ?[=+\-@]/.test(text) || /^(0\d+|\d{12,})$/.test(text)
  const cell = isChanged ? `=${quoted(text)}` : text
  return /[;"]/.test(cell) ? quoted(cell) : cell
}

const quoted = (text: string): string => `"${text.replaceAll('"', '""')}"`
