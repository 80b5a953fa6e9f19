/*
 * Measures what a person at the till waits for: from a key to the drawn result in the page, and
 * from the program's start to its window. The page is worked through in one browser session, and
 * the editor and support measurements go on with that same page, signed in. The window is timed in
 * turn with an empty one of the same browser, whose median serves as the floor. Both parts clean
 * up in `finally`, so a failed wait leaves neither the browser nor the pretended screen behind.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { chromium } from 'playwright-core'
import { findBrowser } from '../../desktop/browser/find'
import { BrowserProcess } from '../../desktop/browser/process'
import { ownerPin } from '../example-shop/record'
import { alreadyGreeted } from '../program/greeted'
import { startBuilt } from '../program/line'
import { untilDrawn } from './drawn'
import { measureEditor } from './editor'
import { heading, median, note } from './figures'
import { barcodeOf } from './goods'
import { measureSupport } from './support'

/** The large shop's till in a real browser, worked as a cashier works it. */
export async function measureScreen(address: string, cloud: ChildProcess): Promise<void> {
  heading('In the browser, from the key to the picture')
  // Chromium refuses to run its sandbox as root, hence the argument for user id 0. Where `getuid`
  // doesn't exist, as on Windows, the optional call gives undefined and the list stays empty.
  const browser = await chromium.launch({
    executablePath: findBrowser() ?? undefined,
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  })
  try {
    const page = await browser.newPage({ viewport: { width: 1366, height: 768 }, locale: 'pt-BR' })
    // Before the program's own listeners, some of which keep a key for themselves.
    await page.addInitScript(alreadyGreeted)
    // Listens in the capture phase, so `keyAt` is set before handlers further down the tree run.
    // `timeStamp` counts on the same clock as the page's `performance.now()`.
    await page.addInitScript(() => {
      addEventListener('keydown', event => Object.assign(window, { keyAt: event.timeStamp }), true)
    })
    await page.goto(`${address.replace(/\/$/, '')}/`)
    // Either the sale's search field or the question for the PIN may come first. `first()` keeps
    // the wait from failing if both are there, since Playwright wants a single match.
    await page
      .getByPlaceholder('Código, código de barras ou nome')
      .or(page.getByText('Digite seu PIN'))
      .first()
      .waitFor()
    if (await page.getByText('Digite seu PIN').isVisible()) {
      await page.keyboard.type(ownerPin)
      await page.keyboard.press('Enter')
      await page.getByPlaceholder('Código, código de barras ou nome').waitFor()
    }
    // Runs inside the page, so Playwright's own messages are not in the figure. Each time is the
    // mean of 20 requests, because a page's clock is too coarse for a single short one.
    const empty = await page.evaluate(async () => {
      const times: number[] = []
      // A page that was just opened first learns its own code, and then gets that of the other pages.
      const learning = 120
      for (let round = 0; round < learning + 50; round++) {
        const begun = performance.now()
        for (let run = 0; run < 20; run++) await window.quorvo!.invoke('cash:quick-status')
        if (round >= learning) times.push((performance.now() - begun) / 20)
      }
      // Of 170 rounds the first 120 are dropped, which leaves 50 times; index 25 is the upper of
      // the two middle ones.
      return times.sort((a, b) => a - b)[25]!
    })
    note({ name: 'A small request from the page', ms: empty, limit: { ms: 1 } })

    const scans: number[] = []
    const payments: number[] = []
    const cleared: number[] = []
    for (let sale = 0; sale < 15; sale++) {
      // The n-th scan waits for the n-th line of the cart, so each sale needs an empty cart and
      // three different goods. Sale 0 takes goods 101 to 103, sale 1 takes 138 to 140; steps of 37
      // keep the sales from sharing any.
      for (let lines = 1; lines <= 3; lines++) {
        await page.keyboard.type(barcodeOf(100 + sale * 37 + lines))
        scans.push(await untilDrawn(page, 'Enter', `.cart li:nth-child(${lines})`))
      }
      payments.push(await untilDrawn(page, 'F1', '.checkout'))
      await page.getByRole('button', { name: 'Confirmar venda' }).waitFor()
      // An Enter this soon after the barcode's own counts as a slip of the finger.
      await pause(350)
      // This Enter confirms the sale and is not timed. The timed one follows once the receipt's
      // button is there, and ends when the payment is gone and the cart is empty, which the next
      // sale relies on.
      await page.keyboard.press('Enter')
      await page.getByRole('button', { name: /^Imprimir cupom/ }).waitFor()
      cleared.push(await untilDrawn(page, 'Enter', 'body:not(:has(.checkout)) .cart .empty'))
    }
    note({ name: "A barcode's last key to its line in the sale", ms: median(scans), limit: { ms: 50 } })
    note({ name: 'F1 to the payment', ms: median(payments), limit: { ms: 34 } })
    note({ name: 'Confirming to the cleared screen', ms: median(cleared), limit: { ms: 150 } })

    await page.getByRole('button', { name: 'Abrir menu' }).click()
    const menu: number[] = []
    for (let round = 0; round < 15; round++) {
      // `fill` replaces the text, so the timed key turns `z` into `zx` in every round instead of
      // lengthening what the last one left.
      await page.getByPlaceholder('Ex.: vendas, estoque, relatórios…').fill('z')
      menu.push(await untilDrawn(page, 'x', '.menu .empty'))
    }
    note({ name: 'A letter in the menu search', ms: median(menu), limit: { ms: 17 } })
    await measureEditor(page)
    await measureSupport(page, cloud)
  } finally {
    await browser.close()
  }
}

/** The program's window beside the same browser's with nothing in it. Needs a screen, or a pretended one. */
export async function measureWindow(env: NodeJS.ProcessEnv, folder: string): Promise<void> {
  heading('The window')
  let display = process.env.DISPLAY
  // A screen that exists is used as it is. Xvfb is started only where `DISPLAY` is unset or empty
  // and the program lies at this path.
  const pretended =
    display || !existsSync('/usr/bin/Xvfb')
      ? null
      : spawn('/usr/bin/Xvfb', [':87', '-screen', '0', '1366x768x24'], { stdio: 'ignore' })
  if (pretended) {
    display = ':87'
    // `spawn` returns before Xvfb takes connections, and a window opened too early would find no
    // screen.
    await pause(1000)
  }
  if (!display) return console.log('There is no screen, and no Xvfb to pretend one.')
  try {
    const own: number[] = []
    const bare: number[] = []
    // The two kinds take turns, so that a slow spell of the computer falls on both and not on one
    // side of the ratio.
    for (let round = 0; round < 10; round++) {
      bare.push(await emptyWindow(display, join(folder, 'empty-browser')))
      own.push(await ownWindow({ ...env, DISPLAY: display }, folder))
    }
    // The first ones fill the browser's caches.
    note({
      name: 'The window with its page',
      ms: median(own.slice(1)),
      floor: median(bare.slice(1)),
      limit: { ratio: 2 },
    })
  } finally {
    pretended?.kill()
  }
}

async function emptyWindow(display: string, profile: string): Promise<number> {
  mkdirSync(profile, { recursive: true })
  const file = join(profile, 'empty.html')
  writeFileSync(file, '<!doctype html><title>Ready</title>')
  // The browser takes its screen from this process.
  const before = process.env.DISPLAY
  process.env.DISPLAY = display
  const begun = performance.now()
  const browser = new BrowserProcess(findBrowser()!, profile, [`--app=${pathToFileURL(file)}`], true)
  // Put back at once, which relies on the constructor having started the browser already.
  // Assigning undefined would store the word "undefined" as the screen's name; an empty string
  // still counts as none.
  process.env.DISPLAY = before ?? ''
  // The title comes from the file written above, so seeing it among the targets means that the
  // page itself was loaded, not just that the browser answers.
  for (;;) {
    const { targetInfos } = await browser.call('Target.getTargets')
    if (targetInfos.some(({ title }) => title === 'Ready')) break
    await pause(2)
  }
  const ms = performance.now() - begun
  await browser.close()
  return ms
}

async function ownWindow(env: NodeJS.ProcessEnv, folder: string): Promise<number> {
  const log = join(folder, 'QuorvoOnline', 'runtime-recovery.log')
  // The log outlives a round. Left in place, the line of the round before would end the wait below
  // at once.
  rmSync(log, { force: true })
  const begun = performance.now()
  // Not awaited yet: the clock is to stop at the window's line in the log, whenever the promise
  // settles.
  const main = startBuilt('main', [], env)
  while (!existsSync(log) || !readFileSync(log, 'utf8').includes('Janela principal exibida')) await pause(2)
  const ms = performance.now() - begun
  const { process: program } = await main
  program.kill('SIGTERM')
  // The next round must not begin beside a program that is still shutting down.
  await once(program, 'exit')
  return ms
}
