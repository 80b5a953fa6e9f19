import { inTurns } from '../../../frame/turns'
import { type Cell, refusal, type SheetRow, SheetRows, type Workbook } from './cells'
import { compoundStreams } from './compound-file'
import { formatOf } from './number-formats'

/** The records of an old workbook that say something about its cells. */
const record = {
  formula: 0x06,
  end: 0x0a,
  calendar: 0x22,
  password: 0x2f,
  continued: 0x3c,
  sheet: 0x85,
  numbers: 0xbd,
  richText: 0xd6,
  style: 0xe0,
  texts: 0xfc,
  sharedText: 0xfd,
  number: 0x203,
  text: 0x204,
  truthOrError: 0x205,
  formulaText: 0x207,
  shortNumber: 0x27e,
  format: 0x41e,
  start: 0x809,
}

const errors: Record<number, string> = {
  0: '#NULL!',
  7: '#DIV/0!',
  15: '#VALUE!',
  23: '#REF!',
  29: '#NAME?',
  36: '#NUM!',
  42: '#N/A',
}

const passwordRefusal = 'A planilha está protegida por senha. Salve-a sem senha e tente novamente.'
const tooOld = 'Esta planilha é de um formato muito antigo. Abra-a no programa de planilhas e salve como XLSX.'

const laterCalendar = 1462

export async function openXls(file: Buffer): Promise<Workbook> {
  const streams = compoundStreams(file)
  if (streams.has('EncryptedPackage')) throw refusal(passwordRefusal)
  const book = streams.get('Workbook')
  if (!book) throw refusal(tooOld)
  const sheets = new Map<string, number>()
  const own = new Map<number, string>()
  const styles: number[] = []
  let shared: string[] = []
  let shift = 0
  for (const { type, data, next } of records(book, 0)) {
    if (type === record.end) break
    if (type === record.start && data.readUInt16LE(0) !== 0x600) throw refusal(tooOld)
    if (type === record.password) throw refusal(passwordRefusal)
    if (type === record.calendar && data.readUInt16LE(0)) shift = laterCalendar
    if (type === record.format) own.set(data.readUInt16LE(0), new Texts([data.subarray(2)]).text())
    if (type === record.style) styles.push(data.readUInt16LE(2))
    if (type === record.sheet && data[5] === 0)
      sheets.set(new Texts([data.subarray(7)]).signs(data[6]!), data.readUInt32LE(0))
    if (type === record.texts) shared = await inTurns(sharedTexts([data, ...continuations(book, next)]))
  }
  const formats = styles.map(id => formatOf(id, own))
  return {
    sheetNames: [...sheets.keys()],
    rows(sheetName, numbers) {
      const number = (value: number, style: number) => {
        const format = formats[style] ?? ''
        return numbers(shift && /[dy]/i.test(format) ? value + shift : value, format)
      }
      return inTurns(sheetRows(book, sheets.get(sheetName)!, shared, number))
    },
  }
}

function* records(book: Buffer, start: number) {
  for (let at = start; at + 4 <= book.length; ) {
    const next = at + 4 + book.readUInt16LE(at + 2)
    yield { type: book.readUInt16LE(at), data: book.subarray(at + 4, next), next }
    at = next
  }
}

function continuations(book: Buffer, start: number): Buffer[] {
  const found: Buffer[] = []
  for (const { type, data } of records(book, start)) {
    if (type !== record.continued) break
    found.push(data)
  }
  return found
}

/** Texts that may go on in the next record, in the other alphabet even. */
class Texts {
  #piece = 0
  #at = 0

  constructor(private readonly pieces: readonly Buffer[]) {}

  #bytes(size: number): number {
    if (this.#at >= this.pieces[this.#piece]!.length) {
      this.#piece++
      this.#at = 0
    }
    const value = this.pieces[this.#piece]!.readUIntLE(this.#at, size)
    this.#at += size
    return value
  }

  #skip(size: number): void {
    this.#at += size
    while (this.#piece < this.pieces.length - 1 && this.#at > this.pieces[this.#piece]!.length) {
      this.#at -= this.pieces[this.#piece]!.length
      this.#piece++
    }
  }

  text(): string {
    return this.signs(this.#bytes(2))
  }

  signs(count: number): string {
    let flags = this.#bytes(1)
    const runs = flags & 8 ? this.#bytes(2) : 0
    const extra = flags & 4 ? this.#bytes(4) : 0
    let text = ''
    while (text.length < count) {
      if (this.#at >= this.pieces[this.#piece]!.length) flags = this.#bytes(1)
      const size = flags & 1 ? 2 : 1
      const end = Math.min(this.#at + (count - text.length) * size, this.pieces[this.#piece]!.length)
      text += this.pieces[this.#piece]!.toString(size === 2 ? 'utf16le' : 'latin1', this.#at, end)
      this.#at = end
    }
    this.#skip(runs * 4 + extra)
    return text
  }
}

function* sharedTexts(pieces: Buffer[]) {
  const count = pieces[0]!.readUInt32LE(4)
  const texts = new Texts([pieces[0]!.subarray(8), ...pieces.slice(1)])
  const found: string[] = []
  while (found.length < count) {
    found.push(texts.text())
    yield
  }
  return found
}

/** A number in four bytes: whole or the upper half of a fraction, and perhaps in hundredths. */
function shortNumber(data: Buffer, at: number): number {
  const bits = data.readInt32LE(at)
  const half = Buffer.alloc(8)
  half.writeInt32LE(bits & ~3, 4)
  const value = bits & 2 ? bits >> 2 : half.readDoubleLE(0)
  return bits & 1 ? value / 100 : value
}

function* sheetRows(
  book: Buffer,
  start: number,
  shared: readonly string[],
  number: (value: number, style: number) => Cell,
): Generator<void, SheetRow[]> {
  const sheet = new SheetRows()
  /** The cell whose formula gave a text, which the next record holds. */
  let waiting = { row: 0, column: 0 }
  for (const { type, data } of records(book, start)) {
    yield
    if (type === record.end) break
    if (type === record.formulaText) sheet.put(waiting.row, waiting.column, new Texts([data]).text())
    if (data.length < 6) continue
    const row = data.readUInt16LE(0) + 1
    const column = data.readUInt16LE(2)
    const style = data.readUInt16LE(4)
    const truthOrError = (value: number, isError: boolean) => {
      if (isError) sheet.fail(row, column, errors[value] ?? '#N/A')
      else sheet.put(row, column, value ? 'true' : 'false')
    }
    if (type === record.sharedText) sheet.put(row, column, shared[data.readUInt32LE(6)] ?? '')
    else if (type === record.text || type === record.richText)
      sheet.put(row, column, new Texts([data.subarray(6)]).text())
    else if (type === record.number) sheet.put(row, column, number(data.readDoubleLE(6), style))
    else if (type === record.shortNumber) sheet.put(row, column, number(shortNumber(data, 6), style))
    else if (type === record.truthOrError) truthOrError(data[6]!, data[7] === 1)
    else if (type === record.numbers)
      for (let at = 4, place = column; at + 8 <= data.length; at += 6, place++)
        sheet.put(row, place, number(shortNumber(data, at + 2), data.readUInt16LE(at)))
    else if (type === record.formula) {
      if (data.readUInt16LE(12) !== 0xffff) sheet.put(row, column, number(data.readDoubleLE(6), style))
      else if (data[6] === 0) waiting = { row, column }
      else if (data[6] !== 3) truthOrError(data[8]!, data[6] === 2)
    }
  }
  return sheet.rows
}
