export const noInvoice = 'O arquivo selecionado não contém uma NF-e válida.'

type Tag = { start: number; end: number; empty: boolean }
type Tags = { opened: Tag[]; closed: Tag[] }

// No name is longer, so that a text of nothing but letters takes no time either.
const tagName = /(\/?)(?:[a-z_][\w.-]{0,30}:)?([a-z_][\w-]{0,40})(?![\w:-])/iy

/** The tax office takes no file with half as many. What has more would only keep the till waiting. */
const mostTags = 300_000

/** Where every element begins and ends, noted in one walk: searching an end from each beginning takes minutes on a bad file. */
function tagsOf(xml: string): Map<string, Tags> {
  const tags = new Map<string, Tags>()
  let end = -1
  let count = 0
  for (let start = xml.indexOf('<'); start >= 0; start = xml.indexOf('<', start + 1)) {
    if (end < start) end = xml.indexOf('>', start)
    if (end < 0) break
    if (++count > mostTags) throw new Error(noInvoice)
    tagName.lastIndex = start + 1
    const [, slash, written] = tagName.exec(xml) ?? []
    if (!written) continue
    const name = written.toLowerCase()
    const known = tags.get(name) ?? { opened: [], closed: [] }
    tags.set(name, known)
    known[slash ? 'closed' : 'opened'].push({ start, end: end + 1, empty: xml[end - 1] === '/' })
  }
  return tags
}

const keys = new Map<string, string>()

/** An element's name in small letters; an invoice asks for the same hundred names again with every line. */
function keyOf(name: string): string {
  const known = keys.get(name)
  if (known !== undefined) return known
  const key = name.toLowerCase()
  keys.set(name, key)
  return key
}

/** The first tag that begins at a place or after it. */
function firstFrom(tags: readonly Tag[], place: number): Tag | undefined {
  let [low, high] = [0, tags.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (tags[middle]!.start < place) low = middle + 1
    else high = middle
  }
  return tags[low]
}

/**
 * A piece of an XML text in which elements are found by name, whatever their prefix, their letter case and the depth at
 * which they lie. Suppliers' files differ in all three, and some are no proper XML.
 */
export class XmlPiece {
  readonly #xml: string
  readonly #tags: Map<string, Tags>
  readonly #from: number
  readonly #to: number

  constructor(xml: string, within?: { tags: Map<string, Tags>; from: number; to: number }) {
    this.#xml = xml
    this.#tags = within?.tags ?? tagsOf(xml)
    this.#from = within?.from ?? 0
    this.#to = within?.to ?? xml.length
  }

  /** How often a name is opened in the whole text, whether it is closed or not. */
  openings(name: string): number {
    return this.#tags.get(keyOf(name))?.opened.length ?? 0
  }

  /** The piece's own opening tag, with its attributes. */
  get tag(): string {
    return this.#xml.slice(this.#from, this.#xml.indexOf('>', this.#from) + 1)
  }

  /** Every closed element of a name, tags included. One within another of its name is not told apart. */
  elements(name: string): XmlPiece[] {
    const found: XmlPiece[] = []
    for (let from = this.#from; ; ) {
      const element = this.#elementFrom(name, from)
      if (!element) return found
      found.push(element)
      from = element.#to
    }
  }

  element(name: string): XmlPiece | null {
    return this.#elementFrom(name, this.#from)
  }

  /** What the first element of a name says; empty where there is none. */
  text(name: string): string {
    const tags = this.#tags.get(keyOf(name))
    const opening = tags && this.#within(firstFrom(tags.opened, this.#from))
    const closing = opening && !opening.empty && this.#within(firstFrom(tags.closed, opening.end))
    return closing ? decodeXmlText(this.#xml.slice(opening.end, closing.start)) : ''
  }

  #elementFrom(name: string, from: number): XmlPiece | null {
    const tags = this.#tags.get(keyOf(name))
    const opening = tags && this.#within(firstFrom(tags.opened, from))
    const closing = opening?.empty ? opening : opening && this.#within(firstFrom(tags.closed, opening.end))
    return opening && closing
      ? new XmlPiece(this.#xml, { tags: this.#tags, from: opening.start, to: closing.end })
      : null
  }

  #within(tag: Tag | undefined): Tag | undefined {
    return tag && tag.end <= this.#to ? tag : undefined
  }
}

const named: Record<string, string> = { lt: '<', gt: '>', quot: '"', apos: "'" }

/** The text behind its references. The ampersand comes last, so that what was escaped twice is read once. */
function decodeXmlText(text: string): string {
  if (!/[&<]/.test(text)) return text.trim()
  return withoutCdata(text)
    .replace(/&#x([0-9a-f]{1,8});/gi, (_, code) => character(Number.parseInt(code, 16)))
    .replace(/&#(\d{1,10});/g, (_, code) => character(Number(code)))
    .replace(/&(lt|gt|quot|apos);/gi, (_, name) => named[name.toLowerCase()]!)
    .replace(/&amp;/gi, '&')
    .trim()
}

function character(code: number): string {
  if (code > 0x10ffff) throw new Error('A NF-e contém um caractere inválido. Peça o arquivo novamente ao fornecedor.')
  return String.fromCodePoint(code)
}

function withoutCdata(text: string): string {
  const [opening, closing] = ['<![CDATA[', ']]>']
  let plain = ''
  for (let at = 0; ; ) {
    const start = text.indexOf(opening, at)
    const end = start < 0 ? -1 : text.indexOf(closing, start)
    if (end < 0) return plain + text.slice(at)
    plain += text.slice(at, start) + text.slice(start + opening.length, end)
    at = end + closing.length
  }
}
