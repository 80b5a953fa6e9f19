/*
 * Turns one frame of a scale into a weight in kilograms or the reason why it has none. decodeFrame
 * picks the reader by the first characters: ESC T for a record of fixed length, STX for a framed
 * body, and otherwise a text line. The profile then narrows what the reader accepts. A weight that
 * was found ends in weighed, which puts the limits on it and rounds it to grams. null means that
 * nothing was recognised, which is not the same as a frame with valid: false.
 */
import type { ReadingStatus, ScaleProtocol } from '../../../common/selling/scale'

/** One frame of a scale: a weight in kilograms, or why it has none. */
export type DecodedFrame =
  | {
      valid: true
      weight: number
      /** What the frame itself says; null when it says nothing. */
      explicitStable: boolean | null
      tare: number | null
      protocol: ScaleProtocol
      status: 'reading' | 'unstable'
    }
  | { valid: false; weight: null; stable: false; status: Trouble; protocol: ScaleProtocol }

type Trouble = Extract<ReadingStatus, 'unstable' | 'negative' | 'zeroing' | 'overload'>

export const STX = '\x02'
export const ETX = '\x03'
export const ESC = '\x1b'

/** A record of this length for each of its kinds, and where the weight stands in it. */
export const escRecords: Record<string, { length: number; weightAt: number }> = {
  2: { length: 56, weightAt: 18 },
  3: { length: 70, weightAt: 32 },
  4: { length: 80, weightAt: 42 },
}

/** Heavier than anything that a shop weighs. */
const mostKilos = 10_000
/**
 * urano_pop stands in both lists, so neither a framed body nor a text line gives it a weight: only
 * the ESC record does.
 */
const framedOnly = ['prix_8217', 'prix_3_plus', 'urano_std', 'urano_pop']
const unframedOnly = ['ascii', 'urano_pop']

export type DecodeOptions = { profile?: string; integerDecimals?: number }

/** Reads a whole frame as the profile's scales send it. Whatever is no such frame gives nothing. */
export function decodeFrame(
  frame: Uint8Array | string,
  { profile = 'auto', integerDecimals = 3 }: DecodeOptions = {},
): DecodedFrame | null {
  // latin1 makes one character of each byte, so the lengths and offsets below count bytes.
  const text = typeof frame === 'string' ? frame : Buffer.from(frame).toString('latin1')
  if (!text || text.length > 256) return null
  if (text.startsWith(`${ESC}T`)) return escRecord(text, profile)
  if (text.startsWith(STX)) return framed(text, profile)
  return line(text.replace(/[\r\n]+$/, '').trim(), profile, integerDecimals)
}

function escRecord(text: string, profile: string): DecodedFrame | null {
  if (profile !== 'auto' && profile !== 'urano_pop') return null
  const record = escRecords[text[2] ?? '']
  if (!record || text.length !== record.length) return null
  if (!text.startsWith(`${ESC}B${ESC}N0`, 3) || !text.endsWith(`${ESC}P1`)) return null
  const { weightAt } = record
  const figure = text.slice(weightAt, weightAt + 6).trim()
  if (!/^\d{1,2}\.\d{3}$/.test(figure) || text.slice(weightAt + 6, weightAt + 8) !== 'kg') return null
  return weighed(Number(figure), 'urano_pop', null)
}

function framed(text: string, profile: string): DecodedFrame | null {
  const end = text.at(-1)!
  const byEtx = end === ETX
  if (text.length < 2 || !(byEtx || end === '\r' || end === '\n')) return null
  const content = text.slice(1, -1)
  const body = content.trim()
  // Six or seven blanks are a stable zero for this profile; they are matched in content, since
  // trim has emptied body.
  if (profile === 'urano_std' && byEtx && /^ {6,7}$/.test(content)) return weighed(0, 'p05b', true)
  if (unframedOnly.includes(profile)) return null
  if (/^[+\- ]?[INSCOU, .]{4,9}$/.test(body) && /[A-Z]/.test(body)) {
    if (body.includes('I')) return trouble('unstable', 'framed')
    if (body.includes('N')) return trouble('negative', 'framed')
    return trouble(body.includes('C') ? 'zeroing' : 'overload', 'framed')
  }
  // "01250" carries no decimal mark and means 1.25 kg; with another end than ETX it matches
  // nothing below either.
  if (byEtx && /^\d{5}$/.test(body)) return weighed(Number(body) / 1000, 'p05a', true)
  const [, figure, mark, tare] = /^([+-]?\s*\d{1,3}([.,])\d{3})(?:\s+(\d{1,3}\.\d{3}))?$/.exec(body) ?? []
  if (!figure) return null
  // "12.345" is p05b and "12,345" is p07 when ETX ends them; after a line end both are p06.
  const protocol = !byEtx ? 'p06' : mark === ',' ? 'p07' : 'p05b'
  return weighed(numberIn(figure), protocol, true, tare ? Number(tare) : null)
}

const withUnit =
  /^(?:(ST|US|OL|STABLE|UNSTABLE)\s*[,;:]?\s*)?(?:(?:GS|NT|GN)\s*[,;:]?\s*)?([+-]?\s*\d{1,6}(?:[.,]\d{1,6})?)\s*(kg|g|mg)$/i
const parts: Record<string, number> = { kg: 1, g: 1000, mg: 1_000_000 }

function line(body: string, profile: string, integerDecimals: number): DecodedFrame | null {
  // One blank says as much as many, and hundreds would be tried in every way.
  const [, said = '', figure, unit] = withUnit.exec(body.replace(/\s+/g, ' ')) ?? []
  if (figure && unit) {
    const flag = said.toUpperCase()
    // Comes before the profile is looked at, so an overload line is told even for profiles whose
    // text weights are refused.
    if (flag === 'OL') return trouble('overload', 'ascii')
    if (framedOnly.includes(profile)) return null
    // "ST" gives true, "US" and "UNSTABLE" give false, no flag gives null. 1500 g is divided by
    // 1000 to 1.5.
    return weighed(numberIn(figure) / parts[unit.toLowerCase()]!, 'ascii', flag ? !flag.startsWith('U') : null)
  }
  if (profile !== 'generic' || !/^[+-]?\d{1,8}(?:[.,]\d{1,6})?$/.test(body)) return null
  // A bare "1250" with 3 decimals is 1.25; a figure with its own mark is taken as it stands.
  const places = /[.,]/.test(body) ? 0 : Math.min(6, Math.max(0, integerDecimals))
  return weighed(numberIn(body) / 10 ** places, 'numeric', null)
}

const numberIn = (figure: string): number => Number(figure.replace(/\s/g, '').replace(',', '.'))

function weighed(
  kilos: number,
  protocol: ScaleProtocol,
  explicitStable: boolean | null,
  tare: number | null = null,
): DecodedFrame {
  // The negation catches NaN as well, which "greater than" would let through.
  if (!(kilos <= mostKilos)) return trouble('overload', protocol)
  if (kilos < 0) return trouble('negative', protocol)
  // A frame that says nothing of stability is a reading too; explicitStable keeps the null that
  // tells the difference.
  const status = explicitStable === false ? 'unstable' : 'reading'
  // Grams are rounded as they were written: a computer's 1.0005 lies a hair below its half.
  const weight = Math.round(Number((kilos * 1000).toFixed(6))) / 1000 + 0
  return { valid: true, weight, explicitStable, tare, protocol, status }
}

const trouble = (status: Trouble, protocol: ScaleProtocol): DecodedFrame => ({
  ...{ valid: false, weight: null, stable: false },
  ...{ status, protocol },
})
