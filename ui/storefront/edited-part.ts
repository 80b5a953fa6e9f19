import { useMemo } from 'react'
import { useStore } from 'zustand'
import type { Fields } from '../../common/fields'
import type { EditedRecord } from '../shell/kit/record/record'
import { shownOf } from './draft'
import type { OnlineStore, StorePart } from './store'

/** One part of the store as the fields of a record read and write it. */
export function useEditedPart(store: OnlineStore, part: StorePart): EditedRecord {
  const draft = useStore(store.state, state => state[part])
  return useMemo(
    () => ({
      record: shownOf(draft),
      loaded: draft.known,
      edit(change) {
        const before: Fields = shownOf(store.state.getState()[part])
        const after = typeof change === 'function' ? change(before) : change
        for (const [field, value] of Object.entries(after)) if (value !== before[field]) store.edit(part, field, value)
      },
      refusals: [],
    }),
    [store, part, draft],
  )
}
