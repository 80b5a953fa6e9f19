/*
 * Tests the ink check and the vertical trim on small drawn pages, each made by a rule that says
 * which pixels are black.
 */
import { expect, test } from 'vitest'
import { fromBitmap } from '../../../desktop/picture'
import { printableImageHasInk, trimPrintableImageVertical } from './ink'

const page = (width: number, height: number, isDark: (row: number, column: number) => boolean) => {
  const bytes = new Uint8Array(width * height * 4).fill(255)
  for (let row = 0; row < height; row++)
    for (let column = 0; column < width; column++)
      if (isDark(row, column)) bytes.fill(0, (row * width + column) * 4, (row * width + column) * 4 + 3)
  return fromBitmap(bytes, width, height, async () => new Uint8Array())
}

test('dust is no ink', () => {
  // The black pixels stand on row 3 and in every third column, where the check takes its samples,
  // so 11 and 12 specks count exactly.
  const specks = (count: number) => page(90, 6, (row, column) => row === 3 && column % 3 === 0 && column < count * 3)
  expect([printableImageHasInk(specks(11)), printableImageHasInk(specks(12))]).toEqual([false, true])
})

test('a receipt keeps a margin of white above and below', () => {
  const receipt = page(20, 2000, row => row >= 100 && row <= 900)
  const { image, ...cut } = trimPrintableImageVertical(receipt, 18)
  // Ink ends at row 900, so with 18 rows of margin the cut ends before row 919, and 2000 - 919 =
  // 1081 rows go below.
  expect(cut).toEqual({ trimmed: true, top: 82, bottom: 1081, originalHeight: 2000 })
  expect(image.height).toBe(837)
  expect(trimPrintableImageVertical(page(20, 20, () => false)).trimmed).toBe(false)
})
