import { readFileSync } from 'node:fs'

/** The company cloud's address in a program that was built without one: the owner types it at the first start. */
const builtIn = ''

let compiled: string | undefined

/** The cloud that a company uses until it names another one. */
export function defaultCloudUrl(): string {
  if (process.env.QUORVO_CLOUD_URL) return process.env.QUORVO_CLOUD_URL
  compiled ??= addressOfThisBuild()
  return compiled
}

function addressOfThisBuild(): string {
  try {
    const { cloudUrl } = JSON.parse(readFileSync(new URL('../server-config.json', import.meta.url), 'utf8'))
    return /^https:\/\//i.test(cloudUrl) ? String(cloudUrl).replace(/\/$/, '') : builtIn
  } catch {
    return builtIn
  }
}

/** The base address behind whatever page of the cloud somebody copied from a browser. */
export function normalizeCloudBaseUrl(address: unknown): string {
  const text = String(address ?? '').trim()
  if (!text) return ''
  return (/^https?:\/\//i.test(text) ? text : `https://${text}`)
    .replace(/\/index\.php(\?.*)?$/i, '')
    .replace(/\/(api|admin|cliente|empresa|app)\/?$/i, '')
    .replace(/\/+$/, '')
}

const plainAddress = (address: unknown): string => {
  const base = normalizeCloudBaseUrl(address)
  return URL.canParse(base) ? new URL(base).href : base
}

/** The same cloud, however its address was typed. */
export const sameCloud = (one: unknown, other: unknown): boolean => plainAddress(one) === plainAddress(other)

/** What the program sends and reads must not be readable on the way; only a program under work may talk to itself. */
export function requireSecureCloudUrl(address: unknown, { packaged = true }: { packaged?: boolean } = {}): URL {
  const url = new URL(String(address))
  const ownComputer = ['127.0.0.1', '127.0.1.1', 'localhost', '[::1]'].includes(url.hostname)
  const allowed = url.protocol === 'https:' || (!packaged && url.protocol === 'http:' && ownComputer)
  if (!allowed || url.username || url.password) throw new Error('O Cloud exige uma conexão HTTPS segura.')
  return url
}
