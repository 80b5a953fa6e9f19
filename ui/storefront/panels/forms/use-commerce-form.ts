import { useCallback, useMemo, useState } from 'react'
import type { Fields } from '../../../../common/fields'
import type { CommercePath } from '../../../../main/storefront/types'
import { notify } from '../../../shell/kit/notices/notify'
import type { Edit, EditedRecord } from '../../../shell/kit/record/record'
import { useAction, useRequest } from '../../../shell/request'
import { afterSave, type Draft, emptyDraft, isEdited, shownOf, withEdit } from '../../draft'

const whole = (record: Fields): Fields => record

/**
 * A record that the cloud keeps for the store, read when its area is opened and saved whole. What is typed while it is
 * on its way stays, and is saved the next time.
 */
export function useCommerceForm(path: CommercePath, saved: string, sentOf = whole) {
  const read = useRequest('commerce433:request', { path })
  const write = useAction('commerce433:request')
  const [{ answer, draft }, lay] = useState<{ answer?: Fields; draft: Draft }>({ draft: emptyDraft })
  if (read.data && read.data !== answer) lay({ answer: read.data, draft: { known: read.data, edits: {} } })

  const edit = useCallback((change: Edit) => {
    lay(({ answer, draft }) => {
      const changed = Object.entries(typeof change === 'function' ? change(shownOf(draft)) : change)
      return { answer, draft: changed.reduce((next, [field, value]) => withEdit(next, field, value), draft) }
    })
  }, [])
  const fields = useMemo(
    (): EditedRecord => ({ record: shownOf(draft), loaded: draft.known, edit, refusals: [] }),
    [draft, edit],
  )

  async function save() {
    const sent = shownOf(draft)
    const stored = await write({ path, method: 'POST', data: sentOf(sent) })
    if (!stored) return
    lay(({ answer, draft }) => ({ answer, draft: afterSave(draft, sent, stored) }))
    notify(saved)
  }

  return {
    /** Nothing can be edited before. */
    isRead: answer !== undefined,
    fields,
    edited: isEdited(draft),
    alert: write.error || read.error,
    reading: read.busy,
    saving: write.busy,
    reload: read.reload,
    save,
  }
}

export type CommerceForm = ReturnType<typeof useCommerceForm>
