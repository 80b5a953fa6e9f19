/*
 * Binds the scale's channel names to the functions that serve them, all behind byOwner.
 */
import { textOf } from '../../../common/fields'
import { byOwner } from '../../access/guards'
import { writtenInTurns } from '../../frame/json-in-turns'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import type { LoadTerms } from './catalog'
import { configure, open, preview, run, status } from './load'
import { testNetwork } from './network'

/**
 * The export takes nothing but the review hash from the page, as text, so a caller cannot ask for
 * run's automatic form, which needs no review.
 */
export const scaleLoadChannels = byOwner('configurar a integração da balança', {
  'scale:catalog-status': status,
  'scale:catalog-preview': async (options?: LoadTerms) => writtenInTurns(await preview(options)),
  'scale:catalog-configure': configure,
  'scale:catalog-export': ({ reviewHash }: { reviewHash?: string } = {}) => run({ reviewHash: textOf(reviewHash) }),
  'scale:catalog-open': open,
  'scale:network-test': testNetwork,
  'scale:urano-download': openProgramPage,
})

/** Where the program is had that brings the file to the scale. */
async function openProgramPage(): Promise<{ ok: true }> {
  // An empty setting fails the pattern too, so the desktop is asked to open nothing but http and
  // https addresses.
  const address = getSetting('scale_load_program_url')
  if (!/^https?:\/\//i.test(address)) throw new Error('O endereço do fabricante não está configurado neste computador.')
  await state.desktop.openAddress(address)
  return { ok: true }
}
