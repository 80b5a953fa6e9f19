import { useCallback, useEffect, useMemo, useState } from 'react'
import { useStore } from 'zustand'
import type { Fields } from '../../../../common/fields'
import type { CommercePath } from '../../../../main/storefront/types'
import { notify } from '../../../shell/kit/notices/notify'
import type { Edit, EditedRecord } from '../../../shell/kit/record/record'
import { type RequestState, useAction, useRequest } from '../../../shell/request'
import { type Draft, emptyDraft, isUnsaved, notSaved, saved, sending, shownOf, withEdit } from '../../draft'
import { useOnlineStore } from '../../store'

const whole = (record: Fields): Fields => record

/** A record that the cloud keeps for the store, read when its area is opened and saved whole. */
export function useCommerceForm(path: CommercePath, done: string, sentOf = whole) {
  const read = useRequest('commerce433:request', { path })
  const write = useAction('commerce433:request')
  return useSavedForm(path, read, write, record => write({ path, method: 'POST', data: sentOf(record) }), done)
}

/**
 * A form over a record that was read. `store` gets the whole of it and what was edited, and answers with how it stands
 * then, or with nothing when that failed. What is typed while it is on its way stays, and is saved the next time; so does
 * what was typed when somebody left for another area.
 */
export function useSavedForm(
  name: string,
  read: RequestState<Fields>,
  write: { busy: boolean; error: string },
  store: (record: Fields, edits: Fields) => Promise<Fields | undefined>,
  done: string,
) {
  const { state, changeArea } = useOnlineStore()
  const draft = useStore(state, ({ areas }) => areas[name]) ?? emptyDraft
  const change = useCallback((to: (draft: Draft) => Draft) => changeArea(name, to), [changeArea, name])
  const [isRead, setRead] = useState(false)
  const { data } = read
  useEffect(() => {
    if (!data) return
    change(draft => ({ ...draft, known: data }))
    setRead(true)
  }, [data, change])

  const edit = useCallback(
    (edited: Edit) =>
      change(draft => {
        const fields = Object.entries(typeof edited === 'function' ? edited(shownOf(draft)) : edited)
        return fields.reduce((next, [field, value]) => withEdit(next, field, value), draft)
      }),
    [change],
  )
  const fields = useMemo(
    (): EditedRecord => ({ record: shownOf(draft), loaded: draft.known, edit, refusals: [] }),
    [draft, edit],
  )

  async function save() {
    const next = sending(draft)
    change(sending)
    const stored = await store(shownOf(next), next.sent)
    change(draft => (stored ? saved(draft, stored) : notSaved(draft)))
    if (stored) notify(done)
  }

  return {
    /** Nothing can be edited before. */
    isRead,
    fields,
    edited: isUnsaved(draft),
    alert: write.error || read.error,
    reading: read.busy,
    saving: write.busy,
    reload: read.reload,
    save,
  }
}

export type CommerceForm = ReturnType<typeof useSavedForm>
