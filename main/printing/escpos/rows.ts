import type { EscPosRow } from '../types'
import { columnsOf, escPosLine, normalizeEscPosText, pairLines, wrapEscPosLine } from './ascii'

const headings = new Set([
  ...['VENDA', 'EMISSAO', 'CLIENTE', 'ITENS DA VENDA', 'ITEN DA VENDA', 'PAGAMENTO', 'FORMA DE PAGAMENTO'],
  ...['CUPOM NAO FISCAL', 'DOCUMENTO AUXILIAR', 'RELATORIO', 'RESUMO'],
])

/** A page that nobody told how to read: its lines, by what they usually mean. */
export function defaultStructuredEscPosRows(visibleText: string): EscPosRow[] {
  const lines = normalizeEscPosText(visibleText)
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean)
  return lines.map((text, at) => {
    if (at === 0) return { text, align: 'center', bold: true, double: true }
    // A line drawn with hyphens is as wide as this paper, not as the page that it stood on.
    if (/^-{8,}$/.test(text)) return { divider: true }
    if (/^TOTAL/i.test(text)) return { text, bold: true, double: true }
    if (headings.has(text.toUpperCase())) return { text, heading: true }
    if (/^(OBRIGADO|GERADO POR)/i.test(text)) return { text, align: 'center', bold: true }
    return { text }
  })
}

export const alignOf = ({ align, heading }: EscPosRow) => align ?? (heading ? 'center' : 'left')
export const isPair = ({ left, right }: EscPosRow): boolean => left !== undefined || right !== undefined

/** The receipt as lines of one width, for drivers that know nothing but text. */
export function structuredEscPosPlainText(rows: readonly EscPosRow[], { columns = 48 } = {}): string {
  const width = columnsOf(columns)
  const aligned = (line: string, align: EscPosRow['align']) => {
    const cut = line.slice(0, width)
    if (align === 'right') return cut.padStart(width)
    return align === 'center' ? ' '.repeat(Math.floor((width - cut.length) / 2)) + cut : cut
  }
  const text = (value: string, align: EscPosRow['align']) =>
    value ? wrapEscPosLine(value, width).map(line => aligned(line, align)) : []

  const written = rows.flatMap(row => {
    if (row.divider) return '-'.repeat(width)
    if (row.softDivider) return '.'.repeat(width)
    if (!isPair(row)) return text(escPosLine(row.text), alignOf(row))
    const [left, right] = [escPosLine(row.left), escPosLine(row.right)]
    if (!left) return text(right, 'right')
    if (!right) return text(left, alignOf(row))
    const { lines, apart } = pairLines(left, right, width)
    return apart ? [...text(left, 'left'), ...text(right, 'right')] : lines
  })
  return `${[...written, '-'.repeat(width)].join('\n')}\n`
}
