/*
 * Runs the steps of the finance screen that need a dialog or a file: new entries, edits,
 * reopening, reading slips and sheets, and saving exports. Each step first gathers what its dialog
 * needs, then puts it into one state, from which the dialog is drawn; so at most one of these
 * dialogs is open. Those that finish their work close through a common end that tells the result
 * and announces the change to the ledger's listeners. Exports run on a track of their own and open
 * no dialog.
 */
import { useState } from 'react'
import type { Fields } from '../../common/fields'
import type { EntryType, LedgerEntry } from '../../common/finance/ledger'
import type { ChosenSlip } from '../../main/finance/slips/choose'
import { rendererApi } from '../shell/client'
import { isBlockingUiOpen } from '../shell/kit/dialogs/blocking-ui'
import { dismissToast, notify } from '../shell/kit/notices/notify'
import { lockedSentence, useOwnerOnHost } from '../shell/layout/use-owner-on-host'
import { useRun } from '../shell/use-run'
import { entryFromSlip, newEntry } from './entry/entry'
import { NewEntryDialog } from './entry/NewEntryDialog'
import { ReopenDialog, type Reopened } from './entry/ReopenDialog'
import { SheetImportDialog } from './import/SheetImportDialog'
import { importedText, type SheetPreview } from './import/use-sheet-import'
import { ledgerChanged } from './ledger/changed'
import { EditEntryDialog } from './ledger/dialogs/EditEntryDialog'
import type { LedgerFilters } from './ledger/list/filters'
import { useLedgerRights } from './ledger/use-ledger-rights'
import type { Figures } from './overview/use-figures'

/**
 * Each kind carries all that its dialog needs, since the whole object is spread into it. The date
 * is the one fetched when the step ran, so it stays the same while the dialog is open.
 */
type Opened =
  | { kind: 'new'; first: Fields; slip?: ChosenSlip; today: string }
  | { kind: 'sheet'; preview: SheetPreview; today: string }
  | { kind: 'edit'; entry: LedgerEntry; today: string }
  | { kind: 'reopen'; account: Reopened }

/** Today by the shop's clock: the page may stand open over midnight. */
const today = async () => (await rendererApi.invoke('settings:business-clock')).date

/** Says that a file is being read, for as long as that takes. */
async function told<Answer>(words: string, reading: Promise<Answer>): Promise<Answer> {
  notify(words, 'info', 120_000)
  try {
    return await reading
  } finally {
    // Also reached when the reading fails: the notice goes first, then the error travels on to
    // whoever awaits.
    dismissToast()
  }
}

/** Reading takes its time, and what appears then takes the next keys: whoever pays a bill meanwhile types a PIN. */
async function otherDialogsClosed(): Promise<void> {
  // Looks again every 200 ms and goes on at once if nothing is open.
  while (isBlockingUiOpen()) await new Promise(next => setTimeout(next, 200))
}

/** What is done on the finance screen beside its ledger, one thing at a time; a sheet may be saved meanwhile. */
export function useFinanceSteps(figures: Figures) {
  const { busy, run } = useRun()
  // A second runner, so that a long export does not hold up the entry of a bill. The busy flag
  // returned below joins both.
  const { busy: saving, run: save } = useRun()
  const [opened, open] = useState<Opened>()
  const may = useLedgerRights()
  const locked = useOwnerOnHost()
  const close = () => open(undefined)

  // Closes first, then tells, then announces the change, upon which the figures and lists that
  // listen with useLedgerChange load again.
  function done(message: string, type?: 'warning') {
    close()
    notify(message, type)
    ledgerChanged()
  }

  function dialogOf(opened: Opened) {
    switch (opened.kind) {
      // An answer without a count is taken as one entry. With 3 the message speaks of 3
      // installments and their due dates, with 1 of a single entry saved.
      case 'new':
        return (
          <NewEntryDialog
            {...opened}
            onClose={close}
            onSaved={({ installmentsCreated = 1 }) =>
              done(
                installmentsCreated > 1
                  ? `${installmentsCreated} parcelas criadas com os vencimentos programados`
                  : 'Lançamento financeiro salvo e totais atualizados',
              )
            }
          />
        )
      // Rejected rows do not undo the end of the import: the dialog closes all the same, but the
      // message comes as a warning.
      case 'sheet':
        return (
          <SheetImportDialog
            {...opened}
            onClose={close}
            onDone={result => done(importedText(result), result.rejected ? 'warning' : undefined)}
          />
        )
      case 'edit':
        return (
          <EditEntryDialog
            {...opened}
            onClose={close}
            onDone={({ count }) => done(`${count} conta(s) atualizada(s).`)}
          />
        )
      case 'reopen':
        return <ReopenDialog {...opened} onClose={close} onDone={() => done('Status atualizado')} />
    }
  }

  return {
    /** Something is being read or saved: no other file is asked for. */
    busy: !!(busy || saving),
    saving: saving === 'export' && 'Gerando Excel...',
    dialog: opened && dialogOf(opened),
    enter(type: EntryType, category?: string) {
      // Nobody types a whole bill to be told then.
      if (!may('edit')) return notify('Seu funcionário não tem permissão para esta operação financeira.', 'error')
      // The date is awaited before anything opens, because the first values of the form are built
      // from it.
      run('new', async () => {
        const date = await today()
        open({ kind: 'new', first: newEntry(type, date, category), today: date })
      })
    },
    edit: (id: number) =>
      run('edit', async () => {
        // The account is read afresh by its id, not taken from the list, and side by side with the
        // date, so the wait is that of the slower one.
        const [{ account }, date] = await Promise.all([rendererApi.invoke('finance:detail', { id }), today()])
        open({ kind: 'edit', entry: account, today: date })
      }),
    // What is being read opens a form of its own then.
    reopen: (account: Reopened) => run('reopen', async () => open({ kind: 'reopen', account })),
    readSlip: () =>
      run('boleto', async () => {
        const slip = await told('Lendo arquivo...', rendererApi.invoke('finance:boleto:choose'))
        // Choosing no file is no error: the step ends without a message or a dialog.
        if (slip.canceled) return
        const date = await today()
        // The last wait before opening. Anything awaited after it would leave time for another
        // dialog to appear in between.
        await otherDialogsClosed()
        // The later spread wins: where the owner's lock holds, create_supplier becomes 0 whatever
        // the slip had suggested.
        const first = { ...entryFromSlip(slip, date), ...(locked && { create_supplier: 0 }) }
        open({ kind: 'new', first, slip, today: date })
      }),
    chooseSheet(defaultType: EntryType) {
      // Nobody reviews a whole sheet to be told then.
      if (locked) return notify(lockedSentence('Importação de contas', locked), 'warning')
      run('spreadsheet-choose', async () => {
        // The default type goes along with the choice of the file, so the preview that comes back
        // was already asked for with it.
        const asked = rendererApi.invoke('finance:spreadsheet:choose', { defaultType })
        const preview = await told('Lendo planilha...', asked)
        if (preview.canceled) return
        const date = await today()
        await otherDialogsClosed()
        open({ kind: 'sheet', preview, today: date })
      })
    },
    savePeriod: () =>
      save('export', async () => {
        // Sends the question as it travels, without quickDays: "10 days" arrives as its two dates
        // under the period 'custom'.
        const saved = await rendererApi.invoke('finance:export-excel', figures.question)
        if (!saved.canceled) notify(`Planilha Excel salva: ${saved.fileName}`)
      }),
    saveAccounts: (type: EntryType, { page, pageSize, ...filters }: LedgerFilters) =>
      save('accounts-export', async () => {
        // Page and page size are taken out above, so the export is not asked for a single page of
        // the list. The type stands last and so wins over one among the filters.
        const saved = await rendererApi.invoke('finance:accounts:export', { ...filters, type })
        if (!saved.canceled) notify(`${saved.rows} conta(s) exportada(s) em ${saved.fileName}`)
      }),
  }
}
