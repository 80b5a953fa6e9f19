/*
 * Checks the path from a printer's name and a receipt's content to what the printer gets:
 * recognition, plain text, column layout and final bytes. Expected bytes are spelled out, so a
 * changed command or order fails here.
 */
import { expect, test } from 'vitest'
import { fromBitmap } from '../../../desktop/picture'
import { normalizeEscPosText, wrapEscPosLine } from './ascii'
import { printerDriverInfo } from './driver-info'
import { defaultStructuredEscPosRows, structuredEscPosPlainText } from './rows'
import { escPosFinishBuffer, escPosRasterBuffer, escPosTextBuffer } from './stream'

test.each([
  ['EPSON TM-T81 Receipt', { kind: 'epson_tm_t81', preferWindowsGraphics: true, rawEscPos: true }],
  ['Generic / Text Only', { kind: 'generic_text', rawEscPos: false }],
  ['POS-80', { kind: 'escpos_thermal', pixelRasterCompat: true }],
  ['XP-80C', { kind: 'escpos_thermal', pixelRasterCompat: false }],
  ['Engworks P.M.F', { kind: 'engworks_pmf', preferWindowsGraphics: true }],
  ['Aiyin QR-80', { kind: 'escpos_thermal' }],
  ['HP LaserJet', { kind: 'graphical', warning: '', escPosThermal: false }],
])('%s is known for what it is', (name, expected) => {
  expect(printerDriverInfo({ name })).toMatchObject(expected)
})

test('printers get plain letters, in lines that fit', () => {
  expect(normalizeEscPosText('Pão – 2 × 3º · −5 “ção” 😀\r\nfim')).toBe('Pao - 2 x 3o - -5 "cao" \nfim')
  // The blank at 20 lies before 45% of 48, which is 21, so the line is cut inside the second word:
  // 48 characters, then 61 - 48 = 13.
  const late = `${'a'.repeat(20)} ${'b'.repeat(40)}`
  expect(wrapEscPosLine(late, 48).map(({ length }) => length)).toEqual([48, 13])
  expect(wrapEscPosLine('um dois tres', 8)).toEqual(['um dois', 'tres'])
})

test('labels stand at the left, values flush right, and what is too long gets lines of its own', () => {
  const rows = [
    { text: 'Loja', align: 'center' as const },
    { left: 'TOTAL', right: 'R$ 10,00' },
    { left: 'Forma', right: 'x'.repeat(22) },
    { softDivider: true },
  ]
  // A value of 22 leaves 24 - 22 - 1 = 1 column for its label, fewer than the 6 required, so the
  // two part. TOTAL shares its line, with 24 - 5 - 8 = 11 blanks between.
  expect(structuredEscPosPlainText(rows, { columns: 24 }).split('\n')).toEqual([
    `${' '.repeat(10)}Loja`,
    `TOTAL${' '.repeat(11)}R$ 10,00`,
    'Forma',
    `  ${'x'.repeat(22)}`,
    '.'.repeat(24),
    '-'.repeat(24),
    '',
  ])
  expect(defaultStructuredEscPosRows('Loja\nTOTAL 5\nPagamento\nObrigado!')).toMatchObject([
    { double: true },
    { bold: true, double: true },
    { heading: true },
    { align: 'center' },
  ])
})

test('a text receipt is written with its emphases and cut at the end', () => {
  // Double letters take two columns, so 32 columns hold 16 of them and the 17 letters fall back to
  // single size. The 12 feed lines asked for come out as 8.
  const bytes = escPosTextBuffer('', {
    columns: 32,
    fontScale: 90,
    feedLines: 12,
    cutPaper: true,
    structuredRows: [
      { text: 'Café', align: 'center', bold: true, double: true },
      { text: 'x'.repeat(17), double: true },
    ],
  })
  // ESC/POS commands for alignment, bold, font and character size; size 17 doubles both width and
  // height.
  const style = (side: number, bold: number, size: number) => [27, 97, side, 27, 69, bold, 27, 77, 1, 29, 33, size]
  const reset = style(0, 0, 0)
  expect([...bytes]).toEqual([
    ...[27, 64, ...style(1, 1, 17), ...Buffer.from('Cafe\n'), ...reset],
    // Too long for double width.
    ...[...style(0, 0, 0), ...Buffer.from(`${'x'.repeat(17)}\n`), ...reset],
    ...[...reset, ...Buffer.from(`${'-'.repeat(32)}\n`)],
    ...[27, 100, 8, 29, 86, 66, 0],
  ])
  expect(escPosFinishBuffer({ feedLines: 0 })).toHaveLength(0)
  expect(() => escPosTextBuffer(' \n ')).toThrow('O comprovante ficou vazio')
})

/** White paper with a black stripe. */
const paper = (width: number, height: number, from: number, to: number) => {
  const bytes = new Uint8Array(width * height * 4).fill(255)
  // Every fourth byte is alpha and stays 255, so the stripe is opaque black.
  for (let at = from * width * 4; at < (to + 1) * width * 4; at++) if (at % 4 !== 3) bytes[at] = 0
  return fromBitmap(bytes, width, height, async () => new Uint8Array())
}

test('a picture goes out in bands, without the white around it', () => {
  const bytes = escPosRasterBuffer(paper(576, 1100, 10, 1000), 800, { feedLines: 0, bematechMp4200: true })
  expect([...bytes.subarray(0, 9)]).toEqual([29, 249, 32, 1, 27, 64, 27, 97, 1])
  // A row of 576 dots takes 72 bytes, so the second band starts after 9 bytes of setup, an 8-byte
  // header and 512 rows. Together 512 + 495 = 1007 rows: 991 of ink, 4 white above and 12 below.
  const bands = [9, 9 + 8 + 72 * 512].map(at => [...bytes.subarray(at, at + 8)])
  expect(bands).toEqual([
    [29, 118, 48, 0, 72, 0, 0, 2],
    [29, 118, 48, 0, 72, 0, 495 & 255, 495 >> 8],
  ])
  // Four white rows above the ink.
  expect([bytes[17 + 72 * 4 - 1], bytes[17 + 72 * 4]]).toEqual([0, 255])
  // The stripe lies below the picture's 50 rows; writes past the array's end do nothing, so the
  // paper stays white.
  expect(() => escPosRasterBuffer(paper(300, 50, 60, 60))).toThrow('totalmente branco')
  expect(() => escPosRasterBuffer(null)).toThrow('ficou vazia')
})
