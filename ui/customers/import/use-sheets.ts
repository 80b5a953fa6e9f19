/*
 * Keeps the chosen import files and takes them through choosing, leaving lines out and committing.
 * The main process reads and writes; this side knows a sheet by its token and merges previews,
 * progress and results into the state under its kind. Choosing, leaving out and importing all pass
 * through alone, so one of them runs at a time and a failure ends up in error. importAll follows
 * the order of kinds, which matters because accounts look for their customers.
 */
import { useRef, useState } from 'react'
import type { AccountsPreview, AccountsResult } from '../../../main/customers/import/accounts'
import type { CustomerImportKind } from '../../../main/customers/import/channels'
import type { CustomerImportResult } from '../../../main/customers/import/import'
import type { CustomerSheetPreview } from '../../../main/customers/import/preview'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { usePush } from '../../shell/layout/live/use-push'

/**
 * What this side adds to a preview: the token that names the sheet in later calls, and how far its
 * import has come.
 */
type Chosen = {
  token: string
  kind: CustomerImportKind
  state: 'ready' | 'running' | 'done' | 'error'
  processed: number
}
export type RegisterSheet = Chosen & CustomerSheetPreview & { result?: CustomerImportResult }
export type AccountsSheet = Chosen & AccountsPreview & { result?: AccountsResult }
export type ChosenSheet = RegisterSheet | AccountsSheet

/** Whether a file turned out to list accounts. */
export const holdsAccounts = (sheet: ChosenSheet): sheet is AccountsSheet => 'remaining' in sheet

/** The chosen files, on their way into the shop one after the other. What is imported stays, whatever the next one does. */
export function useSheets(kinds: readonly CustomerImportKind[], onDone: () => unknown) {
  const [sheets, setSheets] = useState<Partial<Record<CustomerImportKind, ChosenSheet>>>({})
  const [reading, setReading] = useState<CustomerImportKind>()
  const [running, setRunning] = useState(false)
  const [finished, setFinished] = useState(false)
  // Starts out on, and is sent with the commit of each sheet as restoreArchived.
  const [restoring, restore] = useState(true)
  const [error, setError] = useState('')
  // Beside the state: a second press comes before the buttons are drawn anew.
  const busy = useRef(false)

  // Builds on the newest state, not on the sheets of the render that began the work: importAll
  // goes on over several awaits, and older entries would wipe out progress and results. The kind
  // must already have a sheet.
  const change = (kind: CustomerImportKind, news: Partial<Chosen> & Pick<ChosenSheet, 'result'>) =>
    setSheets(sheets => ({ ...sheets, [kind]: { ...sheets[kind]!, ...news } }))

  // A push names its sheet by token alone, so the kind is looked up. Progress for a token that is
  // no longer among the sheets, as after a change of file, is dropped.
  usePush('customers:import:progress', ({ token, processed }) => {
    const sheet = Object.values(sheets).find(sheet => sheet.token === token)
    if (sheet) change(sheet.kind, { processed })
  })

  async function alone(work: () => Promise<void>) {
    // A press during other work is dropped, not queued.
    if (busy.current) return
    busy.current = true
    setError('')
    try {
      await work()
    } catch (failure) {
      setError(errorMessage(failure))
    }
    // Reached after a failure too, since the catch turns it into a message. Callers therefore get
    // a promise that resolves even when the work failed.
    busy.current = false
  }

  const choose = (kind: CustomerImportKind) =>
    alone(async () => {
      setReading(kind)
      try {
        const answer = await rendererApi.invoke('customers:import:choose', { kind })
        // Closing the file dialog keeps the sheet that was there before; the finally still ends
        // the reading.
        if ('canceled' in answer) return
        setSheets(sheets => ({ ...sheets, [kind]: { ...answer, state: 'ready', processed: 0 } }))
        // A newly chosen file sets the checkbox anew: off when the answer has isOwn set, on
        // otherwise.
        restore(!('isOwn' in answer && answer.isOwn))
      } finally {
        setReading(undefined)
      }
    })

  /** Takes a line out of a sheet, or back in. */
  const leaveOut = ({ token, kind }: Chosen, line: number, isOut: boolean) =>
    alone(async () => {
      const answer = await rendererApi.invoke('customers:import:leave-out', { token, line, isOut })
      setSheets(sheets => ({ ...sheets, [kind]: { ...sheets[kind]!, ...answer } }))
    })

  const importAll = () =>
    alone(async () => {
      setRunning(true)
      try {
        for (const kind of kinds) {
          const sheet = sheets[kind]
          // Lets a second press carry on after a failure: with customers done and receivable
          // failed, the next run skips the customers and starts at receivable.
          if (!sheet || sheet.state === 'done') continue
          change(kind, { state: 'running', processed: 0 })
          try {
            const request = { token: sheet.token, restoreArchived: restoring }
            const result = await rendererApi.invoke('customers:import:commit', request)
            change(kind, { state: 'done', processed: sheet.total, result })
          } catch (failure) {
            // Marks the sheet that failed, then throws on so that alone shows the message. The
            // kinds after it aren't tried, and finished stays false.
            change(kind, { state: 'error' })
            throw failure
          }
        }
        // Set before onDone, so a failure there shows its message but doesn't open the imported
        // sheets to another run.
        setFinished(true)
        await onDone()
      } finally {
        setRunning(false)
      }
    })

  // Follows the order of kinds, not the order of choosing; a kind without a sheet adds nothing.
  const chosen = kinds.flatMap(kind => sheets[kind] ?? [])
  return {
    sheets,
    chosen,
    done: chosen.filter(({ state }) => state === 'done').length,
    invalid: chosen.reduce((sum, { invalid }) => sum + invalid, 0),
    reading,
    running,
    finished,
    error,
    restoring,
    restore,
    choose,
    leaveOut,
    importAll,
  }
}

export type Sheets = ReturnType<typeof useSheets>
