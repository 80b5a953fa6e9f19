import type { Fields } from '../../../../common/fields'
import { isChanged } from '../../../../ui/shell/kit/record/record'

/** What was touched of a record here: others may change the rest meanwhile. */
export const changesIn = (loaded: Fields, record: Fields): Fields =>
  Object.fromEntries(
    Object.keys(loaded).flatMap(name => (isChanged(record[name], loaded[name]) ? [[name, record[name]]] : [])),
  )
