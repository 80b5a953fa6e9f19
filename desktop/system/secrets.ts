import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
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

/** One random key, sealed by the system, opens all secrets: only its first use waits for the system. */
export class Secrets {
  #key: Buffer | null = null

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

  #open(): Buffer | null {
    if (this.#key) return this.#key
    // Without the system's protection a file that only this user reads must do, and only for developers.
    if (this.platform !== 'win32' && this.packaged) return null
    try {
      this.#key = this.#stored() ?? this.#made()
    } catch {
      return null // tried again at the next use: the stored key may open then
    }
    return this.#key
  }

  #stored(): Buffer | null {
    const file = this.file()
    if (!existsSync(file)) return null
    const sealed = readFileSync(file)
    const key = this.platform === 'win32' ? this.#system('open', sealed) : sealed
    if (key?.length === 32) return key
    // Copied from another computer or user, or damaged: it will never open here, and is kept for those who know better.
    renameSync(file, `${file}.${Date.now()}`)
    return null
  }

  #made(): Buffer {
    const key = randomBytes(32)
    const sealed = this.platform === 'win32' ? this.#system('seal', key) : key
    if (!sealed) throw new Error('O Windows não protegeu a chave.')
    mkdirSync(dirname(this.file()), { recursive: true })
    writeFileSync(this.file(), sealed, { mode: 0o600, flag: 'wx' })
    return key
  }

  /** Null: Windows refuses these bytes for good. Any other failure is thrown. */
  #system(what: 'seal' | 'open', bytes: Buffer): Buffer | null {
    const { code, output } = this.machine.runNow(powershell(), [...POWERSHELL, '-Command', WINDOWS], {
      env: { QUORVO_DO: what, QUORVO_BYTES: bytes.toString('base64') },
      limitMs: 20_000,
    })
    if (code === 3) return null
    if (code !== 0 || !output.length) throw new Error('A proteção de dados do Windows não respondeu.')
    return Buffer.from(Buffer.from(output).toString('latin1').trim(), 'base64')
  }
}
