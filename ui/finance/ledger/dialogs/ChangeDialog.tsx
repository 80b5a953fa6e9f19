/*
 * Frames every bulk change: the dialog, the number and balance of the entries, the caller's own
 * fields, a PIN and the request. On submit the caller's answerOf reads the form, and its answer is
 * sent with the action, the ids and the PIN. A result goes to onDone, while a refusal is shown at
 * the PIN field.
 */
import type { ReactNode } from 'react'
import type { EntryChanges, LedgerChangeRequest, LedgerChangeResult } from '../../../../common/finance/changes'
import type { LedgerEntry } from '../../../../common/finance/ledger'
import { currency } from '../../../../common/money'
import { digitsIn, PinField } from '../../../cash/form/PinField'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useAction } from '../../../shell/request'
import { balanceOfAll } from '../entry'

/**
 * What a particular dialog passes through untouched; the title, action and fields are its own
 * part.
 */
export type ChangeProps = {
  entries: readonly LedgerEntry[]
  onClose(): void
  onDone(result: LedgerChangeResult): void
}

/** One change for all these entries, allowed by a PIN. What was typed stays when it is refused. */
export function ChangeDialog({
  title,
  action,
  entries,
  submit,
  danger,
  extraWide,
  children,
  answerOf,
  onClose,
  onDone,
}: ChangeProps & {
  title: string
  action: LedgerChangeRequest['action']
  submit: string
  danger?: boolean
  extraWide?: boolean
  children: ReactNode
  /** Why, or what is to be changed; undefined when there is nothing to ask for. */
  answerOf(values: FormData): { reason?: string; changes?: EntryChanges } | undefined
}) {
  // Also carries the state of the request: busy locks the dialog and changes the button's words.
  const change = useAction('finance:bulk-update', onDone)
  return (
    <Dialog
      title={title}
      wide
      extraWide={extraWide}
      // A whole bill is edited there.
      keepsTyped={extraWide}
      busy={change.busy}
      onClose={onClose}
      onSubmit={values => {
        // The form holds the caller's fields and the PIN together, so a field of the caller must
        // not be named 'pin'.
        const answer = answerOf(values)
        // With undefined nothing is sent and the dialog stays open. The answer is spread last,
        // adding either a reason or the changes.
        if (answer) change({ action, ids: entries.map(({ id }) => id), pin: digitsIn(values, 'pin'), ...answer })
      }}
      actions={
        <DialogActions busy={change.busy && 'Processando…'} danger={danger} cancelLabel="Voltar" onCancel={onClose}>
          {submit}
        </DialogActions>
      }
    >
      <p className="quiet">
        {entries.length} conta(s) selecionada(s). Saldo atual: {currency(balanceOfAll(entries))}.
      </p>
      {children}
      <PinField name="pin" label="PIN de autorização" refusal={change.error} />
      <Notice of={change} />
    </Dialog>
  )
}
