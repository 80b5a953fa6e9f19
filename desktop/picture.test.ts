import { expect, test } from 'vitest'
import { fromBitmap, readPng } from './picture'

const encode = async () => new Uint8Array()
const blue = [255, 0, 0, 255]
const clear = [0, 255, 0, 0]

test('a picture keeps its pixels through PNG, cut and shrunk; a transparent edge never bleeds', async () => {
  const bitmap = Uint8Array.from({ length: 40 * 20 }, (_, i) => i).reduce<number[]>(
    (all, _, i) => all.concat(i % 40 < 20 ? blue : clear),
    [],
  )
  const picture = fromBitmap(Uint8Array.from(bitmap), 40, 20, encode)
  const read = readPng(picture.png())!
  const tall = fromBitmap(
    Uint8Array.from({ length: 3 * 250 * 4 }, (_, i) => i),
    3,
    250,
    encode,
  )
  expect(readPng(await tall.photoPng())).toEqual(readPng(tall.png()))
  expect([read.width, read.height, [...read.pixels.subarray(0, 4)], [...read.pixels.subarray(-4)]]).toEqual([
    40,
    20,
    [0, 0, 255, 255],
    [0, 255, 0, 0],
  ])

  const cut = picture.crop({ x: 19, y: 5, width: 100, height: 2 })
  expect([cut.width, cut.height, [...cut.bitmap().subarray(0, 8)]]).toEqual([21, 2, [...blue, ...clear]])
  expect(picture.crop({ x: 50, y: 0, width: 5, height: 5 }).empty).toBe(true)

  const small = picture.resize(7, 3).bitmap()
  const seen = Array.from({ length: 7 }, (_, x) => [...small.subarray(x * 4, x * 4 + 4)]).filter(
    ([, , , alpha]) => alpha! > 8,
  )
  expect(seen.length).toBe(4)
  for (const [b, g, r] of seen) expect([b! > 250, g! < 5, r! < 5]).toEqual([true, true, true])
})
