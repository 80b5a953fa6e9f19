import { validBarcode } from '../../common/catalog/gtin'
import { textOf } from '../../common/fields'
import { escapeHtml } from '../../common/text'

/* Codes as bars, drawn as shapes that stay sharp at any size. The code itself is not written below them. */

type Bar = { x: number; width: number; height: number }
type Barcode = { kind: 'ean13' | 'code39'; label: string; width: number; height: number; bars: readonly Bar[] }

function svg({ kind, label, width, height, bars }: Barcode): string {
  const shapes = bars.map(bar => `<rect x="${bar.x}" y="0" width="${bar.width}" height="${bar.height}"/>`)
  return `<svg xmlns="http://www.w3.org/2000/svg" class="barcode-svg barcode-${kind}" viewBox="0 0 ${width} ${height}" preserveAspectRatio="xMidYMid meet" shape-rendering="crispEdges" role="img" aria-label="${escapeHtml(label)}"><g fill="#000" shape-rendering="crispEdges">${shapes.join('')}</g></svg>`
}

/** The left-hand digits 0 to 9, a sign for each dark or light module; the other two sets mirror them. */
const odd = '0001101 0011001 0010011 0111101 0100011 0110001 0101111 0111011 0110111 0001011'.split(' ')
const right = odd.map(digit => [...digit].map(module => (module === '1' ? '0' : '1')).join(''))
const even = right.map(digit => [...digit].reverse().join(''))
/** The first digit has no bars of its own: it says which of the next six are drawn in the even set. */
const evenPlaces = '000000 001011 001101 001110 010011 011001 011100 010101 010110 011010'.split(' ')

/** Nothing when the code is no EAN-13. */
export function ean13Svg(value: unknown): string | undefined {
  const barcode = ean13(value)
  return barcode && svg(barcode)
}

function ean13(value: unknown): Barcode | undefined {
  const code = textOf(value)
  if (code.length !== 13 || !validBarcode(code)) return
  const [first, ...digits] = [...code].map(Number)
  const halves = digits.map((digit, at) =>
    at > 5 ? right[digit] : evenPlaces[first!]![at] === '1' ? even[digit] : odd[digit],
  )
  const modules = ['101', ...halves.slice(0, 6), '01010', ...halves.slice(6), '101'].join('')
  const isGuard = (at: number) => at < 3 || at > 91 || (at > 44 && at < 50)
  const bars = [...modules].flatMap((module, at) =>
    module === '1' ? [{ x: 11 + at, width: 1, height: isGuard(at) ? 56 : 48 }] : [],
  )
  return { kind: 'ean13', label: `EAN-13 ${code}`, width: 117, height: 56, bars }
}

/** The characters in rows of ten: the column tells the five bars, the row the four spaces between them. */
const code39 = new Map<string, string>()
const fiveBars = 'WNNNW NWNNW WWNNN NNWNW WNWNN NWWNN NNNWW WNNWN NWNWN NNWWN'.split(' ')
const woven = (bars: string, spaces: string) => [...bars].map((bar, at) => bar + (spaces[at] ?? '')).join('')
for (const [row, spaces] of [
  ['1234567890', 'NWNN'],
  ['ABCDEFGHIJ', 'NNWN'],
  ['KLMNOPQRST', 'NNNW'],
  ['UVWXYZ-. *', 'WNNN'],
] as const)
  for (const [column, character] of [...row].entries()) code39.set(character, woven(fiveBars[column]!, spaces))
for (const [character, spaces] of Object.entries({ $: 'WWWN', '/': 'WWNW', '+': 'WNWW', '%': 'NWWW' }))
  code39.set(character, woven('NNNNN', spaces))

/** Any code: as EAN-13 where it is one, else as Code 39, which knows no small letters and few signs. */
export const code39Svg = (value: unknown): string => svg(barcodeOf(value))

/** The same before it is drawn, for whoever draws one code many times. */
export function barcodeOf(value: unknown): Barcode {
  const ean = ean13(value)
  if (ean) return ean
  const text = (String(value ?? '') || 'SEM-CODIGO')
    .toUpperCase()
    .replace(/[^0-9A-Z\-. $/+%]/g, '-')
    .slice(0, 40)
  const bars: Bar[] = []
  let x = 20
  for (const character of `*${text}*`) {
    for (const [at, element] of [...code39.get(character)!].entries()) {
      const width = element === 'W' ? 5 : 2
      if (at % 2 === 0) bars.push({ x, width, height: 58 })
      x += width
    }
    x += 2
  }
  return { kind: 'code39', label: `Código ${text}`, width: x + 20, height: 58, bars }
}
