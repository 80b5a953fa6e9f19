import { printers } from '../../../common/printing/printer-names'
import { bodyMarkers, classes } from '../receipt/markup'
import type { PrintTransport } from '../types'

type Page = {
  transport: PrintTransport
  /** The printer that was chosen for text. */
  target: string
  destination: string
  /** What else is known of the destination. */
  identity: string
  profile: string
  isSheet: boolean
  html: string
}

export const isPmf = (text: string): boolean => printers.pmf.test(text)

/** Whether a page goes as plain text to the one Windows printer that was chosen for it. Codes to scan never do. */
export function useScopedText({ transport, target, destination, identity, profile, isSheet, html }: Page): boolean {
  if (isPmf(`${destination} ${identity}`) || profile === 'engworks_pmf_80') return false
  if (transport !== 'windows' || isSheet || !target.trim() || target.trim() !== destination.trim()) return false
  const blocks = html.matchAll(/<(?:section|div)\b[^>]*?\sclass\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>]+))/gi)
  const words = new Set([...blocks].flatMap(([, ...quoted]) => quoted.join('').split(/\s+/)))
  const isTest = new RegExp(`<body\\b[^>]*\\s${bodyMarkers.test}\\b`, 'i').test(html)
  return (isTest || words.has(classes.nonFiscal)) && !words.has(classes.fiscal) && !words.has(classes.fiscalQr)
}
