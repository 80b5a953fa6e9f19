/*
 * Runs storefrontPicture on real pictures drawn by the shop's desktop and reads the size and type
 * back from the data address it returns.
 */
import { expect, test } from 'vitest'
import { openShop } from '../../../tests/shop'
import { storefrontPicture } from './pictures'

test('a photo goes as small as the store shows it, and keeps its transparency', async () => {
  const shop = await openShop()
  try {
    // One value fills colour and alpha alike: 255 is opaque, 9 almost see-through.
    const square = (width: number, height: number, alpha: number) =>
      shop.desktop.pictureFrom(new Uint8Array(width * height * 4).fill(alpha), width, height)
    const data = (bytes: Uint8Array, type: string) =>
      `data:image/${type};base64,${Buffer.from(bytes).toString('base64')}`
    const sent = async (path: string) => {
      const [head = '', base64 = ''] = (await storefrontPicture(path)).split(',')
      const { width, height } = await shop.desktop.picture(Buffer.from(base64, 'base64'))
      return `${head} ${width}x${height}`
    }
    const large = square(2400, 1600, 255)
    // The width is cut to 1600, so the height is 1600 × 1600 / 2400, rounded to 1067.
    expect(await sent(data(await large.jpeg(90), 'jpeg'))).toBe('data:image/jpeg;base64 1600x1067')
    expect(await sent(data(large.png(), 'png'))).toBe('data:image/jpeg;base64 1600x1067')
    // Small pictures aren't enlarged, and transparency keeps this one a PNG.
    expect(await sent(data(square(40, 30, 9).png(), 'png'))).toBe('data:image/png;base64 40x30')
    const webp = 'data:image/webp;base64,UklGRg=='
    expect(await storefrontPicture(webp)).toBe(webp)
    // A file that can't be read gives an empty text, not an error.
    expect(await storefrontPicture('/nowhere/photo.png')).toBe('')
  } finally {
    await shop.close()
  }
})
