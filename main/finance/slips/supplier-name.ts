const collapsed = (text: string): string => text.replace(/\s+/g, ' ').trim()

/** A supplier as the slip prints him: without the label before and the document after his name. */
const cleaned = (text: string): string =>
  collapsed(
    text
      .replace(/^(?:cedente|benefici[aá]rio|sacado\/avalista|pagador)\s*(?:[:.-]\s*)?/i, '')
      .replace(/\s(?:CNPJ|CPF).*$/is, ''),
  ).slice(0, 180)

const holdsWord = (text: string): boolean => /[A-Za-zÀ-ÿ]{3}/.test(text)

/** The name after its label or, where the form has it so, below. */
function labelledName(text: string): string {
  const lines = text
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean)
  for (const [at, line] of lines.entries()) {
    if (!/^(?:cedente|benefici[aá]rio)\b/i.test(line)) continue
    const beside = cleaned(line)
    if (holdsWord(beside) && !/^(?:cedente|benefici[aá]rio)$/i.test(beside)) return beside
    const below = cleaned(lines[at + 1] ?? '')
    if (holdsWord(below) && !/^\d/.test(below)) return below
  }
  return ''
}

/** How a company's name ends; of "S/A" a camera makes several things. */
const legalForm = /\s(?:LTDA|EIRELI|S\s*(?:[/.]\s*A|IA|A)\.?)(?![A-Za-z0-9_])/gi
const upToSixWords = /(?<![A-Za-z0-9_])[A-Za-zÀ-ÿ][A-Za-zÀ-ÿ0-9&.'-]+(?:\s+[A-Za-zÀ-ÿ0-9&.'/-]+){0,5}\s*$/
const longestName = 180

function companyName(text: string, ownName: string): string {
  const own = ownName.trim().toLowerCase()
  let from = 0
  for (const form of text.matchAll(legalForm)) {
    const before = text.slice(Math.max(from, form.index - longestName), form.index)
    from = form.index + form[0].length
    const words = upToSixWords.exec(before)
    if (!words) continue
    const name = cleaned(words[0] + form[0])
      .replace(/^.*\bbanc[aá]rio\s/i, '')
      .replace(/\s*S\s*(?:[/.]\s*A|IA|A)\.?$/i, ' S/A')
    const foreign = !own || !name.toLowerCase().includes(own)
    if (name.length >= 6 && !/\bbanco\b/i.test(name) && foreign) return name
  }
  return ''
}

/** Who is to be paid; never the shop itself, unless the slip says so. */
export const supplierFromText = (text: string, ownName: string): string =>
  labelledName(text) || companyName(text, ownName)
