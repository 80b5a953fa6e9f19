import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Sender } from '../../desktop/types'
import { state } from './state'

type TrustOptions = { entryFile: string; devUrl: string; packaged: boolean }

/** Where the page lies. The entry of the built program says so before anything else runs. */
export const page = { entryFile: resolve('build/page/index.html') }

/** The address of a page under work; an installed program never looks at it. */
export const developmentPage = (): string => (state.desktop.packaged ? '' : (process.env.QUORVO_PAGE_URL ?? ''))

export const rendererTrustOptions = (): TrustOptions => ({
  entryFile: page.entryFile,
  devUrl: developmentPage(),
  packaged: state.desktop.packaged,
})

/** Whether an address is the program's own page. The fragment holds the page's route and may be anything. */
export function trustedRendererUrl(address: string, { entryFile, devUrl, packaged }: TrustOptions): boolean {
  const url = parsed(address)
  if (!url || url.username || url.password) return false
  if (!packaged && devUrl) {
    const expected = parsed(devUrl)
    return !!expected && url.origin === expected.origin && url.pathname === expected.pathname
  }
  const entry = pathToFileURL(entryFile)
  return url.protocol === 'file:' && url.host === entry.host && url.pathname === entry.pathname && !url.search
}

/** Only the main window's own page may ask for anything: no embedded frame, no other window, no other address. */
export function assertTrustedSender({ window, topFrame, address }: Sender): void {
  const own = window !== null && window === state.mainWindow && !window.destroyed()
  if (!own || !topFrame || !trustedRendererUrl(address, rendererTrustOptions()))
    throw new Error('Comando recusado: origem não autorizada.')
}

function parsed(address: string): URL | null {
  try {
    return new URL(address)
  } catch {
    return null
  }
}
