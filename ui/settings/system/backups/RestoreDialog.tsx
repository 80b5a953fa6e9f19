/*
 * Asks for the parts to restore and a PIN, then sends them on one of two channels:
 * `backup:restore-cloud` for a cloud copy, `backup:restore` for a local one or for no copy at all.
 * The chosen parts live in the parent, which gets each toggle; the PIN and the key stay in the
 * form and are read when it is submitted. A result with `ok` goes to `onRestored`, and a failure
 * shows in the notice beneath the fields.
 */
import { useEffect, useRef } from 'react'
import { digitsOf } from '../../../../common/text'
import type { RestoreResult } from '../../../../main/backup/records'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { PinInput495, typedAnew } from '../../../shell/kit/fields/PinInput495'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useAction } from '../../../shell/request'
import { type Copy, fullName } from './copies'
import { RestoreScopeDialog } from './RestoreScopeDialog'
import { restoreOptions } from './restore-choice'

/** What comes back of a copy, and the PIN that allows it. Without a copy, its file is chosen after the PIN. */
export function RestoreDialog({
  copy,
  groups,
  onToggle,
  onClose,
  onRestored,
}: {
  copy?: Copy
  groups: string[]
  onToggle(value: string): void
  onClose(): void
  /** The program is about to start again. */
  onRestored(message: string): void
}) {
  // Wraps the fields so that the PIN input can be found by its name after a failed try.
  const form = useRef<HTMLDivElement>(null)
  const done = (result: RestoreResult) => {
    // Whoever chose no file may choose again.
    if ('ok' in result) onRestored(result.message || 'Backup validado. O aplicativo será reiniciado.')
  }
  // Both hooks run at each render, as React needs the same hooks in the same order; the place of
  // the copy then picks the one whose busy state and error are shown.
  const fromHere = useAction('backup:restore', done)
  const fromCloud = useAction('backup:restore-cloud', done)
  // Without a copy this is false, so that case takes the local way with `backupId` undefined.
  const cloud = copy?.place === 'cloud'
  const restore = cloud ? fromCloud : fromHere

  // Nobody mends hidden figures: what is typed next takes their place.
  useEffect(() => {
    if (restore.error) form.current?.querySelector<HTMLInputElement>('[name="pin"]')?.select()
  }, [restore.error])

  function submit(values: FormData) {
    // Repeats the condition of the button, so no request leaves with nothing chosen to restore.
    if (!groups.length) return
    const pin = digitsOf(values.get('pin'))
    // The key field is drawn just for copies with `needsKey`; for the others `get` gives null and
    // an empty text is sent.
    if (!cloud) fromHere({ pin, backupId: copy?.id, groups })
    else fromCloud({ id: copy.id, pin, recoveryKey: values.get('recoveryKey') ?? '', groups })
  }

  return (
    <Dialog
      wide
      title={cloud ? 'Restaurar backup do Cloud' : 'Restaurar backup local'}
      busy={restore.busy}
      initialFocus='[name="pin"]'
      onClose={onClose}
      onSubmit={submit}
      actions={
        <DialogActions
          busy={restore.busy && (cloud ? 'Validando...' : 'Restaurando...')}
          disabled={!groups.length}
          onCancel={onClose}
        >
          {cloud ? 'Restaurar e reiniciar' : 'Restaurar seleção e reiniciar'}
        </DialogActions>
      }
    >
      <p>
        {copy ? (
          <>
            <b>{fullName(copy)}</b> {copy.day}, {copy.about}
          </>
        ) : (
          'Depois do PIN, escolha o arquivo do backup.'
        )}
      </p>
      {cloud && (
        <Notice type="warning">
          <b>Esta ação substitui os dados locais</b> Antes da restauração será criado um backup preventivo.
        </Notice>
      )}
      <RestoreScopeDialog options={restoreOptions} chosen={groups} onToggle={onToggle} />
      <div className="fields" ref={form}>
        <Field
          label="PIN de proprietário ou administrador"
          hint="Até reiniciar, este computador não vende. Anos de vendas levam alguns minutos."
        >
          <PinInput495 name="pin" autoComplete="off" pattern="[0-9]*" minLength={4} required />
        </Field>
        {copy?.needsKey && (
          <Field
            label="Chave do backup privado antigo"
            hint="Esta cópia antiga foi criptografada no computador de origem. Os novos backups gerenciados do Cloud usam somente a autorização da conta e o PIN."
          >
            <input {...typedAnew} className="input" name="recoveryKey" type="password" autoComplete="off" required />
          </Field>
        )}
      </div>
      <Notice of={restore} />
    </Dialog>
  )
}
