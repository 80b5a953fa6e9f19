import { type ReactNode, useMemo } from 'react'
import { type Fields, listOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { type Edit, type EditedRecord, RecordContext, useRecord } from '../../../shell/kit/record/record'

/** The fields inside belong to a record that lies in the one around, or to one entry of a list in it. */
export function Within({ field, at, children }: { field: string; at?: number; children: ReactNode }) {
  const { record, loaded, edit, refusals } = useRecord()
  const inner = useMemo((): EditedRecord => {
    const partOf = (whole: Fields): Fields =>
      at === undefined ? recordOf(whole[field]) : recordOf(listOf(whole[field])[at])
    const part = partOf(record)
    return {
      record: part,
      // Entries change their places: what stood at this one may have been another.
      loaded: at === undefined ? partOf(loaded) : part,
      edit: (change: Edit) =>
        edit(whole => {
          const before = partOf(whole)
          const after = typeof change === 'function' ? change(before) : { ...before, ...change }
          return { ...whole, [field]: at === undefined ? after : listOf(whole[field]).with(at, after) }
        }),
      refusals,
    }
  }, [record, loaded, edit, refusals, field, at])
  return <RecordContext value={inner}>{children}</RecordContext>
}

/** A list in the record, and what makes another one of it. */
export function useEntries(field: string) {
  const { record, edit } = useRecord()
  return {
    entries: listOf(record[field]),
    change: (to: (entries: Fields[]) => Fields[]) => edit(whole => ({ ...whole, [field]: to(listOf(whole[field])) })),
  }
}
