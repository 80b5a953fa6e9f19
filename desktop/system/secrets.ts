import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { isWithin } from '../../common/dates'
import type { Machine } from '../types'
import { POWERSHELL } from './windows-host'
import { powershell } from './windows-programs'

const MARK = Buffer.from('QS1:')

// The value comes and goes as text of bytes; exit code 3: Windows does not open this for this user.
const WINDOWS = `
$ErrorActionPreference = 'Stop'
Add-Type -AssemblyName System.Security
$bytes = [Convert]::FromBase64String($env:QUORVO_BYTES)
try {
  if ($env:QUORVO_DO -eq 'seal') { $result = [Security.Cryptography.ProtectedData]::Protect($bytes, $null, 'CurrentUser') }
  else { $result = [Security.Cryptography.ProtectedData]::Unprotect($bytes, $null, 'CurrentUser') }
} catch [Security.Cryptography.CryptographicException] { exit 3 }
[Console]::Out.Write([Convert]::ToBase64String($result))`

/** After a silence it is asked again this much later. */
const RESTS_MS = 3 * 60_000

/** One random key, sealed by the system, opens all secrets: only its first use waits for the system. */
export class Secrets {
  /** Null: Windows refuses one for good. Undefined while nobody knows. */
  #key: Buffer | null | undefined
  #silentSince = 0
  #trying = false

  constructor(
    private readonly file: () => string,
    private readonly machine: Machine,
    private readonly packaged: boolean,
    private readonly platform: NodeJS.Platform = process.platform,
  ) {}

  protect(text: string): Uint8Array | null {
    const key = this.#open()
    if (!key) return null
    const start = randomBytes(12)
    const cipher = createCipheriv('aes-256-gcm', key, start)
    const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([MARK, start, cipher.getAuthTag(), body])
  }

  unprotect(bytes: Uint8Array): string | null {
    const source = Buffer.from(bytes)
    if (source.length < 32 || !source.subarray(0, 4).equals(MARK)) return null
    const key = this.#open()
    if (!key) return null
    const decipher = createDecipheriv('aes-256-gcm', key, source.subarray(4, 16)).setAuthTag(source.subarray(16, 32))
    try {
      return Buffer.concat([decipher.update(source.subarray(32)), decipher.final()]).toString('utf8')
    } catch {
      return null
    }
  }

  /** The system doesn't answer for the moment: what is sealed may well open later. */
  isSilent(): boolean {
    return this.#key === undefined && this.#silentSince > 0
  }

  #open(): Buffer | null {
    if (this.#key !== undefined) return this.#key
    // Without the system's protection a file that only this user reads must do, and only for developers.
    if (this.platform !== 'win32' && this.packaged) return null
    // Somebody asks for a secret many times a second: only the first one waits for an answer.
    if (this.isSilent()) {
      if (!isWithin(this.#silentSince, RESTS_MS)) void this.#tryBeside()
      return null
    }
    try {
      const search = this.#search()
      let step = search.next()
      while (!step.done) step = search.next(answered(this.machine.runNow(powershell(), ...asked(step.value, 20_000))))
      this.#key = step.value
    } catch {
      void this.#tryBeside()
    }
    return this.#key ?? null
  }

  /** One attempt at a time, while the program goes on. A computer that has just started needs minutes sometimes. */
  async #tryBeside(): Promise<void> {
    if (this.#trying) return
    this.#trying = true
    this.#silentSince = Date.now()
    try {
      const search = this.#search()
      let step = search.next()
      while (!step.done)
        step = search.next(answered(await this.machine.run(powershell(), ...asked(step.value, 120_000))))
      this.#key = step.value
    } catch {
      this.#silentSince = Date.now()
    } finally {
      this.#trying = false
    }
  }

  /** The stored key, or a new one. What it needs of Windows it asks whoever drives it. */
  *#search(): Generator<Question, Buffer | null, Buffer | null> {
    return (yield* this.#stored()) ?? (yield* this.#made())
  }

  *#stored(): Generator<Question, Buffer | null, Buffer | null> {
    const file = this.file()
    if (!existsSync(file)) return null
    const sealed = readFileSync(file)
    const key = this.platform === 'win32' ? yield { what: 'open', bytes: sealed } : sealed
    if (key?.length === 32) return key
    // Copied from another computer or user, or damaged: it will never open here, and is kept for those who know better.
    renameSync(file, `${file}.${Date.now()}`)
    return null
  }

  *#made(): Generator<Question, Buffer | null, Buffer | null> {
    const key = randomBytes(32)
    const sealed = this.platform === 'win32' ? yield { what: 'seal', bytes: key } : key
    if (!sealed) return null
    mkdirSync(dirname(this.file()), { recursive: true })
    writeFileSync(this.file(), sealed, { mode: 0o600, flag: 'wx' })
    return key
  }
}

type Question = { what: 'seal' | 'open'; bytes: Buffer }

const asked = (
  { what, bytes }: Question,
  limitMs: number,
): [string[], { env: Record<string, string>; limitMs: number }] => [
  [...POWERSHELL, '-Command', WINDOWS],
  { env: { QUORVO_DO: what, QUORVO_BYTES: bytes.toString('base64') }, limitMs },
]

/** Null: Windows refuses these bytes for good. Any other failure is thrown. */
function answered({ code, output }: { code: number; output: Uint8Array }): Buffer | null {
  if (code === 3) return null
  if (code !== 0 || !output.length) throw new Error('A proteção de dados do Windows não respondeu.')
  return Buffer.from(Buffer.from(output).toString('latin1').trim(), 'base64')
}
