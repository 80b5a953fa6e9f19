import { documentOf } from '../../common/documents'
import { digitsOf, foldSearchText } from '../../common/text'

/** What somebody is known by; empty where it isn't known. */
export type Signs = { document: string; code: string; name: string; phone: string }

type Told = {
  document?: unknown
  external_code?: unknown
  name?: unknown
  whatsapp?: unknown
  phone?: unknown
}

/** The same for everybody who is written alike. */
export const nameKey = (name: unknown): string => foldSearchText(name).replace(/\s+/g, ' ')

export const signsOf = ({ document, external_code, name, whatsapp, phone }: Told): Signs => ({
  document: documentOf(document),
  code: String(external_code ?? '').trim(),
  name: nameKey(name),
  phone: digitsOf(whatsapp) || digitsOf(phone),
})

type Sign = keyof Signs

/** Without the country, and without the digit that some numbers got in front. */
const phoneDigits = 10
/** A number without its area still has these. */
const leastDigits = 8

export const phoneEnd = (phone: string): string => (phone.length < leastDigits ? '' : phone.slice(-phoneDigits))

const isSame = (sign: Sign, one: Signs, other: Signs): boolean =>
  sign === 'phone'
    ? phoneEnd(one.phone) !== '' && other.phone.endsWith(phoneEnd(one.phone))
    : one[sign] !== '' && one[sign] === other[sign]

const isOther = (sign: Sign, one: Signs, other: Signs): boolean =>
  one[sign] !== '' && other[sign] !== '' && !isSame(sign, one, other)

export type Meant<Person> = {
  /** More than one where nothing tells them apart. */
  people: readonly Person[]
  /** By a document or a code, and not by a name alone. */
  identified: boolean
}

/**
 * Whom these signs mean among people. A family, or a firm and its owner, may share a document: of those who have it, or
 * the code, it is who shares the most, and of equals who has the code. A name means nobody who has another document, code
 * or number: a namesake would get somebody else's debt.
 */
export function meantBy<Person>(
  signs: Signs,
  people: readonly Person[],
  signsOfPerson: (person: Person) => Signs,
): Meant<Person> {
  const all = people.map(person => ({ person, known: signsOfPerson(person) }))
  const shares = (sign: Sign) => (one: { known: Signs }) => isSame(sign, signs, one.known)
  const answer = (found: typeof all, identified = false) => ({ people: found.map(({ person }) => person), identified })

  const identified = all.filter(one => shares('document')(one) || shares('code')(one))
  if (identified.length) {
    const rank = (one: { known: Signs }) =>
      (['document', 'code', 'name'] as const).filter(sign => shares(sign)(one)).length * 2 + Number(shares('code')(one))
    const highest = Math.max(...identified.map(rank))
    return answer(
      identified.filter(one => rank(one) === highest),
      true,
    )
  }
  const possible = all.filter(({ known }) => !isOther('document', signs, known) && !isOther('code', signs, known))
  const namesakes = possible.filter(shares('name'))
  if (!phoneEnd(signs.phone)) return answer(namesakes)
  const reached = possible.filter(shares('phone'))
  const both = reached.filter(shares('name'))
  if (both.length) return answer(both)
  return answer(reached.length ? reached : namesakes.filter(({ known }) => !known.phone))
}

/** The name beside each other sign, the surest first: a family may share a document, and two people a name. */
export const marksOf = ({ document, code, name, phone }: Signs): string[] =>
  [document, code, phoneEnd(phone)].map(sign => sign && `${name} ${sign}`)

/**
 * Whether somebody with their marks is named by another row of a list than the one with these marks: by any mark, unless the
 * surest sign that both have is the same. Of two people with one name or one document, the first would lose what they owe.
 */
export function isAnothers(theirs: readonly string[], marks: readonly string[], ofRows: ReadonlySet<string>): boolean {
  const surest = marks.findIndex((mark, at) => mark && theirs[at])
  const isSame = surest >= 0 && marks[surest] === theirs[surest]
  return !isSame && theirs.some(mark => mark && ofRows.has(mark) && !marks.includes(mark))
}
