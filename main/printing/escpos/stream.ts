/*
 * Turns a receipt into the bytes of an ESC/POS job, either as styled text lines or as a black and
 * white picture. Both ways collect their buffers in printing order and close with the same feed
 * and cut bytes. Text goes row by row through a style command, its wrapped lines and a return to
 * the default style. A picture is scaled to the wanted dots, trimmed to its inked rows and packed
 * into bands. Both throw when there is nothing to print: no rows, or no ink.
 */
import type { Picture } from '../../../desktop/types'
import type { PaperSettings } from '../settings'
import type { EscPosRow } from '../types'
import { columnsOf, escPosLine, pairLines, wrapEscPosLine } from './ascii'
import { alignOf, defaultStructuredEscPosRows, isPair } from './rows'

const ESC = 27
const GS = 29
const initialise = [ESC, 64]

type Finish = { feedLines?: number; cutPaper?: boolean }

/** What follows the last line: room for the cutter, and the cut. */
export function escPosFinishBuffer({ feedLines = 4, cutPaper = false }: Finish = {}): Buffer {
  // Anything that is not a number becomes 0, and the rest is held to whole lines from 0 to 8: 2.7
  // gives 2, 12 gives 8. At 0 the feed command is left out.
  const lines = Math.min(8, Math.max(0, Math.trunc(Number(feedLines)) || 0))
  return Buffer.from([...(lines ? [ESC, 100, lines] : []), ...(cutPaper ? [GS, 86, 66, 0] : [])])
}

type Style = Pick<EscPosRow, 'align' | 'bold' | 'double'>
type TextOptions = Finish & { columns?: number; structuredRows?: readonly EscPosRow[]; fontScale?: number }

/** A receipt as text with its emphases, for printers on a cable or in the network. */
export function escPosTextBuffer(visibleText: string, options: TextOptions = {}): Buffer {
  const { structuredRows = [], fontScale = 100 } = options
  const rows = structuredRows.length ? structuredRows : defaultStructuredEscPosRows(visibleText)
  if (!rows.length) throw new Error('O comprovante ficou vazio antes do envio ESC/POS em texto.')
  const columns = columnsOf(options.columns)
  const small = fontScale <= 90 ? 1 : 0
  const bytes: Buffer[] = [Buffer.from(initialise)]

  const style = ({ align = 'left', bold, double }: Style = {}) => {
    const side = { left: 0, center: 1, right: 2 }[align]
    // Sets side, weight, font and size together, so nothing carries over from the line before. 17
    // is 0x11, double width and double height at once.
    bytes.push(Buffer.from([ESC, 97, side, ESC, 69, bold ? 1 : 0, ESC, 77, small, GS, 33, double ? 17 : 0]))
  }
  const line = (text: string) => bytes.push(Buffer.from(`${text}\n`, 'ascii'))
  const half = Math.max(12, Math.floor(columns / 2))
  const rule = (sign: string) => {
    style()
    line(sign.repeat(columns))
  }
  const write = (text: string, wanted: Style) => {
    if (!text) return
    // A double letter takes two columns, so on 48 columns a text of 24 characters stays double,
    // while one of 25 falls back to normal size over the full width.
    const double = wanted.double && text.length <= half
    const width = double ? half : columns
    style({ ...wanted, double })
    for (const one of wrapEscPosLine(text, width)) line(one.slice(0, width))
    style()
  }
  const writePair = (left: string, right: string, wanted: Style) => {
    if (!left) return write(right, { ...wanted, align: 'right' })
    if (!right) return write(left, wanted)
    // Double pairs are laid out for half the columns, so that lines within that width keep their
    // size in write.
    const { lines, apart } = pairLines(left, right, wanted.double ? half : columns)
    for (const [at, text] of lines.entries()) write(text, apart && at ? { ...wanted, align: 'right' } : wanted)
  }

  for (const row of rows) {
    if (row.divider) rule('-')
    else if (row.softDivider) rule('.')
    else {
      const wanted = { align: alignOf(row), bold: row.bold || row.heading, double: row.double }
      if (isPair(row)) writePair(escPosLine(row.left), escPosLine(row.right), wanted)
      else write(escPosLine(row.text), wanted)
    }
  }
  rule('-')
  return Buffer.concat([...bytes, escPosFinishBuffer(options)])
}

type RasterOptions = Finish & { darkness?: PaperSettings['printerDarkness']; bematechMp4200?: boolean }

const inkBelow = { normal: 196, strong: 211, maximum: 226 }
const bandRows = 512

/** A receipt as a picture of black dots, in bands that small printers can hold. */
export function escPosRasterBuffer(image: Picture | null, width = 576, options: RasterOptions = {}): Buffer {
  if (!image || image.empty) throw new Error('A imagem do cupom ficou vazia antes do envio ESC/POS.')
  const dots = Math.min(576, Math.max(256, Math.round(Number(width)) || 576))
  const height = Math.max(1, Math.round((image.height * dots) / image.width))
  const pixels = image.resize(dots, height).bitmap()
  const threshold = inkBelow[options.darkness ?? 'normal'] * 100
  // The weights add up to 100, which is why the threshold is multiplied by 100. At 196 a grey of
  // 195 is ink and one of 196 is not. The bytes are read as blue, green, red, alpha.
  const hasInk = (at: number) =>
    pixels[at + 3]! >= 32 && 30 * pixels[at + 2]! + 59 * pixels[at + 1]! + 11 * pixels[at]! < threshold
  const rowHasInk = (row: number) => {
    for (let column = 0; column < dots; column += 2) if (hasInk((row * dots + column) * 4)) return true
    return false
  }

  let first = 0
  while (first < height && !rowHasInk(first)) first++
  if (first === height) throw new Error('O cupom ficou totalmente branco antes do envio ESC/POS.')
  let last = height - 1
  // Needs no lower bound, because the check above has proved that at least one row holds ink.
  while (!rowHasInk(last)) last--
  const start = Math.max(0, first - 4)
  const end = Math.min(height - 1, last + 12) + 1

  const rowBytes = Math.ceil(dots / 8)
  const prefix = options.bematechMp4200 ? [GS, 249, 32, 1] : []
  const bytes: Buffer[] = [Buffer.from([...prefix, ...initialise, ESC, 97, 1])]
  for (let top = start; top < end; top += bandRows) {
    const rows = Math.min(bandRows, end - top)
    const band = Buffer.alloc(rowBytes * rows)
    // One bit for each dot, the leftmost highest: column 10 sets 128 >> 2, or 32, in byte 1 of its
    // row.
    for (let row = 0; row < rows; row++)
      for (let column = 0; column < dots; column++)
        if (hasInk(((top + row) * dots + column) * 4)) band[row * rowBytes + (column >> 3)]! |= 128 >> (column & 7)
    // Bytes per row, then rows, both low byte first: 576 dots and 512 rows become 72, 0, 0, 2.
    bytes.push(Buffer.from([GS, 118, 48, 0, rowBytes & 255, rowBytes >> 8, rows & 255, rows >> 8]), band)
  }
  return Buffer.concat([...bytes, Buffer.from('\n'), escPosFinishBuffer(options)])
}
