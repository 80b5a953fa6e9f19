/*
 * Lets the user type an alias for one register and sends it with the device id through
 * host:device-alias. The typed text is kept raw for the input, while its trimmed form is used for
 * the length check, the request and the success message. onDone runs after a successful save, and
 * the parent then removes the dialog.
 */
import { useState } from 'react'
import type { HostDevice } from '../../../common/selling/cash-host'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'

/** Gives a register the name by which people know it. */
export function AliasDialog({ device, onDone, onClose }: { device: HostDevice; onDone(): void; onClose(): void }) {
  // The || skips empty strings as well as null, so a blank alias falls back to the device name.
  // Saving without an edit then sends that device name as the alias.
  const [text, setText] = useState(device.register_alias || device.device_name || '')
  // The input's minLength counts spaces, this value does not: a letter with a space on both sides
  // has length 3 in the field but 1 here, and the save button stays disabled.
  const alias = text.trim()
  const save = useAction('host:device-alias', () => {
    notify(`Caixa identificado como ${alias}.`)
    onDone()
  })
  return (
    <Dialog
      title="Dar apelido ao caixa"
      wide
      busy={save.busy}
      onClose={onClose}
      onSubmit={() => {
        // The same limit as on the button, checked again so that the request does not depend on
        // the button's disabled state alone.
        if (alias.length < 2) notify('Informe um apelido com pelo menos 2 caracteres.', 'error')
        else save({ targetDeviceId: device.device_id, alias })
      }}
      actions={
        <DialogActions busy={save.busy} disabled={alias.length < 2} onCancel={onClose}>
          Salvar apelido
        </DialogActions>
      }
    >
      <Head
        above="COMPUTADOR VINCULADO"
        title={device.computer_name || 'Computador sem nome'}
        below={device.register_code ? `Caixa ${device.register_code}` : 'Caixa sem código'}
      />
      <Field label="Apelido exibido no Host" hint="Ex.: Caixa 1, Balcão, Delivery ou Recepção.">
        <input
          className="input"
          required
          minLength={2}
          maxLength={80}
          autoFocus
          autoComplete="off"
          placeholder="Digite o apelido deste caixa"
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
      </Field>
      <Notice of={save} />
    </Dialog>
  )
}
