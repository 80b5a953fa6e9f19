import { documentOf } from '../../../common/documents'
import { type Fields, textOf } from '../../../common/fields'
import { digitsOf } from '../../../common/text'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** A number without its country, as people give it to each other. */
export function phoneKey(value: unknown): string {
  const digits = digitsOf(value)
  return digits.startsWith('55') && [12, 13].includes(digits.length) ? digits.slice(2) : digits
}

type Person = { id: number; document: string; phone: string; whatsapp: string; deleted_at: string | null }

const pageSize = 1000

/** Who of the shop's customers somebody at its online store is: deleted ones too, so that none of them comes back. */
export class ShopCustomers {
  readonly #documents = new Map<string, Person[]>()
  readonly #phones = new Map<string, Person[]>()

  static *read(): Generator<void, ShopCustomers> {
    const customers = new ShopCustomers()
    for (let after = 0; ; ) {
      const people = statement<Person>(
        state.db,
        'SELECT id, document, phone, whatsapp, deleted_at FROM customers WHERE id > ? ORDER BY id LIMIT ?',
      ).all(after, pageSize)
      if (!people.length) return customers
      for (const person of people) customers.add(person)
      after = people.at(-1)!.id
      yield
    }
  }

  add(person: Person): void {
    const document = documentOf(person.document)
    if (document) put(this.#documents, document, person)
    for (const phone of new Set([phoneKey(person.phone), phoneKey(person.whatsapp)]))
      if (phone) put(this.#phones, phone, person)
  }

  /** By document, else by phone. A number that several share, or somebody with another document, says nothing. */
  find(registered: Fields): number | undefined {
    const document = documentOf(registered.document)
    const holders = this.#documents.get(document)
    if (holders) return onlyOne(holders)
    const phone = phoneKey(
      textOf(registered.phone_normalized) || textOf(registered.whatsapp) || textOf(registered.phone),
    )
    if (phone.length < 10) return undefined
    const possible = this.#phones.get(phone) ?? []
    return onlyOne(possible.filter(person => !document || !documentOf(person.document)))
  }
}

function put(index: Map<string, Person[]>, key: string, person: Person): void {
  const known = index.get(key)
  if (known) known.push(person)
  else index.set(key, [person])
}

/** Of two records of one person, the shop has deleted the other one. */
function onlyOne(people: readonly Person[]): number | undefined {
  const kept = people.filter(({ deleted_at }) => !deleted_at)
  const [meant, ...others] = kept.length ? kept : people
  return others.length ? undefined : meant?.id
}
