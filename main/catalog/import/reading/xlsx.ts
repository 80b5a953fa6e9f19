import { posix } from 'node:path'
import { type Cell, KeptTexts, type NumberRule, type SheetRow, SheetRows, tooLarge, type Workbook } from './cells'
import { formatOf } from './number-formats'
import { attribute, plainAttribute, type XmlListener, XmlReader } from './xml'
import { Zip } from './zip'

/*
 * The spreadsheet library reads a whole workbook at once, which stops every till of the shop for seconds. Here a sheet
 * is read as its file is unpacked, and only what the cells hold stays in memory.
 */

/** Where the days of an old Macintosh workbook begin. */
const laterCalendar = 1462

const mostTexts = 5_000_000

export async function openXlsx(file: Buffer): Promise<Workbook> {
  const zip = new Zip(file)
  const main = [...(await relations(zip, '')).values()].find(({ type }) => type === 'officeDocument')?.part
  const workbook = main && zip.has(main) ? main : 'xl/workbook.xml'
  const parts = await relations(zip, workbook)
  const sheets = new Map<string, string>()
  const hiddenNames: string[] = []
  let shift = 0
  await read(zip, workbook, {
    open(element, tag) {
      if (element === 'workbookPr' && /^(1|true)$/.test(attribute(tag, 'date1904') ?? '')) shift = laterCalendar
      if (element !== 'sheet') return
      const target = parts.get(attribute(tag, '\\w+:id') ?? '')
      if (target?.type !== 'worksheet') return
      const name = attribute(tag, 'name') ?? ''
      sheets.set(name, target.part)
      if (attribute(tag, 'state') === 'veryHidden') hiddenNames.push(name)
    },
    close() {},
  })
  const part = (type: string) => [...parts.values()].find(one => one.type === type)?.part
  const styles = part('styles')
  const texts = part('sharedStrings')

  return {
    sheetNames: [...sheets.keys()].filter(name => !hiddenNames.includes(name)),
    hiddenNames,
    async rows(sheetName, numbers) {
      const formats = styles && zip.has(styles) ? await cellFormats(zip, styles) : []
      const kept = new KeptTexts()
      const shared = texts && zip.has(texts) ? await sharedTexts(zip, texts, kept) : []
      const number: NumberRule = (value, format) =>
        numbers(shift && /[dy]/i.test(format) ? value + shift : value, format)
      return sheetRows(zip, sheets.get(sheetName)!, { formats, shared, kept, number })
    },
  }
}

async function read(zip: Zip, part: string, listener: XmlListener): Promise<void> {
  const reader = new XmlReader(listener)
  for await (const piece of zip.read(part)) reader.write(piece)
}

/** What a part of the document refers to, by the mark that it uses for it. */
async function relations(zip: Zip, part: string): Promise<Map<string, { type: string; part: string }>> {
  const { dir, base } = posix.parse(part)
  const list = posix.join(dir, '_rels', `${base}.rels`)
  const found = new Map<string, { type: string; part: string }>()
  if (!zip.has(list)) return found
  await read(zip, list, {
    open(name, tag) {
      if (name !== 'Relationship') return
      const target = attribute(tag, 'Target') ?? ''
      found.set(attribute(tag, 'Id') ?? '', {
        type: posix.basename(attribute(tag, 'Type') ?? ''),
        part: target.startsWith('/') ? target.slice(1) : posix.join(dir, target),
      })
    },
    close() {},
  })
  return found
}

/** The number format of each cell style. */
async function cellFormats(zip: Zip, part: string): Promise<string[]> {
  const own = new Map<number, string>()
  const ids: number[] = []
  let within = false
  await read(zip, part, {
    open(name, tag) {
      if (name === 'numFmt') own.set(Number(attribute(tag, 'numFmtId')), attribute(tag, 'formatCode') ?? '')
      if (name === 'cellXfs') within = true
      if (name === 'xf' && within) ids.push(Number(attribute(tag, 'numFmtId') ?? 0))
    },
    close(name) {
      if (name === 'cellXfs') within = false
    },
  })
  return ids.map(id => formatOf(id, own))
}

/** Signs that a document cannot hold are written by their number. */
const plain = (text: string) =>
  text.includes('_x')
    ? text.replace(/_x([0-9a-f]{4})_/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
    : text

async function sharedTexts(zip: Zip, part: string, kept: KeptTexts): Promise<string[]> {
  const texts: string[] = []
  let text = ''
  let listening = false
  let phonetic = false
  await read(zip, part, {
    open(name) {
      if (name === 'si') text = ''
      else if (name === 'rPh') phonetic = true
      else if (name === 't') listening = !phonetic
    },
    text(piece) {
      if (listening) text += piece
    },
    close(name) {
      if (name === 't') listening = false
      else if (name === 'rPh') phonetic = false
      else if (name === 'si' && texts.push(kept.keep(plain(text))) > mostTexts) throw tooLarge()
    },
  })
  return texts
}

type Context = { formats: string[]; shared: string[]; kept: KeptTexts; number: NumberRule }

async function sheetRows(zip: Zip, part: string, { formats, shared, kept, number }: Context): Promise<SheetRow[]> {
  const sheet = new SheetRows()
  let row = 0
  let column = -1
  let cell = ''
  let text = ''
  let listening = false
  let formula = false

  const value = (): Cell => {
    const type = plainAttribute(cell, ' t="') ?? 'n'
    if (type === 's') return text && (shared[Number(text)] ?? '')
    if (type === 'b') return text === '1' ? 'true' : 'false'
    if (type !== 'n') return kept.keep(plain(text))
    const read = Number(text)
    return text && Number.isFinite(read) ? number(read, formats[Number(plainAttribute(cell, ' s="') ?? 0)] ?? '') : ''
  }

  await read(zip, part, {
    open(name, tag) {
      if (name === 'row') {
        row = Number(plainAttribute(tag, ' r="')) || row + 1
        column = -1
      } else if (name === 'c') {
        cell = tag
        text = ''
        formula = false
        column = columnOf(plainAttribute(tag, ' r="')) ?? column + 1
      } else if (name === 'f') formula = true
      else if (name === 'v' || name === 't') listening = true
    },
    text(piece) {
      if (listening) text += piece
    },
    close(name) {
      if (name === 'v' || name === 't') listening = false
      else if (name === 'c') {
        if (plainAttribute(cell, ' t="') === 'e') sheet.fail(row, column, text)
        else if (formula && !text && plainAttribute(cell, ' t="') !== 'str') sheet.fail(row, column, 'fórmula')
        else sheet.put(row, column, value())
      }
    },
  })
  return sheet.rows
}

/** "C7" stands in the third column. */
function columnOf(place: string | undefined): number | undefined {
  if (!place) return undefined
  let column = 0
  for (let at = 0; at < place.length; at++) {
    const letter = place.charCodeAt(at) - 64
    if (letter < 1 || letter > 26) break
    column = column * 26 + letter
  }
  return column - 1
}
