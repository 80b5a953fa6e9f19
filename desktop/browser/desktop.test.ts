/*
 * Drives the desktop layer from outside, for the most part with a real browser. The first group
 * shares one desktop, started before its tests and ended by quit, and takes it through hidden
 * documents, JPEG, and a window whose page hangs, crashes and loses its browser. The last two
 * tests open their own desktops for the early start and for secrets. Everything is written below
 * one temporary folder, and what needs a browser or a screen is skipped where there is none.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import type { Desktop, Sender, Window } from '../types'
import { openDesktop } from './desktop'
import { findBrowser } from './find'
import type { Page } from './page'

const root = mkdtempSync(join(tmpdir(), 'desktop-test-'))
const file = join(root, 'page.html')
/**
 * The black block of 300 by 700 on white is what the height and pixel checks measure. The photo's
 * address holds a bare space on purpose, and heard collects what the program pushes.
 */
const PAGE = `<!doctype html><html><head><meta http-equiv="Content-Security-Policy"
  content="default-src 'self' 'unsafe-inline' data:; img-src 'self' shop-image:"><title>Loja</title></head>
  <body style="margin:0;background:#fff"><div style="width:300px;height:700px;background:#000"></div>
  <img id="photo" src="shop-image://local/?source=a b">
  <script>window.heard = []; quorvo.on('news', text => heard.push(text))</script></body></html>`
let end = (_code: number) => {}
const options = {
  version: '1.2.3',
  packaged: false,
  resources: root,
  silenceMs: 400,
  // Calls end through a function, so that the one put in its place later is the one that runs.
  end: (code: number) => end(code),
}

let screen: ChildProcess | undefined
let desktop: Desktop

async function started(userData: string): Promise<Desktop> {
  const made = openDesktop(options).desktop
  made.prepare({ name: 'Loja', userData: join(root, userData), windowsId: '', imageScheme: 'shop-image' })
  // The picture is as wide as its address is long, so the page can tell from naturalWidth which
  // address arrived here.
  made.serve('shop-image', async address => ({
    status: 200,
    headers: { 'Content-Type': 'image/svg+xml' },
    body: Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="${address.length}" height="22"/>`),
  }))
  await made.ready()
  return made
}

/**
 * Resolves with what the event passes on. It must be called before the step that causes the event,
 * or the event can be missed.
 */
const happened = (window: Window, event: 'loaded' | 'hung' | 'responsive' | 'pageGone' | 'closed') =>
  new Promise<unknown>(resolve => window.on(event as 'pageGone', resolve))

beforeAll(async () => {
  writeFileSync(file, PAGE)
  if (existsSync('/usr/bin/Xvfb') && !process.env.DISPLAY) {
    screen = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1366x768x24', '-nolisten', 'tcp'], {
      stdio: ['ignore', 'pipe', 'ignore'],
    })
    // With -displayfd 1 the server picks a free display and writes its number to its output once
    // it is ready, so this also waits for the start.
    const number = await new Promise(resolve => screen?.stdout?.once('data', text => resolve(String(text).trim())))
    vi.stubEnv('DISPLAY', `:${number}`)
  }
})

afterAll(async () => {
  vi.unstubAllEnvs()
  screen?.kill()
  // The retries cover files that an ending browser still holds or writes.
  rmSync(root, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 })
})

describe.skipIf(!findBrowser())('in the browser of this computer (skipped where there is none)', () => {
  beforeAll(async () => {
    desktop = await started('shop')
  })
  afterAll(async () => {
    // The new end is in place before quit is called, so the exit code cannot be missed.
    const ended = new Promise(resolve => {
      end = resolve
    })
    desktop.quit()
    expect(await ended).toBe(0)
  })

  test('a hidden document becomes a picture, a PDF file, and no paper without a printer', async () => {
    const window = desktop.open({ area: { width: 400, height: 200 }, show: false, scripts: false })
    await window.load({ file })
    // Without scripts the document has no bridge, yet run still gets its answers.
    expect([await window.run('document.title'), await window.run('typeof quorvo')]).toEqual(['Loja', 'undefined'])
    expect(await window.contentHeight()).toBeGreaterThan(700)

    window.zoom(2)
    const picture = await window.capture({ x: 0, y: 600, width: 400, height: 120 })
    // Four bytes per pixel, row after row. At zoom 2 the area of 400 by 120 becomes 800 by 240
    // pixels: (10, 10) lies at (5, 605) in the document, inside the block, and (700, 10) at x 350,
    // to the right of it.
    const pixel = (x: number, y: number) => [
      ...picture
        .bitmap()
        .subarray((y * picture.width + x) * 4)
        .subarray(0, 4),
    ]
    expect([picture.width, picture.height, pixel(10, 10), pixel(700, 10)]).toEqual([
      800,
      240,
      [0, 0, 0, 255],
      [255, 255, 255, 255],
    ])

    const pdf = Buffer.from(await window.pdf({ page: { width: 3, height: 4 }, margin: 0 })).toString('latin1')
    // PDF counts 72 points to the inch, so 3 by 4 inches are 216 by 288. Read as latin1, each byte
    // stays one character.
    expect(pdf).toMatch(/^%PDF-.*\/MediaBox \[0 0 216 288\]/s)
    await expect(window.print({ silent: true, margins: 'none' })).rejects.toThrow('Nenhuma impressora encontrada.')
    window.destroy()
    await expect(window.capture()).rejects.toThrow('A janela foi fechada.')
  })

  test('a picture goes through JPEG and back', async () => {
    // The order is blue, green, red, alpha: the first two bytes of each pixel are 0 and the last
    // two 255, which is opaque red.
    const red = desktop.pictureFrom(
      new Uint8Array(64 * 48 * 4).map((_, i) => (i % 4 < 2 ? 0 : 255)),
      64,
      48,
    )
    const file = join(root, 'red.jpg')
    writeFileSync(file, await red.resize(32, 24).jpeg(90))
    const back = await desktop.picture(file)
    const [blue, green, full] = back.bitmap()
    // JPEG does not keep exact values, hence the limits instead of 0 and 255.
    expect([back.width, back.height, blue! < 5, green! < 5, full! > 250]).toEqual([32, 24, true, true, true])
    const small = await desktop.picture(file, 10)
    // 24 × 10 / 32 is 7.5, which is rounded to 8.
    expect([small.width, small.height]).toEqual([10, 8])
    expect((await desktop.picture(Buffer.from('not a picture at all'))).empty).toBe(true)
  })

  test.skipIf(!existsSync('/usr/bin/Xvfb') && !process.env.DISPLAY)(
    'the window: requests, pushes, own addresses, a refused closing, a hung and a crashed page (skipped without a screen)',
    async () => {
      const senders: Sender[] = []
      desktop.handle('shop:add', (sender, payload) => {
        senders.push(sender)
        const { a, b } = payload as { a: number; b: number }
        if (b < 0) throw new Error('Só se pode somar.')
        return a + b
      })
      const window = desktop.open({
        area: { width: 800, height: 600 },
        show: false,
        bridge: 'bridge.expose("extra", { five: () => 5 })',
      })
      await window.load({ file, fragment: '/pdv' })
      // 2 + 3 is answered by the program and five() adds 5; the version is text, so 10 and "1.2.3"
      // join to "101.2.3".
      expect(
        await window.run(
          'quorvo.invoke("shop:add", { a: 2, b: 3 }).then(sum => sum + extra.five() + quorvo.getVersion())',
        ),
      ).toBe('101.2.3')
      expect(await window.run('quorvo.invoke("shop:add", { a: 2, b: -3 }).catch(error => error.message)')).toBe(
        "Error invoking remote method 'shop:add': Error: Só se pode somar.",
      )
      expect(senders[0]).toEqual({
        window,
        topFrame: true,
        address: expect.stringMatching(/^file:.*page\.html#\/pdv$/),
      })
      window.send('news', 'olá')
      // A push has no answer to wait for, so the page is asked until the text is there.
      await expect.poll(() => window.run('heard')).toEqual(['olá'])
      // The space arrives as %20: 32 characters, where the address as written has 30.
      expect(await window.run('photo.naturalWidth')).toBe('shop-image://local/?source=a%20b'.length)

      // Pages may not lead the window away.
      await window.run('location.href = "https://example.com/", 0')
      // Gives a navigation time to happen; the title would then no longer be the page's own.
      await window.run('new Promise(done => setTimeout(done, 200))')
      expect(await window.run('document.title')).toBe('Loja')

      // The close listener below stays for the rest of the test and refuses as long as this is
      // true.
      let busy = true
      const asked = new Promise<void>(resolve =>
        window.on('close', refuse => {
          if (busy) refuse()
          resolve()
        }),
      )
      // Closing from a timer lets run return its answer first.
      await window.run('setTimeout(() => close()), 0')
      await asked
      expect([await window.run('document.title'), window.destroyed()]).toEqual(['Loja', false])

      const hung = happened(window, 'hung')
      // The endless loop never returns by itself. The catch takes the rejection, and waiting for
      // it after the load shows that the call is settled and not left hanging.
      const endless = window.run('(() => { for (;;); })()').catch(() => {})
      await hung
      await window.load({ file, fragment: '/pdv' })
      await endless
      // Requests are answered again, so the bridge is back in the newly loaded page.
      expect(await window.run('quorvo.invoke("shop:add", { a: 1, b: 1 })')).toBe(2)

      const gone = happened(window, 'pageGone')
      window.load({ address: 'chrome://crash' }).catch(() => {})
      expect(await gone).toBe('crashed')
      await window.load({ file })
      expect(await window.run('quorvo.invoke("shop:add", { a: 1, b: 1 })')).toBe(2)

      // A broken page is closed without a question; what may not be left comes back.
      const back = happened(window, 'loaded')
      // Ends the whole browser below the window. Nobody calls load after this, so the loaded event
      // must come from the window's own recovery.
      await (window as unknown as { page: Page }).page.browser.close()
      await back
      expect(await window.run('quorvo.invoke("shop:add", { a: 2, b: 1 })')).toBe(3)

      busy = false
      const closed = happened(window, 'closed')
      await window.run('setTimeout(() => close()), 0')
      await closed
    },
  )
})

test.skipIf(!findBrowser() || !existsSync('/usr/bin/Xvfb'))(
  'the browser that starts with the lock becomes the window; it goes when there is only a reason to read',
  async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    // Finds the browsers by their command line, which holds the user folder and the page opened as
    // an app. A process can end while the list is read, hence the check that its file exists.
    const browsers = (name: string) =>
      readdirSync('/proc')
        .filter(pid => /^\d+$/.test(pid))
        .map(pid => (existsSync(`/proc/${pid}/cmdline`) ? readFileSync(`/proc/${pid}/cmdline`, 'utf8') : ''))
        .filter(line => line.includes(join(root, name)) && line.includes('--app=file:'))
    const locked = (name: string) => {
      // With firstPage set, lock already starts the browser, before ready and open are called.
      const { desktop } = openDesktop({ ...options, firstPage: file })
      desktop.prepare({ name: 'Loja', userData: join(root, name), windowsId: '', imageScheme: 'shop-image' })
      expect(desktop.lock()).toBe(true)
      return desktop
    }
    const desktop = locked('early')
    await expect.poll(() => browsers('early')).toHaveLength(1)
    await desktop.ready()
    const window = desktop.open({ area: { x: 10, y: 20, width: 900, height: 500 }, bridge: '' })
    await window.load({ file })
    expect(await window.run('[typeof quorvo, outerWidth, outerHeight]')).toEqual(['object', 900, 500])
    // Still one: open took over the browser that lock had started and did not start a second.
    expect(browsers('early')).toHaveLength(1)
    window.destroy()
    // It writes down what it keeps, and would do so while the folder is being removed.
    await expect.poll(() => browsers('early')).toEqual([])

    const failing = locked('failing')
    await expect.poll(() => browsers('failing')).toHaveLength(1)
    // No window was ever opened here; asking about the error is enough to make the early browser
    // go.
    await failing.ask({ type: 'error', title: 'Loja', message: 'Disco cheio.', buttons: ['Fechar'] })
    await expect.poll(() => browsers('failing')).toEqual([])
    desktop.exit(0)
    failing.exit(0)
  },
)

test('a secret is read after a new start, and nothing but it', async () => {
  // Each call makes a new desktop over the same folder, as a new start of the program would.
  const fresh = () => {
    const { desktop } = openDesktop(options)
    desktop.prepare({ name: 'Loja', userData: join(root, 'secrets'), windowsId: '', imageScheme: 'shop-image' })
    return desktop
  }
  const sealed = fresh().protect('chave da loja')!
  expect(Buffer.from(sealed).includes('chave')).toBe(false)
  expect(fresh().unprotect(sealed)).toBe('chave da loja')
  // One changed bit in the last byte must give null, not a damaged text.
  sealed[sealed.length - 1]! ^= 1
  expect(fresh().unprotect(sealed)).toBeNull()
  const installed = openDesktop({ ...options, packaged: true }).desktop
  // On Windows the first half is already true and protect is not called; elsewhere a packaged
  // program gets null instead of a sealed secret.
  expect(process.platform === 'win32' || installed.protect('x') === null).toBe(true)
})
