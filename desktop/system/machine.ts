import { spawn, spawnSync } from 'node:child_process'
import { createRequire } from 'node:module'
import { Events, type Listener } from '../events'
import type { Child, Machine, Serial, SerialPort } from '../types'
import { withPlayedScale } from './played-scale'

type SerialLibrary = {
  SerialPort: {
    new (
      options: object,
    ): {
      isOpen: boolean
      open(done: (error: Error | null) => void): void
      write(bytes: Uint8Array): void
      drain(done: (error: Error | null) => void): void
      close(done: (error: Error | null) => void): void
      on(event: string, listener: (value: never) => void): void
    }
    list(): ReturnType<Serial['list']>
  }
}

const environment = (env?: Record<string, string>) => ({ ...process.env, ...env })

/** The programs and serial ports of this computer. No call goes through a command shell. */
export class RealMachine implements Machine {
  /** The address of a scale that is only played is for a development start alone. */
  constructor(private readonly playedScale = '') {}

  run: Machine['run'] = (program, args, { env, limitMs = 0, limitBytes = 16 * 1024 * 1024 } = {}) =>
    new Promise((resolve, reject) => {
      const child = spawn(program, args, {
        env: environment(env),
        windowsHide: true,
        stdio: ['ignore', 'pipe', 'pipe'],
      })
      const [output, errors]: [Buffer[], Buffer[]] = [[], []]
      let size = 0
      // Whoever waits is told at once: what the program itself has started may hold its output open for ever.
      const stop = (reason: string, code: string) => {
        clearTimeout(timer)
        reject(Object.assign(new Error(reason), { code }))
        child.kill('SIGKILL')
        child.stdout.destroy()
        child.stderr.destroy()
      }
      const timer = limitMs
        ? setTimeout(() => stop(`${program} não respondeu a tempo.`, 'ETIMEDOUT'), limitMs)
        : undefined
      const collect = (parts: Buffer[]) => (part: Buffer) => {
        size += part.length
        if (size > limitBytes) stop(`${program} respondeu mais do que o esperado.`, 'EMSGSIZE')
        else parts.push(part)
      }
      child.stdout.on('data', collect(output))
      child.stderr.on('data', collect(errors))
      child.on('error', error => {
        clearTimeout(timer)
        reject(error)
      })
      child.on('close', code => {
        clearTimeout(timer)
        resolve({ code: code ?? -1, output: Buffer.concat(output), errors: Buffer.concat(errors) })
      })
    })

  runNow: Machine['runNow'] = (program, args, { env, limitMs } = {}) => {
    const { error, status, stdout } = spawnSync(program, args, {
      env: environment(env),
      timeout: limitMs,
      windowsHide: true,
    })
    if (error) throw error
    return { code: status ?? -1, output: stdout }
  }

  start: Machine['start'] = (program, args, options = {}) => new RunningProgram(program, args, options)

  serial(): Serial | null {
    const serial = this.#serial()
    return this.playedScale ? withPlayedScale(serial, this.playedScale) : serial
  }

  #serial(): Serial | null {
    let library: SerialLibrary
    try {
      library = createRequire(import.meta.url)('serialport')
    } catch {
      return null
    }
    return {
      list: () => library.SerialPort.list(),
      create: options => {
        const port = new library.SerialPort({ ...options, autoOpen: false })
        const settled = (action: (done: (error: Error | null) => void) => void) =>
          new Promise<void>((resolve, reject) => action(error => (error ? reject(error) : resolve())))
        return {
          path: options.path,
          get isOpen() {
            return port.isOpen
          },
          open: () => settled(done => port.open(done)),
          write: bytes =>
            settled(done => {
              port.write(bytes)
              port.drain(done)
            }),
          close: () => settled(done => port.close(done)),
          on: (event: string, listener: (value: never) => void) => port.on(event, listener),
        } satisfies SerialPort
      },
    }
  }
}

class RunningProgram implements Child {
  readonly #events = new Events()
  readonly #process

  constructor(
    program: string,
    args: string[],
    {
      env,
      visible = false,
      detached = false,
      mute = detached,
      folder,
      limitBytes = Number.POSITIVE_INFINITY,
    }: Parameters<Machine['start']>[2] & object,
  ) {
    this.#process = spawn(program, args, {
      env: environment(env),
      cwd: folder,
      windowsHide: !visible,
      detached,
      stdio: mute ? 'ignore' : ['pipe', 'pipe', 'ignore'],
    })
    if (detached) this.#process.unref()
    let rest = ''
    this.#process.stdout?.setEncoding('utf8').on('data', (text: string) => {
      const lines = (rest + text).split(/\r?\n/)
      rest = lines.pop() ?? ''
      for (const line of lines) this.#events.emit('output', line)
      if (rest.length <= limitBytes) return
      rest = ''
      this.#events.emit('broken', 'output')
    })
    // Whoever only waits for answers hears of a program that ended by its exit.
    this.#process.stdin?.on('error', () => this.#events.emit('broken', 'input'))
    this.#process.on('error', error => this.#events.emit('failed', error.message))
    this.#process.on('close', code => {
      if (rest) this.#events.emit('output', rest)
      rest = ''
      this.#events.emit('exit', code)
    })
  }

  get pid(): number {
    return this.#process.pid ?? 0
  }

  on(event: string, listener: Listener): void {
    this.#events.on(event, listener)
  }

  write(line: string): void {
    this.#process.stdin?.write(`${line}\n`)
  }

  stop(): void {
    this.#process.kill()
  }
}
