/*
 * Asks for one result and one note to be applied to several closings at once. The select and the
 * textarea keep their own values, so nothing typed here is React state; on submit the handler
 * reads them by name and hands the caller a typed review. Sending it, the busy flag and the error
 * text all belong to the caller.
 */
import type { ReactNode } from 'react'
import { textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import type { ReviewStatus } from './submit'

/** One result and one note for many closings, taken as they were counted. */
export function BulkReviewDialog({
  title,
  head,
  text,
  note,
  notePlaceholder,
  submit,
  busy,
  error,
  onSubmit,
  onClose,
  children,
}: {
  title: string
  head: string
  text: string
  /**
   * Only the starting text of the textarea: changing it while the dialog is mounted does not
   * replace what stands there.
   */
  note?: string
  notePlaceholder: string
  submit: string
  busy: boolean
  error: string
  /**
   * The status is narrowed on the way out: exactly 'divergent' stays divergent, and whatever else
   * the form holds counts as 'reviewed'.
   */
  onSubmit(review: { status: ReviewStatus; note: string }): void
  onClose(): void
  /**
   * Shown between the heading and the fields. Inputs placed here would not reach onSubmit, which
   * passes on the status and the note alone.
   */
  children?: ReactNode
}) {
  return (
    <Dialog
      title={title}
      wide
      busy={busy}
      onClose={onClose}
      onSubmit={values =>
        onSubmit({
          status: values.get('status') === 'divergent' ? 'divergent' : 'reviewed',
          note: textOf(values.get('note')),
        })
      }
      actions={
        <>
          <Button onClick={onClose} disabled={busy}>
            Cancelar
          </Button>
          <Button look="primary" type="submit" busy={busy && 'Conferindo...'}>
            {submit}
          </Button>
        </>
      }
    >
      <Head title={head} below={text} />
      {children}
      <Field label="Resultado da conferência">
        <select className="input" name="status" defaultValue="reviewed">
          <option value="reviewed">Conferidos e aprovados</option>
          <option value="divergent">Conferidos com divergência</option>
        </select>
      </Field>
      <Field label="Observação para todos">
        <textarea className="input" name="note" rows={4} defaultValue={note} placeholder={notePlaceholder} />
      </Field>
      <Notice type="error">{error}</Notice>
    </Dialog>
  )
}
