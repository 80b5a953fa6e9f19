/*
 * Turns picture files into bare pixels and pixels into JPEG. PNG is tried first by readPng; the
 * rest becomes a numbered job that a page in the hidden browser carries out, fetching the input
 * from a local server and posting the output back. Page and server are opened at the first job,
 * shared by later ones and given up together.
 */
import { randomBytes } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Bitmap, type JpegEncoder, readPng } from '../picture'
import type { Picture } from '../types'
import type { HiddenBrowser } from './hidden-browser'
import { Page } from './page'

/**
 * Both functions are called by name through workshop.run, and their relative addresses need the
 * page's own address to end in a slash. For a 32 by 24 picture and a largest side of 10, the scale
 * is 0.3125 and the sides become 10 and 8; a very narrow picture keeps at least one pixel.
 */
const PAGE = `<!doctype html><script>
async function decode(id, largest) {
  const source = await (await fetch('in/' + id)).blob()
  let image = await createImageBitmap(source, { colorSpaceConversion: 'none' }).catch(() => null)
  if (!image) return null
  const scale = largest / Math.max(image.width, image.height)
  if (scale < 1) {
    const side = length => Math.max(1, Math.round(length * scale))
    image = await createImageBitmap(image, {
      resizeWidth: side(image.width), resizeHeight: side(image.height), resizeQuality: 'high',
    })
  }
  const { width, height } = image
  const canvas = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })
  canvas.drawImage(image, 0, 0)
  // As a blob: bare pixels take ten times as long on their way.
  const pixels = new Blob([canvas.getImageData(0, 0, width, height).data])
  await fetch('out/' + id, { method: 'POST', body: pixels })
  return { width, height }
}
async function jpeg(id, width, height, quality) {
  const pixels = new Uint8ClampedArray(await (await fetch('in/' + id)).arrayBuffer())
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d', { willReadFrequently: true })
  context.putImageData(new ImageData(pixels, width, height), 0, 0)
  // JPEG has no transparency: what was transparent is paper.
  context.globalCompositeOperation = 'destination-over'
  context.fillStyle = '#fff'
  context.fillRect(0, 0, width, height)
  await fetch('out/' + id, { method: 'POST', body: await canvas.convertToBlob({ type: 'image/jpeg', quality: quality / 100 }) })
}
</script>`

/**
 * Reads and writes pictures with the browser's own codecs, in its hidden process. The pixels travel over the loopback
 * address, behind a secret: through the browser's pipe a photo would take ten seconds.
 */
export class Codec {
  readonly #secret = randomBytes(32).toString('base64url')
  readonly #jobs = new Map<string, { source: Uint8Array; result: Buffer }>()
  /**
   * The promise is kept, not the page, so jobs that arrive during the opening share it.
   */
  #workshop: Promise<Page> | null = null
  #last = 0

  constructor(private readonly hidden: HiddenBrowser) {}

  /**
   * A file that cannot be read or decoded gives an empty 0 by 0 picture; a page that breaks during
   * the work rejects instead.
   */
  async picture(source: Uint8Array | string, largest = Number.MAX_SAFE_INTEGER): Promise<Picture> {
    const bytes = typeof source === 'string' ? await readFile(source).catch(() => new Uint8Array()) : source
    const png = readPng(bytes, largest)
    if (png) return new Bitmap(png.pixels, png.width, png.height, this.jpeg)
    if (bytes.length) {
      const { answer, result } = await this.#work<{ width: number; height: number } | null>(
        bytes,
        id => `decode(${id}, ${largest})`,
      )
      if (answer) return new Bitmap(result, answer.width, answer.height, this.jpeg)
    }
    return new Bitmap(new Uint8Array(), 0, 0, this.jpeg)
  }

  /**
   * An arrow function in a field keeps its own this when it is handed to Bitmap and Page as a bare
   * function.
   */
  readonly jpeg: JpegEncoder = async (pixels, width, height, quality) =>
    (await this.#work(pixels, id => `jpeg(${id}, ${width}, ${height}, ${quality})`)).result

  async #work<T>(source: Uint8Array, order: (id: number) => string): Promise<{ answer: T; result: Buffer }> {
    this.#workshop ??= this.#open()
    const workshop = await this.#workshop
    const id = ++this.#last
    const job = { source, result: Buffer.alloc(0) }
    this.#jobs.set(String(id), job)
    try {
      const answer = await workshop.run<T>(order(id))
      return { answer, result: job.result }
    } finally {
      // Also after a failure: a late request for this number then finds no job and gets 404.
      this.#jobs.delete(String(id))
    }
  }

  async #open(): Promise<Page> {
    const server = createServer((request, response) => {
      // "/secret/in/7" splits into an empty part, the secret, "in" and "7"; "/secret/" leaves what
      // empty and gets the page itself.
      const [, secret, what, id = ''] = request.url?.split('/') ?? []
      const job = this.#jobs.get(id)
      if (secret !== this.#secret) response.writeHead(404).end()
      else if (!what) response.writeHead(200, { 'Content-Type': 'text/html' }).end(PAGE)
      else if (what === 'in' && job) response.end(job.source)
      else if (what === 'out' && job) {
        const parts: Buffer[] = []
        request.on('data', part => parts.push(part))
        request.on('end', () => {
          // Must stand before the response ends: the page waits for that response before it
          // returns, and #work then reads the result.
          job.result = Buffer.concat(parts)
          response.end()
        })
      } else response.writeHead(404).end()
    })
    let forgotten = false
    const forget = () => {
      // A crashed page is also closed, so this can be called twice. The second call must not wipe
      // out a newer workshop.
      if (forgotten) return
      forgotten = true
      this.#workshop = null
      server.close()
      server.closeAllConnections()
    }
    try {
      const browser = await this.hidden.running()
      await new Promise<void>(done => server.listen(0, '127.0.0.1', done))
      // The server alone does not keep the process running.
      server.unref()
      const { targetId } = await browser.call('Target.createTarget', { url: 'about:blank' })
      const page = await Page.attach(browser, targetId, { schemes: new Map(), encodeJpeg: this.jpeg })
      page.on('closed', forget)
      // A picture can be too much for a page. The next one gets a new page.
      page.on('crashed', () => {
        forget()
        browser.call('Target.closeTarget', { targetId }).catch(() => {})
      })
      await page.open(`http://127.0.0.1:${(server.address() as AddressInfo).port}/${this.#secret}/`)
      return page
    } catch (error) {
      // Otherwise the rejected promise would stay in #workshop and fail every later job.
      forget()
      throw error
    }
  }
}
