import { textOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import type { Db } from '../../../../main/database/connection'

/** By what a pet is looked up beside its tutor's name, folded. The index keeps it, so that a search folds nothing again. */
export const petText = "pdv_fold(concat_ws(' ', name, species, breed, microchip))"

/** What tutors are told, by which a message is found again. */
export const messageText = "pdv_fold(concat_ws(' ', title, message))"

/** As lists show them: who still comes here first, then by name. */
export const petOrder = 'active DESC, pdv_fold(name), id'

/** Whose name has the word in it. */
export const named = (table: 'customers' | 'customer_pets' | 'users', word: string): string =>
  // Every name is more than nothing: saying so leads to the index that holds customers' names folded.
  `IN (SELECT id FROM ${table} WHERE pdv_fold(name) > '' AND instr(pdv_fold(name), ${word}) > 0)`

/** One condition for each word of a search; `where` says where a word, as "@word0", may stand. */
export function searchFor(query: unknown, where: (word: string) => string) {
  const words = foldSearchText(textOf(query).slice(0, 140)).split(/\s+/).filter(Boolean)
  return {
    conditions: words.map((_, at) => `(${where(`@word${at}`)})`),
    binds: Object.fromEntries(words.map((word, at) => [`word${at}`, word])),
  }
}

/**
 * The same for what is about a tutor and a pet, as `b`: a word may stand in their names, too. Those are only gone through
 * where the other places do not settle it.
 */
export const searchWithNames = (query: unknown, besides: (word: string) => string) =>
  searchFor(
    query,
    word => `${besides(word)} OR b.pet_id ${named('customer_pets', word)} OR b.customer_id ${named('customers', word)}`,
  )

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
