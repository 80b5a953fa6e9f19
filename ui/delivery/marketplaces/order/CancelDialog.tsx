/*
 * Lets somebody pick a reason and describe it before a cancellation is requested. The reasons come
 * in as pairs of code and words, either from the fixed list for 99Food or read from an answer by
 * `reasonsOf`. The dialog only hands the fields to `onSend`; sending, the busy state and closing
 * are left to its owner.
 */
import { useState } from 'react'
import { type Fields, listOf, textOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { ChoiceField } from '../../../shell/kit/fields/ChoiceField'
import { Field } from '../../../shell/kit/fields/Field'

export type CancelReason = readonly [code: string, words: string]

/** 99Food has a few, and tells nobody which. */
export const cancelReasons99: CancelReason[] = [
  ['1010', 'Produto indisponível'],
  ['1020', 'Loja fechada'],
  ['1080', 'Outro motivo'],
]

/**
 * The list may be `data` itself or lie under `data.reasons`. An empty `cancelCode` or
 * `description` gives way to `code` or `reason`.
 */
export const reasonsOf = ({ data }: Fields): CancelReason[] =>
  listOf(Array.isArray(data) ? data : recordOf(data).reasons).map(reason => [
    textOf(reason.cancelCode) || textOf(reason.code),
    textOf(reason.description) || textOf(reason.reason),
  ])

export function CancelDialog({
  reasons,
  busy,
  onClose,
  onSend,
}: {
  reasons: readonly CancelReason[]
  busy: boolean
  onClose(): void
  onSend(fields: Fields): void
}) {
  // Empty stands for the "Selecione" entry and blocks sending.
  const [code, setCode] = useState('')
  const [description, setDescription] = useState('')
  // A description of nothing but spaces counts as missing. The submit handler tests code and
  // reason again, besides the disabled button. Choosing "Outro motivo" sends "1080" as
  // `cancellationCode` and the number 1080 as `reason_id`.
  const reason = description.trim()
  return (
    <Dialog
      title="Solicitar cancelamento"
      busy={busy}
      onClose={onClose}
      onSubmit={() => code && reason && onSend({ reason, cancellationCode: code, reason_id: Number(code) })}
      actions={
        <DialogActions busy={busy} danger disabled={!code || !reason} cancelLabel="Voltar" onCancel={onClose}>
          Confirmar solicitação de cancelamento
        </DialogActions>
      }
    >
      <ChoiceField label="Motivo" value={code} choices={[['', 'Selecione'], ...reasons]} onChange={setCode} />
      <Field label="Descrição">
        <textarea
          className="input"
          rows={3}
          maxLength={500}
          value={description}
          onChange={event => setDescription(event.target.value)}
        />
      </Field>
      <small className="quiet">
        As alterações dependem da confirmação do canal. Cancelamento e reembolso são processos separados.
      </small>
    </Dialog>
  )
}
