import { accessSync, constants, existsSync, mkdirSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import type { Desktop, Machine } from '../types'

type Name = Parameters<Desktop['folder']>[0]

/** Where things lie on this computer. People may have moved their documents, so Windows is asked for them. */
export class Folders {
  userData: string
  readonly #writable = new Set<string>()
  readonly #asked = new Map<string, string>()

  constructor(
    private readonly machine: Machine,
    private readonly resources: string,
    private readonly packaged: boolean,
  ) {
    this.userData = join(this.#appData(), 'quorvo-online')
  }

  /** The window's browser keeps everything of its own here. */
  get profile(): string {
    return join(this.userData, 'browser')
  }

  path(name: Name): string {
    switch (name) {
      case 'userData':
        return this.#made(this.userData)
      case 'appData':
        return this.#appData()
      case 'sessionData':
        return join(this.profile, 'program', 'Default')
      case 'documents':
        // What a development start prints and saves stays with its data, apart from a shop that this computer really runs.
        if (!this.packaged) return this.#made(join(this.userData, 'documents'))
        return this.#personal('Personal', 'Documents')
      case 'downloads':
        return this.#personal('{374DE290-123F-4565-9164-39C4925E467B}', 'Downloads')
      case 'temp':
        return tmpdir()
      case 'executable':
        return process.execPath
      case 'resources':
        return this.resources
    }
  }

  #appData(): string {
    const { env, platform } = process
    if (platform === 'win32') return env.APPDATA ?? join(homedir(), 'AppData', 'Roaming')
    if (platform === 'darwin') return join(homedir(), 'Library', 'Application Support')
    return env.XDG_CONFIG_HOME || join(homedir(), '.config')
  }

  #personal(value: string, usual: string): string {
    const known = this.#asked.get(value)
    if (known) return known
    let folder = join(homedir(), usual)
    if (process.platform === 'win32') {
      try {
        const key = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Explorer\\User Shell Folders'
        const { output } = this.machine.runNow('reg.exe', ['query', key, '/v', value], { limitMs: 3000 })
        const stored = /REG_(?:EXPAND_)?SZ\s+(.+)/.exec(Buffer.from(output).toString('latin1'))?.[1]?.trim()
        if (stored) folder = stored.replace(/%([^%]+)%/g, (text, name) => process.env[name] ?? text)
      } catch {
        // The usual place it is.
      }
    }
    // A computer without such a folder, as many servers are, still has a home.
    if (!existsSync(folder)) folder = existsSync(dirname(folder)) ? dirname(folder) : homedir()
    this.#asked.set(value, folder)
    return folder
  }

  #made(folder: string): string {
    if (this.#writable.has(folder)) return folder
    try {
      mkdirSync(folder, { recursive: true })
      accessSync(folder, constants.W_OK)
    } catch {
      throw new Error(`Não é possível gravar na pasta de dados ${folder}.`)
    }
    this.#writable.add(folder)
    return folder
  }
}
