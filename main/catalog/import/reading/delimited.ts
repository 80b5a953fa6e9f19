import { decode } from '../../../frame/decode'
import { inTurns } from '../../../frame/turns'
import { KeptTexts, SheetRows, type Workbook } from './cells'

const separators = [';', ',', '\t', '|']

/** A list saved as text. All its cells are texts: whoever reads them knows which are numbers. */
export function openDelimited(file: Buffer, tabs: boolean): Workbook {
  const text = decode(file)
  const named = /^sep=(.)\r?\n/i.exec(text)
  const body = named ? text.slice(named[0].length) : text
  const separator = named?.[1] ?? (tabs ? '\t' : commonest(body))
  return { sheetNames: ['Planilha'], rows: () => inTurns(read(body, separator)) }
}

/** The sign that parts the first lines most often, texts in quotation marks left out. */
function commonest(text: string): string {
  const start = text.slice(0, 8192).replace(/"[^"]*"/g, '')
  const count = (sign: string) => start.split(sign).length
  return separators.reduce((best, sign) => (count(sign) > count(best) ? sign : best))
}

function* read(text: string, separator: string) {
  const sheet = new SheetRows()
  const texts = new KeptTexts()
  let row = 1
  let column = 0
  let at = 0
  while (at < text.length) {
    let value: string
    // A code that must stay a text is often written as a formula: ="00123".
    const marked = text.startsWith('="', at)
    if (text[at] === '"' || marked) {
      value = ''
      at += marked ? 2 : 1
      for (;;) {
        const end = text.indexOf('"', at)
        value += text.slice(at, end < 0 ? undefined : end)
        at = end < 0 ? text.length : end + 1
        if (text[at] !== '"') break
        value += '"'
        at++
      }
    } else value = ''
    const rest = at
    while (at < text.length && text[at] !== separator && text[at] !== '\n' && text[at] !== '\r') at++
    const cell = texts.keep(value + text.slice(rest, at))
    // Nobody computed it when the list was saved.
    if (text[rest] === '=' && !value) sheet.fail(row, column, cell)
    else sheet.put(row, column, cell)
    if (text[at] === separator) {
      column++
      if (column % 1000 === 0) yield
    } else {
      if (text[at] === '\r' && text[at + 1] === '\n') at++
      row++
      column = 0
      yield
    }
    at++
  }
  return sheet.rows
}
