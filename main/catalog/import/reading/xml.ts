const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }

const unescapeXml = (text: string): string =>
  text.includes('&')
    ? text.replace(/&(?:#x([0-9a-f]+)|#(\d+)|(\w+));/gi, (whole, hex, decimal, name) => {
        const code = hex ? Number.parseInt(hex, 16) : Number(decimal)
        return name ? (entities[name] ?? whole) : code <= 0x10ffff ? String.fromCodePoint(code) : ''
      })
    : text

const attributes = new Map<string, RegExp>()

/** The value of an attribute as nearly every program writes it: much quicker where there are millions. */
export function plainAttribute(tag: string, opening: ` ${string}="`): string | undefined {
  const at = tag.indexOf(opening)
  if (at >= 0) return tag.slice(at + opening.length, tag.indexOf('"', at + opening.length))
  return /['\n\r\t]/.test(tag) ? attribute(tag, opening.slice(1, -2)) : undefined
}

/** The value of an attribute in a tag's text. */
export function attribute(tag: string, name: string): string | undefined {
  let pattern = attributes.get(name)
  if (!pattern) {
    pattern = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`)
    attributes.set(name, pattern)
  }
  const found = pattern.exec(tag)
  return found ? unescapeXml(found[1] ?? found[2]!) : undefined
}

export type XmlListener = {
  /** `tag` is the whole text between the brackets, for `attribute`. */
  open(name: string, tag: string): void
  close(name: string): void
  text?(text: string): void
}

/** No cell holds as much. */
const longestPiece = 1_000_000

/**
 * Tells the tags and texts of a document that comes in pieces. Names come without their prefix, which every program
 * that writes spreadsheets chooses for itself.
 */
export class XmlReader {
  #rest = ''

  constructor(private readonly listener: XmlListener) {}

  write(piece: string): void {
    const text = this.#rest + piece
    const { listener } = this
    let at = 0
    for (;;) {
      const start = text.indexOf('<', at)
      const end = start < 0 ? -1 : endOfTag(text, start)
      if (end < 0) break
      if (start > at) listener.text?.(unescapeXml(text.slice(at, start)))
      at = end + 1
      const first = text[start + 1]
      if (first === '!') {
        if (text.startsWith('<![CDATA[', start)) listener.text?.(text.slice(start + 9, end - 2))
      } else if (first === '/') listener.close(localName(text, start + 2, end))
      else if (first !== '?') {
        const empty = text[end - 1] === '/'
        const tag = text.slice(start + 1, empty ? end - 1 : end)
        const name = localName(tag, 0, tag.length)
        listener.open(name, tag)
        if (empty) listener.close(name)
      }
    }
    this.#rest = text.slice(at)
    if (this.#rest.length > longestPiece) throw new Error('A tag or text without an end.')
  }
}

const specialParts = [
  { opening: '<!--', closing: '-->' },
  { opening: '<![CDATA[', closing: ']]>' },
]

function endOfTag(text: string, start: number): number {
  const special = text[start + 1] === '!' && specialParts.find(({ opening }) => text.startsWith(opening, start))
  if (special) {
    const end = text.indexOf(special.closing, start + special.opening.length)
    return end < 0 ? -1 : end + 2
  }
  for (let at = start + 1; at < text.length; at++) {
    const sign = text[at]!
    if (sign === '>') return at
    if (sign !== '"' && sign !== "'") continue
    // Within a value it means nothing.
    at = text.indexOf(sign, at + 1)
    if (at < 0) return -1
  }
  return -1
}

function localName(text: string, start: number, end: number): string {
  let last = start
  let from = start
  for (; last < end; last++) {
    const code = text.charCodeAt(last)
    if (code <= 32 || code === 47) break
    if (code === 58) from = last + 1
  }
  return text.slice(from, last)
}
