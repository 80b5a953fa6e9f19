import { createContext, useCallback, useContext, useState } from 'react'
import type { Fields } from '../../../../common/fields'

/** These fields are laid over the record; a function is given the latest one and answers the whole. */
export type Edit = Fields | ((record: Fields) => Fields)

/** Why a record cannot be saved as it stands, and where one puts it right. */
export type Refusal<Part extends string = string> = {
  message: string
  /** The part of the editor. Missing where the refusal names no place. */
  tab?: Part
  /** The name of the control that takes the focus. */
  field?: string
}

/** The record that an editor holds. Every control writes into it, and what the screen shows is read from it alone. */
export type EditedRecord = {
  record: Fields
  /** As it was when the editor opened. */
  loaded: Fields
  edit(change: Edit): void
  refusals: readonly Refusal[]
}

export const RecordContext = createContext<EditedRecord | null>(null)

export const useRecord = (): EditedRecord => useContext(RecordContext)!

type OnTable = Pick<EditedRecord, 'loaded' | 'record'>

/** What is being edited. `lay` puts another record in its place. */
export function useEdited(first: () => OnTable) {
  const [table, lay] = useState(first)
  const edit = useCallback(
    (change: Edit) =>
      lay(table => {
        const record = typeof change === 'function' ? change(table.record) : { ...table.record, ...change }
        return record === table.record ? table : { ...table, record }
      }),
    [],
  )
  return { ...table, edit, lay }
}

export const isChanged = (now: unknown, before: unknown): boolean =>
  now !== before && JSON.stringify(now ?? '') !== JSON.stringify(before ?? '')

/** "1 alteração", "3 alterações"; nothing for none. */
export const changesText = (changes: number): string =>
  changes > 1 ? `${changes} alterações` : changes ? '1 alteração' : ''
