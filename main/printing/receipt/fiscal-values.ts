import { type Fields, textOf } from '../../../common/fields'
import { bareAccessKey } from '../../../common/fiscal/access-key'
import { noteStanding } from '../../../common/fiscal/standing'
import { isRecord, storedRecord } from '../../../common/json'
import { localQrCodeDataUrl, normalizeQrImageSource } from '../../payments/pix/qr-code'

/* A fiscal document as its provider answered it: by one provider in JSON, by another in XML, never in the same field. */

const entities: [RegExp, string][] = [
  [/&amp;/gi, '&'],
  [/&lt;/gi, '<'],
  [/&gt;/gi, '>'],
  [/&quot;/gi, '"'],
  [/&apos;|&#39;/gi, "'"],
]

export function decodeFiscalText(value: unknown): string {
  let text = textOf(value)
    .replace(/^<!\[CDATA\[/i, '')
    .replace(/\]\]>$/, '')
  for (const [entity, sign] of entities) text = text.replace(entity, sign)
  return text.replace(/&#(\d+);/g, (whole, code) => codePoint(Number(code)) ?? whole).trim()
}

const codePoint = (code: number) => (code > 0 && code <= 0x10ffff ? String.fromCodePoint(code) : null)

/** The content of the first element of that name, whatever its namespace. */
export function fiscalXmlTagValue(xml: unknown, name: string): string {
  const tag = name.replace(/[^\w.-]/g, '')
  const element = new RegExp(`<(?:[\\w.-]+:)?${tag}(?:\\s[^>]*)?>([\\s\\S]*?)</(?:[\\w.-]+:)?${tag}\\s*>`, 'i')
  return decodeFiscalText(element.exec(textOf(xml))?.[1])
}

export const fiscalProviderResponse = (document: Fields): Fields => storedRecord(document.provider_response)

const plainKey = (key: string) => key.toLowerCase().replace(/[^a-z0-9]/g, '')
const isPlain = (value: unknown) => typeof value === 'string' || typeof value === 'number'

/** The first filled value under any of these keys, the nearest level first. */
export function fiscalProviderValue(response: Fields, ...keys: string[]): string {
  const wanted = new Set(keys.map(plainKey))
  const seen = new Set<unknown>()
  let level: unknown[] = [response]
  for (let depth = 0; depth < 8 && level.length; depth++) {
    const next: unknown[] = []
    for (const record of level) {
      if (typeof record !== 'object' || record === null || seen.has(record)) continue
      seen.add(record)
      for (const [key, value] of Object.entries(record)) {
        if (wanted.has(plainKey(key))) {
          const candidates = isRecord(value) ? Object.values(value) : [value]
          const found = candidates.filter(isPlain).map(decodeFiscalText).find(Boolean)
          if (found) return found
        }
        next.push(value)
      }
    }
    level = next
  }
  return ''
}

const xmlKeys = ['xml', 'xmlContent', 'xml_content', 'nfceXml', 'xmlNfce', 'procNFe']
const qrKeys = [
  ...['qrCode', 'qr_code', 'qrcodeUrl', 'qr_code_url', 'urlQrCode', 'url_qrcode', 'nfceQrCode', 'qrCodeNfce'],
  'qrCodePayload',
]
const addressKeys = [
  ...['urlChave', 'url_chave', 'consultaUrl', 'consulta_url', 'urlConsulta', 'url_consulta', 'nfceConsultaUrl'],
]

const isImage = (value: string) =>
  /^data:image\/(png|jpe?g|webp|svg\+xml);base64,/i.test(value) || /^[A-Za-z0-9+/=\r\n]{120,}/.test(value)

/** Where a document can be looked up, and the code that leads there. */
export function fiscalQr(document: Fields): { image: string; payload: string; address: string } {
  const response = fiscalProviderResponse(document)
  const sources = [textOf(document.xml_content), fiscalProviderValue(response, ...xmlKeys)]
  const inXml = (tag: string) => sources.map(xml => fiscalXmlTagValue(xml, tag)).find(Boolean) ?? ''
  const isNfce = textOf(document.document_type).toLowerCase() === 'nfce'

  const given = fiscalProviderValue(response, ...qrKeys)
  const picture = isImage(given) ? normalizeQrImageSource(given) : ''
  const address = inXml('urlChave') || fiscalProviderValue(response, ...addressKeys)
  const payload = isNfce ? inXml('qrCode') || (picture ? '' : given) : ''
  const drawn = payload || (isNfce ? address : '')
  return { image: picture || (drawn && localQrCodeDataUrl(drawn)), payload, address }
}

/**
 * What a receipt says of the sale's document. A cancelled one no longer stands for the sale, and nothing is on its way
 * that could replace it. A service's invoice (NFS-e) is noted as owed, and nothing here issues it.
 */
export function fiscalStanding(document: Fields | null): 'none' | 'pending' | 'authorized' {
  const type = textOf(document?.document_type).toLowerCase()
  const standing = noteStanding(document?.status)
  if (!document || ['non_fiscal', 'nfse'].includes(type) || standing === 'cancelled') return 'none'
  return standing === 'authorized' && textOf(document.access_key) ? 'authorized' : 'pending'
}

export const groupedKey = (accessKey: unknown): string => (bareAccessKey(accessKey).match(/.{1,4}/g) ?? []).join(' ')
