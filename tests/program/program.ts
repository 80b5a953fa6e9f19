import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type Browser, chromium, type Page } from 'playwright-core'

const programs = fileURLToPath(new URL(`../../${process.env.QUORVO_BUILD ?? 'build'}/programs/`, import.meta.url))

export type Program = {
  readonly page: Page
  /** Where the cloud's example company can be signed in: loja@exemplo.test, loja1234. */
  readonly cloudUrl: string
  /** The program ends and begins again with the same data, as in the morning; the page is opened anew. */
  restart(): Promise<void>
  /** What the program and its cloud wrote, for a test that failed. */
  log(): string
  close(): Promise<void>
}

/** The built program on a computer of its own, with a cloud beside it and its page in a real browser. */
export async function startProgram({ width = 1366, height = 768 } = {}): Promise<Program> {
  if (!existsSync(join(programs, 'main.js'))) throw new Error('Build the program first: node tools/build.mjs')
  const folder = mkdtempSync(join(tmpdir(), 'quorvo-program-'))
  let written = ''
  const started: ChildProcess[] = []

  /** Starts a program and waits for the address that it names. */
  async function start(name: string, args: string[], env: NodeJS.ProcessEnv): Promise<[ChildProcess, string]> {
    const { DISPLAY: _, WAYLAND_DISPLAY: __, ...surroundings } = process.env
    const child = spawn(process.execPath, ['--max-semi-space-size=4', join(programs, name), ...args], {
      env: { ...surroundings, XDG_CONFIG_HOME: folder, ...env },
      stdio: ['ignore', 'pipe', 'pipe'],
    })
    started.push(child)
    const address = await new Promise<string>((found, fail) => {
      const read = (chunk: Buffer) => {
        written += chunk
        const [named] = /http:\/\/127\.0\.0\.1:\d+[\w/-]*/.exec(String(chunk)) ?? []
        if (named) found(named)
      }
      child.stdout.on('data', read)
      child.stderr.on('data', read)
      child.once('exit', code => fail(new Error(`${name} ended with ${code}:\n${written}`)))
    })
    return [child, address]
  }

  async function stop(child: ChildProcess): Promise<void> {
    if (child.exitCode !== null || child.signalCode !== null) return
    child.kill('SIGTERM')
    const forced = setTimeout(() => child.kill('SIGKILL'), 5000)
    await once(child, 'exit')
    clearTimeout(forced)
  }

  let browser: Browser | undefined
  const close = async () => {
    await browser?.close()
    await Promise.all(started.map(stop))
    await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  }

  try {
    const [, cloudUrl] = await start('cloud.js', ['--port', '0', '--state', join(folder, 'cloud.json')], {})
    browser = await chromium.launch({
      executablePath: process.env.QUORVO_BROWSER ?? '/usr/bin/chromium',
      args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
    })
    const page = await browser.newPage({ viewport: { width, height }, locale: 'pt-BR' })
    page.on('console', message => {
      if (message.type() === 'error') written += `page: ${message.text()}\n`
    })
    page.on('pageerror', error => {
      written += `page: ${error.stack}\n`
    })

    let main: ChildProcess
    const open = async () => {
      const [child, address] = await start('main.js', [], { QUORVO_CLOUD_URL: cloudUrl })
      main = child
      await page.goto(address.endsWith('/') ? address : `${address}/`)
    }
    await open()
    return {
      page,
      cloudUrl,
      close,
      log: () => written,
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
