/*
 * Creates or edits a vendor by writing to the "vendors" table through "db:insert" or "db:update".
 * Plain text fields are read from the form at submit, while commission, goal, bonus and status
 * live in `terms`. The starting values stay in `stored`, so that save can tell whether the goal
 * was touched and leave it out if not. A failed write shows its error in the dialog, and only a
 * successful one reaches onSaved.
 */
import { useState } from 'react'
import { textOf } from '../../../../common/fields'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { leadThroughForm } from '../../../shell/kit/fields/next-field'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { type Vendor, vendorNumber, vendorPhone } from './vendor'

export function VendorEditor({
  vendor,
  defaultCommission,
  onSaved,
  onClose,
}: {
  /**
   * Null creates a vendor: the status field is hidden, the goal fields are sent in any case and
   * the record starts active.
   */
  vendor: Vendor | null
  /**
   * Applies to a new vendor or one without a commission. Because of `??`, a stored 0 stands, so a
   * vendor at 0% is not moved to the default.
   */
  defaultCommission: number
  onSaved(): void
  onClose(): void
}) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState('')
  // State without a setter keeps the values of the first render, so a later change of props cannot
  // shift the base that save compares against.
  const [stored] = useState({
    commission_percent: vendor?.commission_percent ?? defaultCommission,
    goal_amount: vendor?.goal_amount ?? 0,
    goal_bonus_enabled: vendor?.goal_bonus_enabled ?? 0,
    goal_bonus_type: vendor?.goal_bonus_type ?? 'fixed',
    goal_bonus_value: vendor?.goal_bonus_value ?? 0,
    active: vendor?.active ?? 1,
  })
  // Begins as the same object as `stored`; `change` builds a new one each time, so the starting
  // values stay untouched.
  const [terms, setTerms] = useState(stored)
  // Changing the bonus type also passes goal_bonus_value: 0 through here, because the same number
  // has another meaning under the other type: a fixed bonus of R$ 50 would turn into 50% of sales.
  const change = (part: Partial<typeof terms>) => setTerms(now => ({ ...now, ...part }))

  async function save(form: FormData) {
    const text = (field: string) => textOf(form.get(field))
    // Pairs of field and text, made into an object by Object.fromEntries below. Each name serves
    // both as the input's `name` and as the key written to the table, so renaming one means
    // renaming the other.
    const texts = ['name', 'seller_code', 'document', 'whatsapp', 'email', 'notes'].map(field => [field, text(field)])
    // Commission and status are split off because they are sent with every save; `goal` keeps the
    // four goal_ fields, which go out only under the condition below.
    const { commission_percent, active, ...goal } = terms
    // The ranking shows the month's goal in place of the vendor's own, which is only written when it was changed here.
    const newGoal =
      !vendor || Object.entries(goal).some(([field, value]) => value !== stored[field as keyof typeof goal])
    // Raising the goal from 5000 to 6000 makes newGoal true, and all four goal fields are sent,
    // changed or not. Changing only the commission leaves them out, since spreading false adds
    // nothing, and a goal altered and set back before saving also counts as unchanged. The
    // WhatsApp number is written twice, as `whatsapp` and as `phone`.
    const data = {
      ...Object.fromEntries(texts),
      phone: text('whatsapp'),
      commission_percent,
      active,
      ...(newGoal && goal),
    }
    setBusy(true)
    // Clears the message of an earlier attempt, so that it does not stand beside a new one in
    // progress.
    setError('')
    try {
      // An update sends the status chosen in the form, while an insert places active: 1 after the
      // other data and so overrides whatever `terms` holds.
      if (vendor) await rendererApi.invoke('db:update', { table: 'vendors', id: vendor.id, data })
      else await rendererApi.invoke('db:insert', { table: 'vendors', data: { ...data, active: 1 } })
    } catch (failure) {
      setError(errorMessage(failure, 'Não foi possível salvar o vendedor.'))
      // Busy is lifted only after a failure, to allow another try. After a success it stays set
      // while onSaved takes over, so the parent is expected to remove the dialog.
      setBusy(false)
      // Without this return, a failed write would still be announced as saved and passed to
      // onSaved.
      return
    }
    notify('Vendedor salvo')
    onSaved()
  }

  // Selects hand back strings, so the bonus and status flags go through Number: a "1" kept as text
  // would differ from a stored 1 in save's strict comparison and count as a new goal. A nullish
  // amount from a money field becomes 0. The bonus value switches between a percentage input,
  // limited to 100, and a money input according to the bonus type, with both writing to the same
  // field.
  return (
    <Dialog
      title={`${vendor ? 'Editar' : 'Cadastrar'} vendedor`}
      wide
      className="team-editor"
      keepsTyped
      // Behind the name comes what this person earns.
      onKeyDown={leadThroughForm}
      busy={busy}
      onClose={onClose}
      onSubmit={save}
      actions={
        <>
          <Notice type="error">{error}</Notice>
          <DialogActions busy={busy && 'Salvando…'} onCancel={onClose}>
            Salvar vendedor
          </DialogActions>
        </>
      }
    >
      <div className="fields">
        <Field label="Nome">
          <input className="input" name="name" required defaultValue={vendor?.name} />
        </Field>
        <Field label="Número do vendedor">
          <input
            className="input"
            name="seller_code"
            placeholder="Ex.: 10"
            defaultValue={vendor ? vendorNumber(vendor) : ''}
          />
        </Field>
        <Field label="CPF">
          <input className="input" name="document" inputMode="numeric" defaultValue={vendor?.document ?? ''} />
        </Field>
        <Field label="WhatsApp">
          <input className="input" name="whatsapp" type="tel" defaultValue={vendor ? vendorPhone(vendor) : ''} />
        </Field>
        <Field label="E-mail">
          <input className="input" name="email" type="email" defaultValue={vendor?.email ?? ''} />
        </Field>
        <Field label="Comissão (%)">
          <NumberInput
            value={terms.commission_percent}
            decimals={2}
            max={100}
            ariaLabel="Comissão (%)"
            onValueChange={commission_percent => change({ commission_percent })}
          />
        </Field>
        <Field
          label="Meta mensal"
          hint={vendor && 'Um mês que já tem meta a conserva. Mude-a em “Metas e resultados da equipe”.'}
        >
          <MoneyInput
            value={terms.goal_amount}
            ariaLabel="Meta mensal"
            onValueChange={amount => change({ goal_amount: amount ?? 0 })}
          />
        </Field>
        <Field label="Bônus ao bater a meta">
          <select
            className="input"
            value={terms.goal_bonus_enabled}
            onChange={({ target }) => change({ goal_bonus_enabled: Number(target.value) })}
          >
            <option value={0}>Não pagar bônus</option>
            <option value={1}>Pagar bônus automaticamente</option>
          </select>
        </Field>
        <Field label="Tipo do bônus">
          <select
            className="input"
            value={terms.goal_bonus_type}
            onChange={({ target }) =>
              change({ goal_bonus_type: target.value as 'fixed' | 'percent', goal_bonus_value: 0 })
            }
          >
            <option value="fixed">Valor fixo (R$)</option>
            <option value="percent">Percentual sobre vendas (%)</option>
          </select>
        </Field>
        <Field label="Valor do bônus">
          {terms.goal_bonus_type === 'percent' ? (
            <NumberInput
              value={terms.goal_bonus_value}
              decimals={2}
              max={100}
              ariaLabel="Valor do bônus"
              onValueChange={goal_bonus_value => change({ goal_bonus_value })}
            />
          ) : (
            <MoneyInput
              value={terms.goal_bonus_value}
              ariaLabel="Valor do bônus"
              onValueChange={amount => change({ goal_bonus_value: amount ?? 0 })}
            />
          )}
        </Field>
        {vendor && (
          <Field label="Status">
            <select
              className="input"
              value={terms.active}
              onChange={({ target }) => change({ active: Number(target.value) })}
            >
              <option value={1}>Ativo</option>
              <option value={0}>Desativado</option>
            </select>
          </Field>
        )}
        <Field label="Observações" full>
          <textarea className="input" name="notes" rows={4} defaultValue={vendor?.notes ?? ''} />
        </Field>
      </div>
    </Dialog>
  )
}
