import { textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import type { Db } from '../../../../main/database/connection'
import { statement } from '../../../../main/database/statements'
import { onePage, type Page, type PageRequest } from '../../../../main/frame/paging'
import { state } from '../../../../main/frame/state'

/** By what a pet is looked up beside its tutor's name, folded. The index keeps it, so that a search folds nothing again. */
export const petText = "pdv_fold(concat_ws(' ', name, species, breed, microchip))"

/** What tutors are told, by which a message is found again. */
export const messageText = "pdv_fold(concat_ws(' ', title, message))"

/** As lists show them: who still comes here first, then by name. */
export const petOrder = 'active DESC, pdv_fold(name), id'

export const isKept = (alias = '') => `COALESCE(${alias}deleted_at, '') = ''`

/** Whose name has the word in it. */
export const named = (table: 'customers' | 'customer_pets' | 'users', word: string): string =>
  // Every name is more than nothing: saying so leads to the index that holds customers' names folded.
  `IN (SELECT id FROM ${table} WHERE pdv_fold(name) > '' AND instr(pdv_fold(name), ${word}) > 0)`

/**
 * Every word of a search stands in the name of the tutor or the pet, or where the list looks besides: at `@word0`. It looks
 * there first, for the names are only gone through where that does not settle it.
 */
export function searchIn(query: unknown, besides: (word: string) => string) {
  const words = foldSearchText(textOf(query).slice(0, 140)).split(/\s+/).filter(Boolean)
  return {
    conditions: words.map(
      (_, at) => `(${besides(`@word${at}`)} OR b.pet_id ${named('customer_pets', `@word${at}`)}
        OR b.customer_id ${named('customers', `@word${at}`)})`,
    ),
    binds: Object.fromEntries(words.map((word, at) => [`word${at}`, word])),
  }
}

/** Pets, appointments and messages are searched, sorted and summed up in indexes that have all of that. */
export function installPetSearch(db: Db): void {
  db.exec(
    `CREATE INDEX IF NOT EXISTS customer_pets_search
     ON customer_pets (${petOrder}, ${petText}, customer_id, species, deleted_at)`,
  )
  db.exec(
    `CREATE INDEX IF NOT EXISTS petshop_appointments_search ON petshop_appointments
     (starts_at, id, pdv_fold(service_name), customer_id, pet_id, professional_id, status, deleted_at,
       service_name, professional_name, total)`,
  )
  db.exec(
    `CREATE INDEX IF NOT EXISTS petshop_notifications_search ON petshop_notifications
     (created_at, id, ${messageText}, customer_id, pet_id, status, channel, event_code)`,
  )
}

const leastRows = 5

/** A page of this module's lists. */
export const petshopPage = <Row>(
  total: number,
  request: PageRequest,
  read: (limit: number, offset: number) => Row[],
): Page<Row> => onePage(total, request, read, leastRows)

/** A page of records that were found and sorted already. The query gives each its place as `found.key`. */
export const pageOfFound = <Row>(ids: readonly number[], request: PageRequest, query: string): Page<Row> =>
  petshopPage(ids.length, request, (limit, offset) =>
    statement<Row>(state.db, `${query} ORDER BY found.key`).all(JSON.stringify(ids.slice(offset, offset + limit))),
  )
