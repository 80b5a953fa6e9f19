import { textOf } from '../../../common/fields'
import { state } from '../../frame/state'

/** Where the providers keep the documents of their slips. Their subdomains belong to them, too. */
const providerHosts = [
  'mercadopago.com',
  'mercadopago.com.br',
  'pagbank.com.br',
  'pagseguro.com',
  'pagseguro.com.br',
  'pagseguro.uol.com.br',
]

/** The local cloud plays the providers as well, for whoever works on the program. */
function localHost(): string {
  const cloud = state.desktop.packaged ? '' : (process.env.QUORVO_CLOUD_URL ?? '')
  return URL.canParse(cloud) ? new URL(cloud).host : ''
}

/** The address of a slip, as it came from outside, if it leads to a provider and nowhere else. */
export function boletoUrl(address: unknown): string {
  const refusal = 'O provedor não retornou um endereço válido para o boleto.'
  const text = textOf(address)
  if (!URL.canParse(text)) throw new Error(refusal)
  // The host names its port, unless that is the usual one.
  const { protocol, username, password, host, href } = new URL(text)
  const isKnown = host === localHost() || providerHosts.some(known => host === known || host.endsWith(`.${known}`))
  if (protocol !== 'https:' || username || password || !isKnown) throw new Error(refusal)
  return href
}
