/*
 * Decides which dialog about ledger entries is open and what happens once it is finished. A single
 * state holds the dialog with the data it needs, so opening one replaces another. Callers open
 * dialogs through show and render the returned dialog. After a success the ticks are cleared and
 * ledgerChanged is called; after a failed payment the ticks are looked up again instead.
 */
import { useState } from 'react'
import type { LedgerEntry } from '../../../common/finance/ledger'
import type { PaymentBatchResult } from '../../../common/finance/payment'
import { notify } from '../../shell/kit/notices/notify'
import type { LedgerAction } from './actions'
import { ledgerChanged } from './changed'
import { BulkEditDialog } from './dialogs/BulkEditDialog'
import { EditEntryDialog } from './dialogs/EditEntryDialog'
import { EntryDialog } from './dialogs/EntryDialog'
import { PayDialog } from './dialogs/PayDialog'
import { PaymentSummary } from './dialogs/PaymentSummary'
import { ReasonDialog } from './dialogs/ReasonDialog'
import type { LedgerList } from './list/use-ledger-list'
import type { MarkedEntries } from './list/use-marked-entries'

/**
 * The kind tells which data comes along. Only actions carry entries; show relies on that to tell
 * them from the other two.
 */
type LedgerDialog =
  | { kind: LedgerAction; entries: readonly LedgerEntry[] }
  | { kind: 'detail'; id: number }
  | { kind: 'summary'; result: PaymentBatchResult }

/** What is done with entries, one thing at a time. Afterwards nothing is ticked, and whatever shows bills reads them again. */
export function useLedgerDialogs(
  { type, today }: LedgerList,
  marked: MarkedEntries,
  more: {
    /** Opens a paid entry again and gives its payments back. */
    onReopen?(entry: LedgerEntry): void
    /** Ticks all that a customer owes. */
    onParty(entry: LedgerEntry): void
  },
) {
  const [open, setOpen] = useState<LedgerDialog>()
  const onClose = () => setOpen(undefined)
  const show = (dialog: LedgerDialog | undefined) => {
    // One entry with atHost is enough to stop the whole action: of three where the second has it,
    // its text is shown as an error and the dialog that was open, if any, stays. Details,
    // summaries and undefined, which closes, pass through.
    const atHost = dialog && 'entries' in dialog && dialog.entries.find(entry => entry.atHost)?.atHost
    if (atHost) notify(atHost, 'error')
    else setOpen(dialog)
  }

  function dialogOf(dialog: LedgerDialog) {
    if (dialog.kind === 'detail')
      return <EntryDialog key={dialog.id} id={dialog.id} today={today} show={show} onClose={onClose} {...more} />
    if (dialog.kind === 'summary') return <PaymentSummary of={dialog.result} onClose={onClose} />
    const { kind, entries } = dialog
    if (kind === 'pay')
      return (
        <PayDialog
          type={type}
          entries={entries}
          onClose={onClose}
          onFailed={() => {
            ledgerChanged()
            // Keeps ticked what is still open, with fresh figures. With nothing ticked there is
            // nothing to look up, so the request is spared.
            if (marked.entries.length) marked.lookAgain()
          }}
          onDone={result => {
            notify('Pagamento registrado e saldos atualizados.')
            marked.mark([])
            ledgerChanged()
            // Takes the place of the payment dialog in the same state, so onClose is not needed
            // first.
            show({ kind: 'summary', result })
          }}
        />
      )
    // Shared by the edit and reason dialogs, which report how many entries they changed.
    const change = {
      entries,
      onClose,
      onDone: ({ count }: { count: number }) => {
        notify(`${count} conta(s) atualizada(s).`)
        onClose()
        marked.mark([])
        ledgerChanged()
      },
    }
    if (kind !== 'edit') return <ReasonDialog {...change} action={kind} />
    // One entry gets the full form, two or more the bulk one. The list must not be empty, or entry
    // would be undefined despite the exclamation mark; act in useLedger turns empty lists away.
    const [entry, ...others] = entries
    return others.length ? (
      <BulkEditDialog {...change} type={type} />
    ) : (
      <EditEntryDialog {...change} entry={entry!} today={today} />
    )
  }
  return { show, dialog: open && dialogOf(open) }
}
export type ShowLedgerDialog = (dialog: LedgerDialog | undefined) => void
