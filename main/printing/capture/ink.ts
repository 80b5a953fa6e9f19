/*
 * Judges from a picture's pixels whether a page has ink, and crops the white rows above and below
 * it. Both functions turn away an empty picture first, then read the bitmap through one shared
 * pixel test. They differ in strictness: the check wants several clearly dark samples, while the
 * trim keeps a row for a single faint one.
 */
import type { Picture } from '../../../desktop/types'

const isBlank = (image: Picture | null): image is null => !image || image.empty || image.width < 1 || image.height < 1

type Pixels = { width: number; height: number; dark(row: number, column: number, below: number): boolean }

function pixelsOf(image: Picture): Pixels {
  const { width, height } = image
  const bytes = image.bitmap()
  return {
    width,
    height,
    dark(row, column, below) {
      const at = (row * width + column) * 4
      // Nearly transparent pixels count as white whatever their colour. The mean of the three
      // channels makes their order irrelevant.
      return bytes[at + 3]! > 31 && (bytes[at]! + bytes[at + 1]! + bytes[at + 2]!) / 3 < below
    },
  }
}

/** Whether there is anything on a page: a few specks of dust are not. */
export function printableImageHasInk(image: Picture | null): boolean {
  if (isBlank(image)) return false
  const pixels = pixelsOf(image)
  let found = 0
  // Samples one pixel in nine; the twelfth dark one ends the search.
  for (let row = 0; row < pixels.height; row += 3)
    for (let column = 0; column < pixels.width; column += 3)
      if (pixels.dark(row, column, 190) && ++found === 12) return true
  return false
}

/**
 * Here bottom counts the rows cut off below; it is no coordinate.
 */
export type Trimmed = { image: Picture; trimmed: boolean; top: number; bottom: number; originalHeight: number }

/** Takes the white above and below off a page, but for a margin: paper is money. */
export function trimPrintableImageVertical(image: Picture, margin = 16): Trimmed {
  const whole = { image, trimmed: false, top: 0, bottom: 0, originalHeight: image?.height ?? 0 }
  if (isBlank(image)) return whole
  const pixels = pixelsOf(image)
  const { width, height } = pixels
  const rowHasInk = (row: number) => {
    for (let column = 0; column < width; column += 2) if (pixels.dark(row, column, 238)) return true
    return false
  }
  let first = 0
  while (first < height && !rowHasInk(first)) first++
  if (first === height) return whole
  let last = height - 1
  while (last > first && !rowHasInk(last)) last--

  // A margin of 200 becomes 80, 0 becomes 4, and NaN becomes 16.
  const white = Math.min(80, Math.max(4, Math.round(Number.isFinite(margin) ? margin : 16)))
  const top = Math.max(0, first - white)
  const end = Math.min(height, last + white + 1)
  if (!top && end === height) return whole
  const cropped = image.crop({ x: 0, y: top, width, height: Math.max(1, end - top) })
  return { image: cropped, trimmed: true, top, bottom: height - end, originalHeight: height }
}
