import { readFile } from 'node:fs/promises'
import { Bitmap, type JpegEncoder, readPng } from '../picture'
import type { Picture } from '../types'
import type { HiddenBrowser } from './hidden-browser'
import type { BrowserProcess } from './process'

// Bytes travel as base64 text: the protocol knows no others.
const PAGE = `globalThis.codec = (() => {
  const bytes = async text => (await fetch('data:application/octet-stream;base64,' + text)).arrayBuffer()
  const text = data => new Promise((done, fail) => {
    const reader = new FileReader()
    reader.onload = () => done(reader.result.slice(reader.result.indexOf(',') + 1))
    reader.onerror = () => fail(reader.error)
    reader.readAsDataURL(new Blob([data]))
  })
  return {
    async decode(source) {
      const image = await createImageBitmap(new Blob([await bytes(source)]), { colorSpaceConversion: 'none' })
      const { width, height } = image
      const canvas = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })
      canvas.drawImage(image, 0, 0)
      return { width, height, pixels: await text(canvas.getImageData(0, 0, width, height).data) }
    },
    async jpeg(source, width, height, quality) {
      const canvas = new OffscreenCanvas(width, height)
      const context = canvas.getContext('2d')
      context.putImageData(new ImageData(new Uint8ClampedArray(await bytes(source)), width, height), 0, 0)
      // JPEG has no transparency: what was transparent is paper.
      context.globalCompositeOperation = 'destination-over'
      context.fillStyle = '#fff'
      context.fillRect(0, 0, width, height)
      return text(await canvas.convertToBlob({ type: 'image/jpeg', quality: quality / 100 }))
    },
  }
})()`

/** Reads and writes pictures with the browser's own codecs, in its hidden process. */
export class Codec {
  #page: Promise<{ browser: BrowserProcess; session: string }> | null = null

  constructor(private readonly hidden: HiddenBrowser) {}

  async picture(source: Uint8Array | string): Promise<Picture> {
    const bytes = typeof source === 'string' ? await readFile(source).catch(() => new Uint8Array()) : source
    const png = readPng(bytes)
    if (png) return new Bitmap(png.pixels, png.width, png.height, this.jpeg)
    const decoded = bytes.length
      ? await this.#call<{ width: number; height: number; pixels: string } | null>('decode(source).catch(() => null)', {
          source: base64(bytes),
        })
      : null
    if (!decoded) return new Bitmap(new Uint8Array(), 0, 0, this.jpeg)
    return new Bitmap(Buffer.from(decoded.pixels, 'base64'), decoded.width, decoded.height, this.jpeg)
  }

  readonly jpeg: JpegEncoder = async (pixels, width, height, quality) => {
    const source = base64(pixels)
    const made = await this.#call<string>('jpeg(source, width, height, quality)', { source, width, height, quality })
    return Buffer.from(made, 'base64')
  }

  async #call<T>(what: string, values: Record<string, unknown>): Promise<T> {
    const { browser, session } = await this.#open()
    const { result, exceptionDetails } = await browser.call(
      'Runtime.evaluate',
      {
        expression: `(({ ${Object.keys(values)} }) => codec.${what})(${JSON.stringify(values)})`,
        awaitPromise: true,
        returnByValue: true,
      },
      session,
    )
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    return result.value as T
  }

  #open(): Promise<{ browser: BrowserProcess; session: string }> {
    if (this.#page) return this.#page
    const page = this.#start()
    const forget = () => {
      if (this.#page === page) this.#page = null
    }
    page.then(({ browser }) => browser.ended.then(forget), forget)
    this.#page = page
    return page
  }

  async #start(): Promise<{ browser: BrowserProcess; session: string }> {
    const browser = await this.hidden.running()
    const { targetId } = await browser.call('Target.createTarget', { url: 'about:blank' })
    const { sessionId } = await browser.call('Target.attachToTarget', { targetId, flatten: true })
    await browser.call('Runtime.evaluate', { expression: PAGE }, sessionId)
    return { browser, session: sessionId }
  }
}

const base64 = (bytes: Uint8Array): string =>
  Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64')
