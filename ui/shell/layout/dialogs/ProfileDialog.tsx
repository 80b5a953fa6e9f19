/*
 * Shows an operator their own name, user name, e-mail and PIN, for reading on a managed till and
 * for editing elsewhere. The form compares the two new PINs itself, then sends its fields to the
 * main process and hands the operator that comes back to the caller. One refusal at a time is
 * kept, with the field it belongs to, so that the message can stand both at that field and under
 * the form. Typing anything clears it.
 */
import { IdCard } from 'lucide-react'
import { useState } from 'react'
import type { OperatorView } from '../../../../common/people/operator'
import type { PayloadOf } from '../../../../main/program/channels'
import { rendererApi } from '../../client'
import { askedField, errorMessage } from '../../error-message'
import { Button } from '../../kit/buttons/Button'
import { Dialog, DialogActions } from '../../kit/dialogs/Dialog'
import { SecureNote } from '../../kit/dialogs/SecureNote'
import { Field } from '../../kit/fields/Field'
import { leadThroughForm } from '../../kit/fields/next-field'
import { PinInput495 } from '../../kit/fields/PinInput495'
import { Line } from '../../kit/figures/Line'
import { Notice } from '../../kit/notices/Notice'
import { notify } from '../../kit/notices/notify'
import { useShell } from '../shell'

/**
 * onSaved gets the operator as the main process answered, not as it was typed.
 */
type Props = { operator: OperatorView; onClose(): void; onSaved(operator: OperatorView): void }

/** Everybody's own name and PIN. */
export function ProfileDialog(props: Props) {
  const { managedTerminal } = useShell('managedTerminal')
  // The choice lies between two components, so the form's state does not exist at all on a managed
  // till.
  return managedTerminal ? <ProfileFromHost {...props} /> : <ProfileForm {...props} />
}

/** A till gets its people from the Host: what was typed here would not be kept. */
function ProfileFromHost({ operator, onClose }: Props) {
  // The Host's name is shown if it is known, otherwise a general wording takes its place.
  const { deviceRole } = useShell('deviceRole')
  return (
    <Dialog
      title="Meus dados e PIN"
      onClose={onClose}
      actions={
        <Button look="primary" autoFocus onClick={onClose}>
          Fechar
        </Button>
      }
    >
      <SecureNote icon={IdCard} title="Nome e PIN são trocados no computador Host">
        Use “Meu perfil” em {deviceRole.hostName || 'seu Host'}, ou peça a quem administra a equipe. Este caixa recebe a
        mudança sozinho.
      </SecureNote>
      <dl className="bill">
        <Line name="Nome">{operator.name}</Line>
        <Line name="Usuário interno">{operator.username}</Line>
        <Line name="E-mail">{operator.email || 'Não informado'}</Line>
      </dl>
    </Dialog>
  )
}

/**
 * An empty field name matches none of the PIN fields, so this stands for no refusal.
 */
const nothing = { field: '', text: '' }

function ProfileForm({ operator, onClose, onSaved }: Props) {
  const [busy, setBusy] = useState(false)
  const [refused, refuse] = useState(nothing)
  // Gives the text to the refused field and false to the others. The new PIN input asks under the
  // name "pin", not under its own input name "newPin", so a refusal must carry "pin" to show
  // there.
  const refusalAt = (field: string) => refused.field === field && refused.text

  async function save(values: FormData) {
    // Two empty fields are equal and pass, which is how somebody changes only their name and keeps
    // the PIN. "1234" against "1243" stops here, before anything is locked or sent.
    if (values.get('newPin') !== values.get('confirmPin')) {
      refuse({ field: 'confirmPin', text: 'A confirmação do novo PIN não confere' })
      return
    }
    setBusy(true)
    // An old refusal must not stand beside the new attempt.
    refuse(nothing)
    try {
      // Every named input goes along as text, the confirmation and an empty new PIN too. The cast
      // only informs the type checker, so a renamed input would change the payload without a
      // compile error.
      const profile = Object.fromEntries(values) as PayloadOf<'operator:update-profile'>
      onSaved(await rendererApi.invoke('operator:update-profile', profile))
      notify('Seus dados foram atualizados')
    } catch (failure) {
      // The failure may name the field it concerns; the message under the form appears whichever
      // field that is.
      refuse({ field: askedField(failure), text: errorMessage(failure, 'Não foi possível salvar seus dados.') })
      // Only a failure unlocks the form. After a save it stays busy, and closing it is left to the
      // caller, since onClose is not called here.
      setBusy(false)
    }
  }

  return (
    <Dialog
      title="Meus dados e PIN"
      wide
      // Behind the PIN of today comes the new one.
      onKeyDown={leadThroughForm}
      busy={busy}
      onClose={onClose}
      onTyped={() => refuse(nothing)}
      onSubmit={save}
      actions={
        <DialogActions busy={busy} onCancel={onClose}>
          Salvar meus dados
        </DialogActions>
      }
    >
      <SecureNote icon={IdCard} title="Identidade do operador">
        Seu PIN é exclusivo. Toda venda, abertura, fechamento e autorização fica vinculada ao seu usuário.
      </SecureNote>
      <div className="fields">
        <Field label="Nome">
          <input className="input" name="name" required defaultValue={operator.name} />
        </Field>
        <Field label="Usuário interno">
          <input className="input" name="username" required defaultValue={operator.username} />
        </Field>
        <Field label="E-mail">
          <input className="input" name="email" type="email" defaultValue={operator.email} />
        </Field>
        <Field label="PIN atual">
          <PinInput495
            minLength={4}
            name="currentPin"
            autoComplete="current-password"
            required
            refusal={refusalAt('currentPin')}
          />
        </Field>
        <Field label="Novo PIN" hint="Deixe vazio para manter">
          <PinInput495 minLength={4} name="newPin" autoComplete="new-password" refusal={refusalAt('pin')} />
        </Field>
        <Field label="Confirmar novo PIN">
          <PinInput495 minLength={4} name="confirmPin" autoComplete="new-password" refusal={refusalAt('confirmPin')} />
        </Field>
      </div>
      <Notice type="error">{refused.text}</Notice>
    </Dialog>
  )
}
