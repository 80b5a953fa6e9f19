/*
 * Holds the state behind the reminders screen: the list, the page, the chosen row and the three
 * changes. Rows come from the last request until a change answers with a newer list, which then
 * stands in front of it until the next reading. Page and choice are worked out from those rows at
 * each drawing, so they follow whatever list is in force.
 */
import { useEffect, useState } from 'react'
import { useLinkedRow } from '../../access/team/use-linked-row'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { usePageEvent } from '../../shell/page-events'
import { useRequest } from '../../shell/request'
import { useRun } from '../../shell/use-run'
import type { Reminder } from './words'

const pageSize = 20

/** The shop's tasks, a page at a time, and the one that stands beside them. */
export function useReminders() {
  const [withDone, showDone] = useState(false)
  const found = useRequest('reminders:list', { includeCompleted: withDone })
  /** What the last change answered, with all that is done: it stands until the list is read again. */
  const [changed, change] = useState<readonly Reminder[]>()
  const { data, reload } = found
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever was read just now is newer.
  useEffect(() => change(undefined), [data])
  // A reading would clear the answer of the last change, so while that is on show a sync does not
  // ask for one.
  usePageEvent('quorvo:sync-complete', () => !changed && reload())

  const rows = changed ?? data
  const [chosenId, choose] = useState<number>()
  const [wanted, turn] = useState(1)
  // At least one page, even with no rows: 0 gives 1, 20 gives 1, 21 gives 2.
  const pages = Math.max(1, Math.ceil((rows?.length ?? 0) / pageSize))
  // The wanted page may be gone after a removal: on page 3 with 41 rows, one less leaves 2 pages
  // and page 2 is shown.
  const page = Math.min(wanted, pages)
  useLinkedRow(rows, reminder => {
    choose(reminder.id)
    // Turns to the page on which the row stands: index 45 gives 2 + 1, page 3.
    turn(Math.floor(rows!.indexOf(reminder) / pageSize) + 1)
  })

  const { busy, run, failure } = useRun()
  // No rows means that the change did not go through: nothing is replaced or announced. An empty
  // list is still an answer, as after removing the last one.
  const afterwards = (rows: readonly Reminder[] | undefined, words: string) => {
    if (!rows) return false
    change(rows)
    notify(words)
    return true
  }
  return {
    found,
    busy,
    failure,
    withDone,
    showDone,
    rows,
    shown: rows?.slice((page - 1) * pageSize, page * pageSize),
    paging: { page, pages, pageSize, total: rows?.length ?? 0, onPage: turn },
    chosen: rows?.find(({ id }) => id === chosenId),
    choose: (reminder: Reminder) => choose(reminder.id),
    leave: () => choose(undefined),
    /** True when it is stored. */
    save: async (form: Parameters<typeof saveReminder>[0]) =>
      afterwards(await run('save', () => saveReminder(form)), 'Lembrete salvo. O Windows avisará no dia e horário.'),
    complete: async ({ id }: Reminder) =>
      afterwards(await run('complete', () => rendererApi.invoke('reminders:complete', { id })), 'Lembrete concluído'),
    remove: async ({ id }: Reminder) =>
      afterwards(await run('remove', () => rendererApi.invoke('reminders:delete', { id })), 'Lembrete removido'),
  }
}

const saveReminder = (form: {
  id: number | null
  title: string
  description: string
  dueAt: string
  repeatRule: string
  route: string
}) => rendererApi.invoke('reminders:save', form)

export type Reminders = ReturnType<typeof useReminders>
