import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { Events, type Listener } from '../events'
import type { Child, Machine } from '../types'
import script from './windows-host.ps1?raw'
import { powershell } from './windows-programs'

/** Without a format PowerShell itself reads nothing of what is written to a script. */
export const POWERSHELL = ['-NoProfile', '-NonInteractive', '-InputFormat', 'None', '-ExecutionPolicy', 'Bypass']

/** The helper beside the program that speaks to Windows: dialogs, taskbar, notices, displays, the end of the session. */
export class WindowsHost {
  readonly #events = new Events()
  readonly #waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
  #child: Child | null = null
  #last = 0

  constructor(
    private readonly machine: Machine,
    private readonly folder: () => string,
    private readonly identity: () => string,
  ) {}

  on(event: 'sessionAsked' | 'sessionEnds' | 'displays' | 'notice', listener: Listener): void {
    this.#events.on(event, listener)
  }

  async ask<T>(what: string, details: object = {}): Promise<T> {
    const child = this.#running()
    const id = ++this.#last
    return new Promise<T>((resolve, reject) => {
      this.#waiting.set(id, { resolve: resolve as (value: unknown) => void, reject })
      child.write(JSON.stringify({ id, do: what, ...details }))
    })
  }

  /** For what nobody waits for: a flash of the taskbar that fails is no failure of the program. */
  tell(what: string, details: object): void {
    this.ask(what, details).catch(() => {})
  }

  stop(): void {
    this.#child?.stop()
  }

  #running(): Child {
    if (this.#child) return this.#child
    const file = join(this.folder(), 'windows-host.ps1')
    // Windows' own PowerShell reads a script as UTF-8 only with this mark.
    writeFileSync(file, `\uFEFF${script}`)
    const child = this.machine.start(powershell(), [...POWERSHELL, '-Sta', '-File', file], {
      env: { QUORVO_WINDOWS_ID: this.identity() },
    })
    this.#child = child
    child.on('output', line => this.#receive(line))
    const end = (reason: string) => {
      if (this.#child !== child) return
      this.#child = null
      for (const { reject } of this.#waiting.values()) reject(new Error(reason))
      this.#waiting.clear()
    }
    child.on('failed', end)
    child.on('exit', () => end('O auxiliar do Windows foi encerrado.'))
    return child
  }

  #receive(line: string): void {
    let message: { id?: number; result?: unknown; error?: string; event?: string; displays?: unknown; notice?: number }
    try {
      message = JSON.parse(line)
    } catch {
      return // a warning of PowerShell itself
    }
    if (message.event) {
      this.#events.emit(message.event, message.displays ?? message.notice)
      return
    }
    const waiting = this.#waiting.get(message.id ?? 0)
    this.#waiting.delete(message.id ?? 0)
    if (message.error !== undefined) waiting?.reject(new Error(message.error))
    else waiting?.resolve(message.result)
  }
}
