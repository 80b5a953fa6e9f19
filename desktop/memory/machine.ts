import { Events, type Listener } from '../events'
import type { Child, Machine, Serial, SerialPort } from '../types'

export type Call = { program: string; args: string[]; env: Record<string, string> }
type Answer = { code?: number; output?: string | Uint8Array; errors?: string | Uint8Array }

/** A computer whose programs answer as a test says. A program that nobody scripted is not installed. */
export class MemoryMachine implements Machine {
  /** Every program started, oldest first. */
  readonly calls: Call[] = []
  readonly children: MemoryChild[] = []
  readonly ports: MemoryPort[] = []
  /** Answers `run` and `runNow`; null: not installed. An error is thrown as it is. */
  answer: (call: Call) => Answer | Error | null | Promise<Answer | Error | null> = () => null
  /** False: the serial library is missing. */
  serialInstalled = true

  run: Machine['run'] = async (program, args, options) => {
    const {
      code = 0,
      output = '',
      errors = '',
    } = settled(program, await this.answer(this.#note(program, args, options)))
    return { code, output: bytes(output), errors: bytes(errors) }
  }

  runNow: Machine['runNow'] = (program, args, options) => {
    const answer = this.answer(this.#note(program, args, options))
    if (answer instanceof Promise) throw new Error('A program that is waited for needs its answer at once.')
    const { code = 0, output = '' } = settled(program, answer)
    return { code, output: bytes(output) }
  }

  start: Machine['start'] = (program, args, options) => {
    const child = new MemoryChild(this.#note(program, args, options), this.children.length + 1000)
    this.children.push(child)
    return child
  }

  serial(): Serial | null {
    if (!this.serialInstalled) return null
    return {
      list: async () => this.ports.map(({ path, manufacturer, identity }) => ({ path, manufacturer, ...identity })),
      create: line => {
        const { path } = line
        const port = this.ports.find(one => one.path === path)
        return Object.assign(port ?? new MemoryPort(path, undefined, `Opening ${path}: File not found`), { line })
      },
    }
  }

  #note(program: string, args: string[], options?: { env?: Record<string, string> }): Call {
    const call = { program, args: [...args], env: { ...options?.env } }
    this.calls.push(call)
    return call
  }
}

/** A program that keeps running; the test speaks for it with `says`, `ends` and `fails`. */
export class MemoryChild implements Child {
  readonly written: string[] = []
  stopped = false
  /** Called with every line that the program is given. */
  onWrite: (line: string) => void = () => {}
  readonly #events = new Events()

  constructor(
    readonly call: Call,
    readonly pid: number,
  ) {}

  on(event: string, listener: Listener): void {
    this.#events.on(event, listener)
  }

  write(line: string): void {
    this.written.push(line)
    this.onWrite(line)
  }

  stop(): void {
    if (this.stopped) return
    this.stopped = true
    this.#events.emit('exit', null)
  }

  says(text: string): void {
    this.#events.emit('output', text)
  }

  fails(text: string): void {
    this.#events.emit('failed', text)
  }

  breaks(side: 'input' | 'output'): void {
    this.#events.emit('broken', side)
  }

  ends(code: number): void {
    this.stopped = true
    this.#events.emit('exit', code)
  }
}

/** A device on a serial port; `says` sends what it would send. */
export class MemoryPort implements SerialPort {
  readonly written: Uint8Array[] = []
  isOpen = false
  /** What the system knows of the device besides: its USB numbers and its friendly name. */
  identity: Partial<Awaited<ReturnType<Serial['list']>>[number]> = {}
  /** How it was last asked to speak. */
  line: Parameters<Serial['create']>[0] | null = null
  /** Called with whatever the device is sent. */
  onWrite: (bytes: Uint8Array) => void = () => {}
  readonly #events = new Events()

  constructor(
    readonly path: string,
    readonly manufacturer?: string,
    /** The reason why opening fails, or null. */
    public refusal: string | null = null,
  ) {}

  on(event: string, listener: Listener): void {
    this.#events.on(event, listener)
  }

  async open(): Promise<void> {
    if (this.refusal !== null) throw new Error(this.refusal)
    if (this.isOpen) throw new Error('Port is already open')
    this.isOpen = true
  }

  async write(data: Uint8Array): Promise<void> {
    if (!this.isOpen) throw new Error('Port is not open')
    this.written.push(data)
    this.onWrite(data)
  }

  async close(): Promise<void> {
    if (!this.isOpen) throw new Error('Port is not open')
    this.isOpen = false
    this.#events.emit('close')
  }

  says(data: string | Uint8Array): void {
    this.#events.emit('data', bytes(data))
  }

  fails(error: Error): void {
    this.#events.emit('error', error)
  }
}

function settled(program: string, answer: Answer | Error | null): Answer {
  if (answer instanceof Error) throw answer
  if (!answer) throw Object.assign(new Error(`spawn ${program} ENOENT`), { code: 'ENOENT' })
  return answer
}

function bytes(text: string | Uint8Array): Uint8Array {
  return typeof text === 'string' ? Buffer.from(text) : text
}
