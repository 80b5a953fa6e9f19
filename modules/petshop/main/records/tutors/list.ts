import { type Fields, textOf } from '../../../../../common/fields'
import { foldSearchText } from '../../../../../common/text'
import type { CustomerRow } from '../../../../../main/customers/save'
import { bareNumbers, numberSought, searchedText } from '../../../../../main/customers/schema'
import { statement } from '../../../../../main/database/statements'
import type { Page } from '../../../../../main/frame/paging'
import { state } from '../../../../../main/frame/state'
import { isKept } from '../../frame/kept'
import { pageOfFound } from '../../frame/pages'
import { type Consent, consentColumns } from './consents'

export type TutorListRow = CustomerRow & Consent & { pet_count: number; pet_names: string | null }

/** Customers who brought an animal. Every word of the search stands somewhere in their names and numbers. */
export function listTutors(request: Fields = {}): Page<TutorListRow> {
  const text = foldSearchText(request.query).slice(0, 140).trim()
  const digits = numberSought(text)
  const words = text ? text.split(/\s+/) : []
  const status = textOf(request.status)
  const conditions = [
    isKept(),
    // The plus keeps to the customers' order, in which their index has everything that is asked here.
    `+id IN (SELECT customer_id FROM customer_pets WHERE ${isKept()})`,
    status === 'active' && 'COALESCE(active, 1) <> 0',
    status === 'inactive' && 'active = 0',
    words.length > 0 &&
      `(${words.map(() => `instr(${searchedText}, ?) > 0`).join(' AND ')}
        ${digits && `OR instr(${bareNumbers}, ?) > 0`})`,
  ].filter(Boolean)
  const ids = statement<number, string[]>(
    state.db,
    `SELECT id FROM customers WHERE ${conditions.join(' AND ')} ORDER BY pdv_fold(name), id`,
  )
    .pluck()
    .all(...words, ...(digits ? [digits] : [])) as number[]
  // With this plus they are looked up by their tutor, not among all active pets.
  const pets = `FROM customer_pets WHERE customer_id = c.id AND +active = 1 AND ${isKept()}`
  return pageOfFound(
    ids,
    request,
    `SELECT c.*, (SELECT COUNT(*) ${pets}) AS pet_count, (SELECT group_concat(name, ', ') ${pets}) AS pet_names,
       ${consentColumns('c.id')}
     FROM json_each(?) found JOIN customers c ON c.id = found.value`,
  )
}
