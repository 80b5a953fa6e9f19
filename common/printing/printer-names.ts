/*
 * How printers are told apart: by what stands in their name, display name and driver. Whoever needs to recognise one
 * asks here, so that layout, conversion, discovery and settings agree.
 */

/** A hyphen, an underscore, a blank or nothing. */
const sep = '[-_ ]?'
const named = (...patterns: string[]): RegExp => new RegExp(patterns.join('|'), 'i')

export const printers = {
  pmf: named('engworks', '(?<![a-z0-9])p[. _-]?m[. _-]?f(?![a-z0-9])'),
  textOnly: named('generic.*text', 'text\\s*only', 'somente\\s*texto'),
  epsonTmT81: named(`\\btm${sep}t81`, '\\bm226e\\b'),
  epson: named('epson', `tm${sep}[tmup]?\\d`),
  leopardo: named('leopardo', 'promax', 'a7\\s*(pro|\\+)'),
  aiyin: named('aiyin', 'ayin'),
  kapbom: named('kapbom'),
  wkdv: named(`wkdv${sep}8360`, `8360${sep}pre`),
  taTp610l: named(`\\b(ta${sep})?tp${sep}610l\\b`),
  mp2500: named(`mp${sep}2500`),
  mp4200: named(`\\bmp${sep}4200(${sep}(th|adv|hs))?\\b`),
  i9: named('\\bi9\\b'),
  /** Programs that call themselves printers: what goes to them is no paper. */
  virtual: named(
    'microsoft\\s*print\\s*to\\s*pdf',
    'microsoft\\s*xps\\s*document',
    'onenote',
    'fax',
    'anydesk',
    'teamviewer',
    'pdfcreator',
    '(cute|foxit|adobe)\\s*pdf',
    'document\\s*writer',
  ),
} satisfies Record<string, RegExp>

/** The width of the roll that a name tells, or nothing. */
export function paperInName(name: string): '58' | '80' | undefined {
  if (named('(?<!\\d)58(?!\\d)', `(pos|xp)${sep}58`).test(name)) return '58'
  if (named('(?<!\\d)80(?!\\d)', `(pos|xp)${sep}80`).test(name) || printers.wkdv.test(name)) return '80'
  return undefined
}

/** Two names with one key are one printer: accents, signs and capitals differ between the lists of a system. */
export const printerKey = (name: unknown): string =>
  String(name ?? '')
    .normalize('NFD')
    .toLocaleLowerCase('pt-BR')
    .replace(/[^a-z0-9]/g, '')
