import { restaurantTables } from '../../database/schema/service'
import { updateRow } from '../../database/write-row'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import type { RestaurantTable } from '../types'

/** To be called before the paper: the answer notes that these guests have their bill, until something comes after it. */
export function billOf({ id, content_revision }: Pick<RestaurantTable, 'id' | 'content_revision'>): () => void {
  const { db } = state
  return () => {
    if (!state.databaseOpen || state.db !== db) return
    quietly('Anotação da conta impressa', () =>
      updateRow(db, restaurantTables, id, { bill_revision: content_revision }),
    )
  }
}
