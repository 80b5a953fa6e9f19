import { expect, test } from 'vitest'
import { code39Svg, ean13Svg } from './barcode'

const kindAndLabel = (code: unknown) =>
  /barcode-(\w+)" viewBox="0 0 (\d+) .*aria-label="([^"]*)"/.exec(code39Svg(code))!.slice(1)

test.each([
  [' 7891000315507 ', ['ean13', '117', 'EAN-13 7891000315507']],
  ['7891000315500', ['code39', '475', 'Código 7891000315500']],
  ['Pão*1', ['code39', '243', 'Código P-O-1']],
  [null, ['code39', '388', 'Código SEM-CODIGO']],
  ['9'.repeat(50), ['code39', '1258', `Código ${'9'.repeat(40)}`]],
])('%s becomes bars', (code, expected) => {
  expect(kindAndLabel(code)).toEqual(expected)
})

/** The widths of bars and gaps in turn, as a scanner sees them. */
function elements(svg: string): string {
  const dark = new Set<number>()
  for (const [, x, width] of svg.matchAll(/x="(\d+)" y="0" width="(\d+)"/g))
    for (let at = 0; at < Number(width); at++) dark.add(Number(x) + at)
  const [first, last] = [Math.min(...dark), Math.max(...dark)]
  const signs = Array.from({ length: last - first + 1 }, (_, at) => (dark.has(first + at) ? '#' : ' ')).join('')
  return (signs.match(/#+| +/g) ?? []).map(run => run.length).join('')
}

test('a scanner reads the bars', () => {
  // Each digit as its four widths: 7 stands before the bars and sets the parities of 8 9 1 0 0 0.
  const left = '1213 2113 2221 1123 3211 1123'
  const right = '1411 2221 1231 1231 3211 1312'
  expect(elements(ean13Svg('7891000315507')!)).toBe(`111 ${left} 11111 ${right} 111`.replaceAll(' ', ''))
  // * A 1 - % *, with a narrow gap behind each.
  const wide = ['252252522', '522225225', '522522225', '252222525', '222525252', '252252522']
  expect(elements(code39Svg('a1-%'))).toBe(wide.join('2'))
})
