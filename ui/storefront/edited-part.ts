import { useMemo } from 'react'
import { useStore } from 'zustand'
import type { Fields } from '../../common/fields'
import type { EditedRecord } from '../shell/kit/record/record'
import { shownOf } from './draft'
import type { OnlineStore, StorePart } from './store'

/** One part of the store as the fields of a record read and write it. `usual` is what holds where nobody has decided. */
export function useEditedPart(store: OnlineStore, part: StorePart, usual: Fields): EditedRecord {
  const draft = useStore(store.state, state => state[part])
  return useMemo(() => {
    const whole = () => ({ ...usual, ...shownOf(store.state.getState()[part]) })
    return {
      record: { ...usual, ...shownOf(draft) },
      loaded: { ...usual, ...draft.known },
      edit(change) {
        const before: Fields = whole()
        const after = typeof change === 'function' ? change(before) : change
        for (const [field, value] of Object.entries(after)) if (value !== before[field]) store.edit(part, field, value)
      },
      refusals: [],
    }
  }, [store, part, draft, usual])
}
