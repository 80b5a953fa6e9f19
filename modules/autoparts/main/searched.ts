import { foldSearchText } from '../../../common/text'
import { holdsTerm } from '../../../main/database/holds-term'
import { plateOf } from '../common/plate'
import { shortText } from '../common/values'
import { storedPlate } from './counter/garage/stored-plate'

/** A condition for what somebody types into a search: words of these columns, or a plate with its dash or without. */
export function searched(query: unknown, plate: string, ...columns: string[]) {
  const typed = shortText(query, 140)
  const term = foldSearchText(typed)
  if (!term) return { condition: '', values: {} }
  return {
    condition: `(${holdsTerm(...columns, plate)} OR (@bare <> '' AND instr(${storedPlate(plate)}, @bare) > 0))`,
    values: { term, bare: plateOf(typed) },
  }
}
