/*
 * Frames the bulk steps: a title with the row count, a note, the step's own fields, then the PIN
 * and the error. The caller owns the request and passes its state in, and gets the raw form data
 * back on submit.
 */
import type { ReactNode } from 'react'
import type { CreditSummaryRow } from '../../../main/credit/summary/types'
import { PinField } from '../../cash/form/PinField'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Notice } from '../../shell/kit/notices/Notice'

export type BulkProps = { rows: readonly CreditSummaryRow[]; onClose(): void; onDone(): void }

/** One step for many installments: what it does to which of them, and who allows it. */
export function BulkDialog({
  verb,
  rows,
  note: [title, text],
  submit,
  danger,
  by: { busy, error },
  refusal,
  onClose,
  onSubmit,
  children,
}: {
  verb: 'Editar' | 'Receber' | 'Excluir'
  rows: readonly CreditSummaryRow[]
  note: [title: string, text: string]
  submit: string
  danger?: boolean
  /**
   * The caller's action is passed whole, and only these two parts of it are read.
   */
  by: { busy: boolean; error: string }
  /** Why it was not even asked for. */
  refusal?: string
  onClose(): void
  onSubmit(values: FormData): void
  children: ReactNode
}) {
  // A refusal found before sending hides the request's error in the notice. The PIN field is given
  // the request's error alone, since a local refusal has nothing to do with the PIN.
  return (
    <Dialog
      title={`${verb} ${rows.length} parcela(s)`}
      wide
      className="bulk"
      busy={busy}
      onClose={onClose}
      onSubmit={onSubmit}
      actions={
        <DialogActions busy={busy && 'Processando...'} danger={danger} onCancel={onClose}>
          {submit}
        </DialogActions>
      }
    >
      <p>
        <b>{title}</b>
        <br />
        {text}
      </p>
      {children}
      <PinField name="pin" label="PIN do proprietário ou administrador" refusal={error} />
      <Notice type="error">{refusal || error}</Notice>
    </Dialog>
  )
}
