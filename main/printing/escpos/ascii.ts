const signs: [RegExp, string][] = [
  [/[–—−•·]/g, '-'],
  [/×/g, 'x'],
  [/[“”]/g, '"'],
  [/[‘’]/g, "'"],
  [/º/g, 'o'],
  [/ª/g, 'a'],
]

/** What every receipt printer can write, whatever code page it stands on: no accents, no typographic signs. */
export function normalizeEscPosText(value: unknown): string {
  let text = String(value ?? '')
  for (const [sign, plain] of signs) text = text.replace(sign, plain)
  return text
    .normalize('NFD')
    .replace(/[^\t\n\r\x20-\x7e]/g, '')
    .replace(/\r\n?/g, '\n')
}

/** One line of it, without what a page used for its layout. */
export const escPosLine = (value: unknown): string =>
  normalizeEscPosText(String(value ?? '').replace(/[\u00a0\u202f]/g, ' '))
    .replace(/\s+/g, ' ')
    .trim()

/** Breaks between words, and inside one only where a line would stay half empty. */
export function wrapEscPosLine(line: string, width: number): string[] {
  const lines: string[] = []
  let rest = line.replace(/\t/g, '  ').trimEnd()
  while (rest.length > width) {
    const blank = rest.lastIndexOf(' ', width)
    const end = blank < Math.floor(width * 0.45) ? width : blank
    lines.push(rest.slice(0, end).trimEnd())
    rest = rest.slice(end).trimStart()
  }
  return rest || !lines.length ? [...lines, rest] : lines
}

export const columnsOf = (columns: unknown): number => Math.min(64, Math.max(24, Math.trunc(Number(columns)) || 48))

/** How a label and its value share a line: the label's lines, the last with the value flush right; or two of their own. */
export function pairLines(label: string, value: string, width: number): { lines: string[]; apart: boolean } {
  const room = width - value.length - 1
  if (room < Math.max(6, Math.floor(width * 0.28))) return { lines: [label, value], apart: true }
  const lines = wrapEscPosLine(label, room)
  const last = lines.at(-1)!
  const gap = ' '.repeat(Math.max(1, width - last.length - value.length))
  return { lines: [...lines.slice(0, -1), last + gap + value], apart: false }
}
