import { once } from 'node:events'
import { existsSync, mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core'
import { findBrowser } from '../../desktop/browser/find'
import { alreadyGreeted } from './greeted'
import { type Started, startBuilt } from './line'

export const programs = fileURLToPath(
  new URL(`../../${process.env.QUORVO_BUILD ?? 'build'}/programs/`, import.meta.url),
)

/** How many times slower than this computer the page is to be. What a fast one hides shows at 6. */
const slower = Number(process.env.QUORVO_SLOWER ?? 1)

/** By how many milliseconds each answer is to be late while the page is as quick as ever: what keys overtake shows at 300. */
const late = Number(process.env.QUORVO_LATE ?? 0)

export type Program = {
  readonly page: Page
  /** Where the cloud's example company can be signed in: loja@exemplo.test, loja1234. */
  readonly cloudUrl: string
  /** The home of whoever works at this computer. */
  readonly folder: string
  /** Whether the cloud answers: where it does not, the program is without a network. */
  setCloud(answers: boolean): void
  /** The program ends and begins again with the same data, as in the morning; the page is opened anew. */
  restart(): Promise<void>
  /** For a test that failed: what the program and its cloud wrote, and what stands on the page. */
  tell(): Promise<void>
  close(): Promise<void>
}

type Options = {
  width?: number
  height?: number
  /** A cloud that runs already, for several computers of one company. */
  cloudUrl?: string
  /** The guide of the first day opens by itself, and lies over everything. */
  greets?: boolean
  /** Where another computer's page is open. Each has a profile of its own there. */
  browser?: Browser
}

/** The built program on a computer of its own, with a cloud beside it and its page in a real browser. */
export async function startProgram({
  width = 1366,
  height = 768,
  greets = false,
  ...shared
}: Options = {}): Promise<Program> {
  if (!existsSync(join(programs, 'main.js'))) throw new Error('Build the program first: node tools/build.mjs')
  const folder = mkdtempSync(join(tmpdir(), 'quorvo-program-'))
  let seen = ''
  const started: Started[] = []

  async function start(name: string, args: string[], env: NodeJS.ProcessEnv): Promise<Started> {
    const program = await startBuilt(name, args, { HOME: folder, XDG_CONFIG_HOME: folder, ...env }, programs)
    started.push(program)
    return program
  }

  async function stop({ process: child }: Started): Promise<void> {
    if (child.exitCode !== null || child.signalCode !== null) return
    child.kill('SIGTERM')
    const forced = setTimeout(() => child.kill('SIGKILL'), 5000)
    await once(child, 'exit')
    clearTimeout(forced)
  }

  let browser: Browser | undefined
  let context: BrowserContext | undefined
  const close = async () => {
    await (shared.browser ? context : browser)?.close()
    await Promise.all(started.map(stop))
    await rm(folder, { recursive: true, force: true, maxRetries: 20 })
  }

  try {
    const cloudUrl =
      shared.cloudUrl ?? (await start('cloud', ['--port', '0', '--state', join(folder, 'cloud.json')], {})).address
    browser =
      shared.browser ??
      (await chromium.launch({
        executablePath: findBrowser() ?? undefined,
        args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
        // As a shop's: its date fields begin with the day.
        env: { ...process.env, LANGUAGE: 'pt_BR' } as Record<string, string>,
      }))
    context = await browser.newContext({ viewport: { width, height }, locale: 'pt-BR' })
    if (!greets) await context.addInitScript(alreadyGreeted)
    if (late) await context.addInitScript(answerLate, late)
    const page = await context.newPage()
    if (slower > 1) await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: slower })
    page.on('console', message => {
      if (message.type() === 'error') seen += `page: ${message.text()}\n`
    })
    page.on('pageerror', error => {
      seen += `page: ${error.stack}\n`
    })

    let main: Started
    const open = async () => {
      main = await start('main', [], { QUORVO_CLOUD_URL: cloudUrl, QUORVO_SCALE: `${cloudUrl}/scale` })
      await page.goto(`${main.address.replace(/\/$/, '')}/`)
    }
    await open()
    return {
      page,
      cloudUrl,
      folder,
      setCloud: answers => void started[0]!.process.kill(answers ? 'SIGCONT' : 'SIGSTOP'),
      close,
      async tell() {
        console.log([...started.map(program => program.log()), seen].join('\n'))
        const focus = await page.evaluate(() => document.activeElement?.outerHTML.slice(0, 300))
        console.log([page.url(), focus, await page.locator('body').innerText()].join('\n'))
      },
      async restart() {
        await stop(main)
        await open()
      },
    }
  } catch (error) {
    await close()
    throw error
  }
}

/** For a page before it begins: what the program answers comes that much later, in its order. */
function answerLate(milliseconds: number): void {
  window.WebSocket = class extends WebSocket {
    override set onmessage(listen: (message: MessageEvent) => void) {
      super.onmessage = message => setTimeout(listen, milliseconds, message)
    }
  }
}
