/*
 * Keeps at most one credit dialog open and turns that state into the element to draw. A caller
 * asks for a dialog through show, which first checks the rows it concerns and either gives a
 * notice or stores the request. dialogOf then picks the component for the stored kind and wires
 * its closing and finishing. Most endings close the dialog and read the list again, while
 * receiving money puts a receipt in the dialog's place.
 */
import { useState } from 'react'
import type { CreditSummaryRow } from '../../main/credit/summary/types'
import { notify } from '../shell/kit/notices/notify'
import { BookletAdminDialog } from './booklet/BookletAdminDialog'
import { BulkDeleteDialog } from './bulk/BulkDeleteDialog'
import { BulkEditDialog } from './bulk/BulkEditDialog'
import { BulkReceiveDialog } from './bulk/BulkReceiveDialog'
import { AgreementDialog } from './dialogs/AgreementDialog'
import { CreditReceiveDialog } from './dialogs/CreditReceiveDialog'
import { CreditStatusDialog } from './dialogs/CreditStatusDialog'
import { CustomerDebtDialog } from './dialogs/CustomerDebtDialog'
import { ManualDebtDialog } from './dialogs/ManualDebtDialog'
import { customerOf } from './list/installment'
import type { CreditList } from './list/use-credit-list'
import { ReceiptCard } from './receipt/ReceiptCard'
import type { Receipt } from './receipt/receipt'
import { BookletSettingsDialog } from './settings/BookletSettingsDialog'
import { LateInterestDialog } from './settings/LateInterestDialog'

/**
 * Each kind carries just what its dialog needs. A new kind needs a case in dialogOf, and a name
 * that begins with "bulk" also makes show check the marked rows.
 */
type CreditDialog =
  | { kind: 'receive' | 'status' | 'agreement' | 'admin'; row: CreditSummaryRow }
  | { kind: 'debt'; customerId: number }
  | { kind: 'manual'; customerId?: number }
  | { kind: 'late-interest' | 'booklet' | 'bulk-edit' | 'bulk-receive' | 'bulk-delete' }
  | { kind: 'receipt'; receipt: Receipt }

type Defaults = { dueDays: number | undefined; reload(): void }

/** What is done with debts, one thing at a time. Afterwards the list is read again. */
export function useCreditDialogs(list: CreditList, defaults: Defaults) {
  const [open, setOpen] = useState<CreditDialog>()
  const onClose = () => setOpen(undefined)
  /** What only the Host may touch is said before anybody counts money. */
  const show = (dialog: CreditDialog) => {
    // A dialog with a row is checked for that row, a bulk one for all the marked rows. The other
    // kinds give an empty list and pass, so a debt known by customerId alone is not checked here.
    const rows = 'row' in dialog ? [dialog.row] : dialog.kind.startsWith('bulk') ? list.marked : []
    // The value of atHost is itself the text of the notice. With three rows marked and the second
    // one bound to the Host, its text is shown and the whole bulk dialog stays shut.
    const atHost = rows.find(row => row.atHost)?.atHost
    if (atHost) notify(atHost, 'error')
    else setOpen(dialog)
  }
  const onDone = () => {
    onClose()
    list.reload()
  }
  // The receipt replaces the receiving dialog directly, with no onClose between them. It has no
  // row and is not a bulk kind, so the check in show cannot hold it back.
  const onReceived = (receipt: Receipt) => {
    list.reload()
    show({ kind: 'receipt', receipt })
  }
  // The marks go first, because the rows they point to have just been changed or deleted.
  const afterBulk = () => {
    list.select([])
    onDone()
  }
  const bulk = { rows: list.marked, onClose, onDone: afterBulk }

  function dialogOf(dialog: CreditDialog) {
    switch (dialog.kind) {
      case 'receive': {
        const { credit_sale_id, installment_id } = dialog.row
        // The customer's name comes from the row and is laid over the receipt, so it wins over a
        // name the receipt may already carry.
        const customerName = customerOf(dialog.row)
        return (
          <CreditReceiveDialog
            creditSaleId={credit_sale_id}
            installmentId={installment_id}
            onClose={onClose}
            onDone={receipt => onReceived({ ...receipt, customerName })}
          />
        )
      }
      case 'debt':
        // A receipt counts as partial unless fullySettled is truthy, so one that leaves the field
        // out is shown as partial too.
        return (
          <CustomerDebtDialog
            customerId={dialog.customerId}
            onClose={onClose}
            onDone={receipt => onReceived({ ...receipt, partial: !receipt.fullySettled })}
          />
        )
      case 'status':
        return (
          <CreditStatusDialog
            creditSaleId={dialog.row.credit_sale_id}
            installmentId={dialog.row.installment_id}
            onClose={onClose}
            onDone={() => {
              notify('Parcela e venda atualizadas.')
              onDone()
            }}
          />
        )
      case 'agreement':
        return <AgreementDialog creditSaleId={dialog.row.credit_sale_id} onClose={onClose} onDone={onDone} />
      case 'admin':
        return <BookletAdminDialog row={dialog.row} onClose={onClose} onDone={onDone} />
      case 'manual':
        return <ManualDebtDialog customerId={dialog.customerId} onClose={onClose} onDone={onDone} />
      case 'late-interest':
        return <LateInterestDialog onClose={onClose} onDone={onDone} />
      case 'booklet':
        return (
          <BookletSettingsDialog
            onClose={onClose}
            onDone={() => {
              // These settings bring the defaults up to date and leave the list as it is, which is
              // why the shared onDone is not used here.
              onClose()
              defaults.reload()
            }}
          />
        )
      case 'bulk-edit':
        return <BulkEditDialog {...bulk} />
      case 'bulk-delete':
        return <BulkDeleteDialog {...bulk} />
      case 'bulk-receive':
        // Not spread from bulk, since its onDone hands over a receipt. A failure reads the list
        // again but leaves the dialog open.
        return (
          <BulkReceiveDialog
            rows={list.marked}
            dueDays={defaults.dueDays}
            onFailed={list.reload}
            onClose={onClose}
            onDone={receipt => {
              list.select([])
              onReceived(receipt)
            }}
          />
        )
      case 'receipt':
        return <ReceiptCard receipt={dialog.receipt} onClose={onClose} />
    }
  }
  // dialogOf is called as a function, not drawn as a component. It is made anew on each render, so
  // as a component type it would remount the dialog and lose what was typed.
  return { kind: open?.kind, show, dialog: open && dialogOf(open) }
}

export type CreditDialogs = ReturnType<typeof useCreditDialogs>
