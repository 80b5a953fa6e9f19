import { isRecord } from '../../common/json'
import { getSetting } from '../frame/settings'
import { type TemplateKey, usualTexts } from './templates/usual-texts'

/** What Windows' western text has from byte 128 on, where other alphabets have nothing to read. */
const western = '€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ'
const utf8 = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })

function byteOf(character: string): number | undefined {
  const place = western.indexOf(character)
  const code = character.codePointAt(0)!
  return place >= 0 ? 128 + place : code < 256 ? code : undefined
}

const lengthBehind = (byte = 0): number =>
  byte >= 194 && byte <= 223 ? 2 : byte >= 224 && byte <= 239 ? 3 : byte >= 240 && byte <= 244 ? 4 : 1

function decoded(bytes: readonly (number | undefined)[]): string {
  if (bytes.length < 2 || bytes.includes(undefined)) return ''
  try {
    return utf8.decode(Uint8Array.from(bytes as number[]))
  } catch {
    // Two letters that only look like the halves of one.
    return ''
  }
}

function repairedOnce(text: string): string {
  const characters = [...text]
  const bytes = characters.map(byteOf)
  let repaired = ''
  for (let at = 0; at < characters.length; ) {
    const length = lengthBehind(bytes[at])
    const whole = decoded(bytes.slice(at, at + length))
    repaired += whole || characters[at]
    at += whole ? length : 1
  }
  return repaired
}

/** Text that was read by the wrong table once, twice or three times comes back whole: "cafÃ©" is "café". */
export function repairWhatsappUnicode(value: unknown): string {
  let text = value === null || value === undefined ? '' : String(value)
  for (let pass = 0; pass < 3; pass++) text = repairedOnce(text)
  return text
    .normalize('NFC')
    .replace(/\p{Surrogate}|\uFFFD/gu, '')
    .replace(/\r\n?/g, '\n')
}

/** The same for every text that a message carries: a customer's name may have come broken from a sheet. */
export function repairedTexts(value: unknown): unknown {
  if (typeof value === 'string') return repairWhatsappUnicode(value)
  if (Array.isArray(value)) return value.map(repairedTexts)
  return isRecord(value)
    ? Object.fromEntries(Object.entries(value).map(([name, one]) => [name, repairedTexts(one)]))
    : value
}

/** The shop's own words for a message, or the usual ones. */
export const whatsappTemplate = (key: TemplateKey): string =>
  repairWhatsappUnicode(getSetting(`whatsapp_template_${key}`).trim() || usualTexts[key])

/** A message with the values in their places. */
export function renderWhatsappTemplate(key: TemplateKey, values: Readonly<Record<string, string>>): string {
  return whatsappTemplate(key)
    .replace(/\{(\w+)\}/g, (_, name: string) => repairWhatsappUnicode(values[name]))
    .replace(/[ \t]+$/gm, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}
