/*
 * Edits one employee, or creates one when `employee` is null. The values live in two places: name,
 * username, e-mail and PIN are read from the form at submit, while role, permissions, active flag
 * and shift sit in the `access` state, where several controls can change them together. Submitting
 * merges both into one "operator:save" call, whose callback reports how the Cloud step went and
 * then calls onSaved.
 */
import { Check as CheckIcon } from 'lucide-react'
import { useState } from 'react'
import { textOf } from '../../../../common/fields'
import { permissionLabels } from '../../../../common/people/roles'
import { ShiftChoice } from '../../../cash/form/ShiftChoice'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { Check } from '../../../shell/kit/choices/Check'
import { Switch } from '../../../shell/kit/choices/Switch'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { leadThroughForm } from '../../../shell/kit/fields/next-field'
import { PinInput495 } from '../../../shell/kit/fields/PinInput495'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { useAction } from '../../../shell/request'
import { type Access, accessOf, type Employee, presetOf, roleDescriptions, roleLabel, teamRoles } from './employee'

/** One person's record, access and PIN. Without an employee it is a new one. */
export function EmployeeEditor({
  employee,
  onSaved,
  onClose,
}: {
  /**
   * Null means a new person: the id goes out as undefined, the PIN becomes required and access
   * starts from the cashier preset. For an existing employee the PIN may stay empty, which by the
   * field's hint keeps the current one.
   */
  employee: Employee | null
  /**
   * Called once the employee is saved on this Host, even if the Cloud has not received the change
   * yet.
   */
  onSaved(): void
  onClose(): void
}) {
  // The initializer runs only at mount, so a later change of the `employee` prop does not reach
  // this state. Showing another person needs a fresh mount.
  const [access, setAccess] = useState(() => accessOf(employee))
  // Merges a part into the latest state through the updater form, so two changes made in one event
  // both survive. The merge is shallow: a new shift or permission list replaces the old one whole.
  const change = (part: Partial<Access>) => setAccess(now => ({ ...now, ...part }))
  // `sync` speaks of the Cloud alone. If sending failed, the message is a warning with the sync
  // error, or with the advice to use Sincronizar when there is no error text, because the record
  // itself is saved.
  const save = useAction('operator:save', ({ sync }) => {
    if (sync.ok) notify('Funcionário salvo e enviado ao Cloud. O PIN já pode ser sincronizado nos caixas.')
    else
      notify(
        `Funcionário salvo neste Host. Envio aos caixas pendente: ${sync.error || 'use Sincronizar quando a conexão voltar.'}`,
        'warning',
      )
    onSaved()
  })
  // Role and permissions are separate values. Picking a role in the select or on a card replaces
  // the permissions with that role's preset, dropping personal changes, while ticking a single
  // permission leaves the role alone. The pair that is sent may therefore differ from the preset
  // until "Restaurar função" applies it again, with cashier standing in for an empty role.
  // "Somente autorizar sangria" skips the preset and sets manager with one permission.
  const { role, permissions, active, shift } = access
  // The "*" entry covers every permission without listing it, so all boxes show as ticked and are
  // locked. Unticking one could have no effect: the filter would look for a key that is not in the
  // list and leave "*" in place. To narrow such access, "*" first has to go, by a role whose
  // preset lacks it or by the button that sets the single withdrawal permission.
  const everything = permissions.includes('*')

  // A role outside teamRoles gets an option of its own, because a select cannot show a value for
  // which it has no option. The PIN field receives the save error only when `save.asks` is "pin",
  // while the footer shows any save error in place of its status text. Ticking a box appends its
  // key and unticking filters it out: ["a"] with "b" ticked becomes ["a", "b"], and unticking "a"
  // then leaves ["b"].
  return (
    <Dialog
      title={employee ? 'Editar funcionário e função' : 'Novo funcionário'}
      extraWide
      className="team-editor"
      keepsTyped
      // Behind the PIN comes what this person may do.
      onKeyDown={leadThroughForm}
      busy={save.busy}
      onClose={onClose}
      onSubmit={form =>
        save({
          id: employee?.id,
          name: textOf(form.get('name')),
          username: textOf(form.get('username')),
          email: textOf(form.get('email')),
          pin: textOf(form.get('pin')),
          role,
          permissions,
          active,
          workShift: shift.code,
          shiftStart: shift.start,
          shiftEnd: shift.end,
        })
      }
      actions={
        <>
          {save.error ? (
            <Notice of={save} />
          ) : (
            <p className="quiet" role="status">
              {save.busy
                ? 'Salvando e conferindo o envio ao Cloud…'
                : 'O PIN é individual. As permissões valem em todos os caixas.'}
            </p>
          )}
          <DialogActions busy={save.busy && 'Salvando…'} onCancel={onClose}>
            Salvar e sincronizar
          </DialogActions>
        </>
      }
    >
      <Notice>
        <b>Um cadastro para todos os caixas</b>
        <br />
        Preencha os dados, escolha uma função e salve. O envio ao Cloud será conferido ao concluir.
      </Notice>
      <div className="team-halves">
        <section>
          <Head above="01 · IDENTIFICAÇÃO E ACESSO" title="Quem vai usar o PDV?" />
          <div className="fields">
            <Field label="Nome">
              <input className="input" name="name" required autoFocus defaultValue={employee?.name} />
            </Field>
            <Field label="Usuário">
              <input
                className="input"
                name="username"
                required
                autoComplete="off"
                spellCheck={false}
                defaultValue={employee?.username}
              />
            </Field>
            <Field label="E-mail">
              <input className="input" name="email" type="email" defaultValue={employee?.email ?? ''} />
            </Field>
            <Field
              label="PIN exclusivo"
              hint={employee ? 'Deixe vazio para manter o PIN atual.' : 'Use de 4 a 8 números, diferente dos demais.'}
            >
              <PinInput495
                name="pin"
                autoComplete="new-password"
                pattern="[0-9]*"
                minLength={4}
                required={!employee}
                refusal={save.asks === 'pin' && save.error}
              />
            </Field>
            <Field label="Função selecionada">
              <select className="input" value={role} onChange={({ target }) => change(presetOf(target.value))}>
                {!teamRoles.some(known => known === role) && <option value={role}>{role}</option>}
                {teamRoles.map(known => (
                  <option key={known} value={known}>
                    {roleLabel(known)}
                  </option>
                ))}
              </select>
            </Field>
            <Switch checked={active} onChange={on => change({ active: on })}>
              <span className="two">
                Funcionário ativo
                <small className="quiet">Desative para bloquear a entrada sem apagar o histórico.</small>
              </span>
            </Switch>
          </div>
        </section>
        <section>
          <Head
            above="TURNO DE TRABALHO"
            title="Separe operadores e fechamentos por período"
            below="O turno escolhido fica gravado na abertura do caixa e aparece nos relatórios, mesmo que o cadastro seja alterado depois."
          />
          <ShiftChoice
            shift={shift}
            onChange={next => change({ shift: next })}
            startLabel="Início do turno"
            endLabel="Fim do turno"
          />
        </section>
      </div>
      <section>
        <Head above="02 · FUNÇÃO E ACESSOS" title="Permissões prontas para cada trabalho" />
        <fieldset className="menu team-roles" aria-label="Função">
          {teamRoles.map(known => (
            <button key={known} type="button" aria-pressed={known === role} onClick={() => change(presetOf(known))}>
              <span className="two">
                {roleLabel(known)}
                <small>{roleDescriptions[known]}</small>
              </span>
              {known === role && <Icon of={CheckIcon} />}
            </button>
          ))}
        </fieldset>
      </section>
      <section>
        <Head above="PERMISSÕES PERSONALIZADAS" title="Ajuste somente o que esta pessoa pode fazer">
          <span className="team-actions">
            <Button look="ghost" onClick={() => change({ role: 'manager', permissions: ['cash_withdrawal'] })}>
              Somente autorizar sangria
            </Button>
            <Button look="ghost" onClick={() => change(presetOf(role || 'cashier'))}>
              Restaurar função
            </Button>
          </span>
        </Head>
        <div className="team-permissions">
          {Object.entries(permissionLabels).map(([key, label]) => (
            <Check
              key={key}
              checked={everything || permissions.includes(key)}
              disabled={everything}
              onChange={on =>
                change({ permissions: on ? [...permissions, key] : permissions.filter(other => other !== key) })
              }
            >
              {label}
            </Check>
          ))}
        </div>
      </section>
    </Dialog>
  )
}
