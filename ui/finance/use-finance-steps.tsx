import { useState } from 'react'
import type { Fields } from '../../common/fields'
import type { EntryType, LedgerEntry } from '../../common/finance/ledger'
import type { ChosenSlip } from '../../main/finance/slips/choose'
import { rendererApi } from '../shell/client'
import { notify } from '../shell/kit/notices/notify'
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

type Opened =
  | { kind: 'new'; first: Fields; slip?: ChosenSlip; today: string }
  | { kind: 'sheet'; preview: SheetPreview; today: string }
  | { kind: 'edit'; entry: LedgerEntry; today: string }
  | { kind: 'reopen'; account: Reopened }

/** Today by the shop's clock: the page may stand open over midnight. */
const today = async () => (await rendererApi.invoke('settings:business-clock')).date

/** What is done on the finance screen beside its ledger, one thing at a time. */
export function useFinanceSteps(figures: Figures) {
  const { busy, run } = useRun()
  const [opened, open] = useState<Opened>()
  const may = useLedgerRights()
  const close = () => open(undefined)

  function done(message: string, type?: 'warning') {
    close()
    notify(message, type)
    ledgerChanged()
  }

  function dialogOf(opened: Opened) {
    switch (opened.kind) {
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
    busy,
    dialog: opened && dialogOf(opened),
    enter(type: EntryType, category?: string) {
      // Nobody types a whole bill to be told then.
      if (!may('edit')) return notify('Seu funcionário não tem permissão para esta operação financeira.', 'error')
      run('new', async () => {
        const date = await today()
        open({ kind: 'new', first: newEntry(type, date, category), today: date })
      })
    },
    edit: (id: number) =>
      run('edit', async () => {
        const [{ account }, date] = await Promise.all([rendererApi.invoke('finance:detail', { id }), today()])
        open({ kind: 'edit', entry: account, today: date })
      }),
    reopen: (account: Reopened) => open({ kind: 'reopen', account }),
    readSlip: () =>
      run('boleto', async () => {
        const slip = await rendererApi.invoke('finance:boleto:choose')
        if (slip.canceled) return
        const date = await today()
        open({ kind: 'new', first: entryFromSlip(slip, date), slip, today: date })
        if (slip.line) notify('Boleto lido. Confira valor, vencimento e fornecedor antes de salvar.')
        else notify('Arquivo anexado. Confira e complete os dados antes de salvar.', 'warning')
      }),
    chooseSheet: (defaultType: EntryType) =>
      run('spreadsheet-choose', async () => {
        const preview = await rendererApi.invoke('finance:spreadsheet:choose', { defaultType })
        if (!preview.canceled) open({ kind: 'sheet', preview, today: await today() })
      }),
    savePeriod: () =>
      run('export', async () => {
        const saved = await rendererApi.invoke('finance:export-excel', figures.question)
        if (!saved.canceled) notify(`Planilha Excel salva: ${saved.fileName}`)
      }),
    saveAccounts: (type: EntryType, { page, pageSize, ...filters }: LedgerFilters) =>
      run('accounts-export', async () => {
        const saved = await rendererApi.invoke('finance:accounts:export', { ...filters, type })
        if (!saved.canceled) notify(`${saved.rows} conta(s) exportada(s) em ${saved.fileName}`)
      }),
  }
}
