/** A string is taken up to this many characters, an escape counted as one. Only damage makes longer ones. */
const longest = 500

/**
 * The texts in a piece of a PDF file as they follow each other there, first those in parentheses, then those in hexadecimal
 * digits. In between it yields nothing, so that a long search can be interrupted.
 */
export function* pdfStrings(piece: Buffer): Generator<string | undefined> {
  if (!isText(piece)) return
  const text = piece.toString('latin1').replace(ofTheDocument, ' ')
  let escapes = 0
  /** Where the string may have begun that the next closing mark ends. */
  let starts: { at: number; count: number }[] = []
  for (const { 0: mark, index } of text.matchAll(/\\[^\r\n]|[()\\]/g)) {
    yield
    while (starts[0] && index - escapes - starts[0].count > longest) starts.shift()
    if (mark.length === 2) escapes++
    const at = index + mark.length
    if (mark.endsWith('(')) starts.push({ at, count: at - escapes })
    else if (mark.length === 1) {
      const start = mark === ')' && starts[0]
      if (start && index - escapes - start.count >= 2) yield unescaped(text.slice(start.at, index))
      starts = []
    }
  }
  for (const [, digits] of text.matchAll(/<([0-9a-f]{8,1000})>/gi)) {
    const bytes = Buffer.from(digits!, 'hex')
    if (bytes.readUInt16BE() !== 0xfeff) yield bytes.toString('latin1')
    else if (bytes.length % 2 === 0) yield bytes.subarray(2).swap16().toString('utf16le')
  }
}

/** What belongs to a name tells about the document: its program, its author, its number. None of it is on a page. */
const ofTheDocument = /\/\w+\s*(?:\([^()]*(?:\([^()]*\)[^()]*)*\)|<[0-9a-f]*>|\[[^[\]/]*\])/gi

/** Pictures and fonts hold parentheses as well, with noise between them. */
function isText(piece: Buffer): boolean {
  const sample = piece.subarray(0, 4096)
  const signs = sample.filter(byte => byte === 0 || (byte >= 9 && byte <= 13) || (byte >= 32 && byte <= 126))
  return signs.length >= sample.length * 0.75
}

const controls: Record<string, string> = { n: '\n', r: '\r', t: '\t', b: '\b', f: '\f' }

function unescaped(literal: string): string {
  return literal
    .replace(/\\(?:([0-7]{1,3})|([nrtbf()\\]))/g, (_, octal?: string, sign = '') =>
      octal ? String.fromCharCode(Number.parseInt(octal, 8)) : (controls[sign] ?? sign),
    )
    .replace(/[^\t\n\r\x20-\x7e\xa0-\xff]/g, ' ')
}
