/*
 * Runs the desktop layer with no display and drives its page from a separately launched browser.
 * One desktop, window and browser are set up once and shared by both tests. The first test sends
 * requests, dialogs, a file choice and an opened link through the served page, waiting for each
 * answer before the next step. The second checks which HTTP paths and WebSocket origins are let
 * in. What is written to disk here lies under one temporary folder, removed at the end.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium } from 'playwright-core'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import WebSocket from 'ws'
import type { Desktop, Sender, Window } from '../types'
import { openDesktop } from './desktop'
import { findBrowser } from './find'

const root = mkdtempSync(join(tmpdir(), 'served-test-'))
const file = join(root, 'page', 'index.html')
let browser: Browser
let desktop: Desktop
let window: Window

describe.skipIf(!findBrowser())('without a screen, in any browser (skipped where there is none)', () => {
  beforeAll(async () => {
    // Must be emptied before the desktop opens: the first test expects no screen, even on a
    // machine that has one.
    vi.stubEnv('DISPLAY', '')
    vi.stubEnv('WAYLAND_DISPLAY', '')
    mkdirSync(join(root, 'page'))
    // Lies beside the page's folder, not in it. It has to exist, or the 404 expected for it later
    // would prove nothing.
    writeFileSync(join(root, 'secret.txt'), 'not for pages')
    writeFileSync(join(root, 'page', 'script.js'), 'document.title = "Loja " + quorvo.getVersion(); export {}')
    writeFileSync(
      file,
      `<!doctype html><html><head><meta http-equiv="Content-Security-Policy" content="default-src 'self'; img-src 'self' shop-image:">
      </head><body><img src="shop-image://local/?source=photo"><script type="module" src="./script.js"></script></body></html>`,
    )
    desktop = openDesktop({ version: '1.2.3', packaged: false, resources: root, end: () => {} }).desktop
    desktop.prepare({ name: 'Loja', userData: join(root, 'data'), windowsId: '', imageScheme: 'shop-image' })
    // The picture is as wide as the address is long, so its width tells which address reached this
    // handler.
    desktop.serve('shop-image', async address => ({
      status: 200,
      headers: { 'Content-Type': 'image/svg+xml' },
      body: Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="${address.length}" height="22"/>`),
    }))
    await desktop.ready()
    window = desktop.open({ area: {}, bridge: '' })
    await window.load({ file, fragment: '/' })
    // Chromium refuses to start as root with its sandbox on. Windows has no getuid, hence the
    // optional call.
    browser = await chromium.launch({
      executablePath: findBrowser()!,
      args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
    })
  })
  // The optional calls matter when the setup failed halfway: the folder is still removed then.
  afterAll(async () => {
    await browser?.close()
    desktop?.exit(0)
    vi.unstubAllEnvs()
    rmSync(root, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 })
  })

  test('the page works as in its own window, and asks there what the system cannot', async () => {
    const senders: Sender[] = []
    desktop.handle('shop:greet', (sender, name) => {
      senders.push(sender)
      return `Olá, ${name}`
    })
    expect(desktop.hasScreen()).toBe(false)
    const page = await browser.newPage()
    await page.goto(desktop.pageAddress()!)
    await page.waitForFunction(() => document.title === 'Loja 1.2.3')
    expect(
      await page.evaluate(() => (globalThis as never as { quorvo: PageLine }).quorvo.invoke('shop:greet', 'Rita')),
    ).toBe('Olá, Rita')
    // The sender carries the file address, although the browser reached the page over HTTP. This
    // must stand before the next request, which adds a second sender to the list.
    expect(senders).toEqual([{ window, topFrame: true, address: expect.stringMatching(/^file:.*index\.html$/) }])
    // The address holds the secret, and what a page reports ends in a log.
    expect(
      await page.evaluate(() =>
        (globalThis as never as { quorvo: PageLine }).quorvo.invoke('shop:greet', `at ${location.href}script.js:1`),
      ),
    ).toMatch(/^Olá, at file:.*\/page\/script\.js:1$/)
    // The address has 32 characters, so the picture must be 32 wide; one that failed to load would
    // give 0.
    expect(await page.evaluate(() => document.images[0]?.naturalWidth)).toBe('shop-image://local/?source=photo'.length)

    // Not awaited yet: the promise settles only once a button is clicked in the page. The answer
    // is the button's index, so "Duas" gives 1.
    const answer = desktop.ask({
      type: 'question',
      title: 'Vias',
      message: 'Quantas?',
      buttons: ['Uma', 'Duas'],
      cancel: 0,
    })
    await page.getByRole('button', { name: 'Duas' }).click()
    expect(await answer).toBe(1)
    const consent = { type: 'question', title: 'Acesso', message: 'Entrar?', buttons: ['Aceitar', 'Recusar'] } as const
    const scanned = desktop.ask({ ...consent, buttons: [...consent.buttons], enter: 1 })
    await page.getByRole('button', { name: 'Recusar' }).waitFor()
    // Digits and a line end, as a barcode scanner types them. The Enter must land on button 1,
    // named by "enter", and not accept by accident.
    await page.keyboard.type('7891234567895\n')
    expect(await scanned).toBe(1)
    const chosen = desktop.chooseFiles({ title: 'Produtos', filters: [{ name: 'Planilhas', extensions: ['csv'] }] })
    await page
      .locator('input[type=file]')
      .setInputFiles({ name: 'itens.csv', mimeType: 'text/csv', buffer: Buffer.from('café;2') })
    await page.getByRole('button', { name: 'Abrir' }).click()
    // The result is a path on this computer. Reading it back shows that both the name and the
    // bytes, accent included, came across from the browser.
    const [copy] = await chosen
    expect([copy?.endsWith('/itens.csv'), readFileSync(copy!, 'utf8')]).toEqual([true, 'café;2'])

    const address = 'https://link.exemplo.test/'
    // Routed on the context because the popup is a page of its own; the answer is made here, so no
    // network is needed.
    await page.context().route(address, route => route.fulfill({ body: 'Olá' }))
    const opened = page.waitForEvent('popup')
    // Browsers block popups that no user action preceded, so the page is clicked first.
    await page.locator('body').click()
    await desktop.openAddress(address)
    expect((await opened).url()).toBe(address)
  })

  test('nobody without the secret, from another page or beside the page’s folder gets in', async () => {
    const address = desktop.pageAddress()!
    const { origin, port } = new URL(address)
    const status = (url: string) => fetch(url).then(answer => answer.status)
    expect(await Promise.all([status(address), status(`${origin}/`), status(`${origin}/wrong/`)])).toEqual([
      200, 404, 404,
    ])
    // The slashes stay encoded because a plain "../" would be resolved by fetch before anything
    // was sent.
    expect(await Promise.all([status(`${address}..%2fsecret.txt`), status(`${address}%2fetc%2fpasswd`)])).toEqual([
      404, 404,
    ])

    // Resolves on failure too, with the error's message, so a refusal can be compared like any
    // other value.
    const socket = (url: string, headers: Record<string, string>) =>
      new Promise(resolve => {
        const line = new WebSocket(url, { headers })
        line.on('open', () => resolve('open')).on('error', error => resolve(error.message))
      })
    const line = `${address.replace('http', 'ws')}socket`
    const refused = 'Unexpected server response: 403'
    expect(await socket(line, { origin })).toBe('open')
    expect(await socket(line, { origin: 'https://example.com' })).toBe(refused)
    // Origin and Host agree with each other here, so comparing just these two would not be enough
    // to refuse it.
    expect(await socket(line, { origin: `http://evil.example:${port}`, host: `evil.example:${port}` })).toBe(refused)
    expect(await socket(`${origin.replace('http', 'ws')}/wrong/socket`, { origin })).toBe(refused)
  })
})

type PageLine = { invoke(channel: string, payload: unknown): Promise<unknown> }
