import type { Window } from '../../../desktop/types'
import { APP_ID } from '../../frame/app-id'
import { state } from '../../frame/state'

const hosts = ['www.youtube.com', 'www.youtube-nocookie.com']

/** The video service shows films only to a page that says who it is, and a program's page has no address. */
export const identifyPlayer = (window: Window): void => state.desktop.embedHeaders(window, identifyEmbed)

/** The headers to ask with for one film in a frame; null leaves every other request as it is. */
export function identifyEmbed(address: string, headers: Record<string, string>): Record<string, string> | null {
  if (!URL.canParse(address)) return null
  const { protocol, host, username, password, pathname } = new URL(address)
  if (protocol !== 'https:' || !hosts.includes(host) || username || password) return null
  if (!/^\/embed\/[\w-]{11}$/.test(pathname)) return null
  const others = Object.entries(headers).filter(([name]) => name.toLowerCase() !== 'referer')
  return { ...Object.fromEntries(others), Referer: `https://${APP_ID.toLowerCase()}/` }
}
