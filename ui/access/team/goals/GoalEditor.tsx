/*
 * Draws the dialog in which one person's monthly goal is edited and, for an employee, the vendor
 * credited by default. The row seeds a local draft, every field writes into that draft, and
 * nothing leaves the dialog until it is submitted. Submitting sends the draft with the month and
 * the person's key through the save action, whose busy state and outcome the dialog shows. The
 * caller decides through its two callbacks what follows a save or a close.
 */
import { useState } from 'react'
import type { MonthlyGoal, TeamRow } from '../../../../common/people/team-goals'
import { Check } from '../../../shell/kit/choices/Check'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { leadThroughForm } from '../../../shell/kit/fields/next-field'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useAction } from '../../../shell/request'
import type { TeamMonth } from './use-team-month'

/** What somebody means to sell in a month, and who is credited with it. */
export function GoalEditor({
  row,
  team,
  onSaved,
  onClose,
}: {
  row: TeamRow
  /**
   * Supplies the month the goal belongs to and the vendors offered in the list.
   */
  team: TeamMonth
  onSaved(team: TeamMonth): void
  /**
   * Serves both the dialog's own closing and the cancel button. The draft lives in this
   * component's state, so unmounting it drops whatever was typed.
   */
  onClose(): void
}) {
  // The row is read at mount alone. Figures that are refreshed while the dialog is open therefore
  // don't overwrite what is being typed.
  const [goal, setGoal] = useState(row.goal)
  const [linkedVendorKey, setLink] = useState(row.linkedVendorKey)
  // Merges one part into the newest draft, so a field can't undo another's change: with 10 orders
  // in the draft, an amount of 500 gives both 500 and 10. A new bonus type also puts the bonus
  // back to 0 in the same step, since 50 in money must not turn into 50 percent.
  const change = (part: Partial<MonthlyGoal>) => setGoal(now => ({ ...now, ...part }))
  const save = useAction('team:save', onSaved)
  // Taken from the loaded team and not from the panel's month field, which may already stand on
  // another month while these rows are still in sight. The goal is thus saved to the month it was
  // opened from.
  const { month } = team
  // A vendor's row has no default vendor: the list is hidden, and spreading `false` into the
  // request leaves the key out altogether instead of sending an empty link.
  const employee = row.kind === 'user'
  // Chooses the input and its limits: a percentage takes two decimals and ends at 100, while a
  // money field that was emptied counts as 0. Unticking the bonus hides these fields but keeps
  // type and value in the draft, so ticking it again brings them back.
  const percent = goal.bonusType === 'percent'

  return (
    <Dialog
      title={`Meta de ${row.name} · ${month}`}
      wide
      onKeyDown={leadThroughForm}
      busy={save.busy}
      onClose={onClose}
      onSubmit={() => save({ month, key: row.key, goal, ...(employee && { linkedVendorKey }) })}
      actions={
        <DialogActions busy={save.busy && 'Salvando…'} onCancel={onClose}>
          Salvar meta e vínculo
        </DialogActions>
      }
    >
      <Notice of={save} />
      <p className="quiet">Preencha valor, pedidos ou os dois. Zero deixa aquele critério sem meta.</p>
      <div className="fields">
        <Field label="Valor do mês (R$)">
          <MoneyInput
            value={goal.amount}
            onValueChange={amount => change({ amount: amount ?? 0 })}
            ariaLabel="Valor do mês (R$)"
          />
        </Field>
        <Field label="Pedidos no mês">
          <NumberInput
            value={goal.orders}
            decimals={0}
            max={1_000_000}
            onValueChange={orders => change({ orders })}
            ariaLabel="Pedidos no mês"
          />
        </Field>
        {employee && (
          <Field
            full
            label="Vendedor padrão deste funcionário"
            hint="Aplicado às próximas vendas quando vendedores estiverem ativados."
          >
            <select className="input" value={linkedVendorKey} onChange={({ target }) => setLink(target.value)}>
              <option value="">Sem vínculo automático</option>
              {team.vendors.map(({ key, name }) => (
                <option key={key} value={key}>
                  {name}
                </option>
              ))}
            </select>
          </Field>
        )}
      </div>
      <Check checked={goal.bonusEnabled} onChange={bonusEnabled => change({ bonusEnabled })}>
        Bônus opcional por meta atingida
      </Check>
      {goal.bonusEnabled && (
        <div className="fields">
          <Field label="Tipo de bônus">
            <select
              className="input"
              value={goal.bonusType}
              onChange={({ target }) => change({ bonusType: target.value as MonthlyGoal['bonusType'], bonus: 0 })}
            >
              <option value="fixed">Valor fixo em R$</option>
              <option value="percent">Percentual das vendas do mês</option>
            </select>
          </Field>
          {percent ? (
            <Field label="Bônus (%)">
              <NumberInput
                value={goal.bonus}
                decimals={2}
                max={100}
                onValueChange={bonus => change({ bonus })}
                ariaLabel="Bônus (%)"
              />
            </Field>
          ) : (
            <Field label="Bônus (R$)">
              <MoneyInput
                value={goal.bonus}
                onValueChange={bonus => change({ bonus: bonus ?? 0 })}
                ariaLabel="Bônus (R$)"
              />
            </Field>
          )}
        </div>
      )}
      <p className="quiet">
        O bônus exige todas as metas preenchidas. Cancelamentos recalculam o resultado. A previsão não paga nem lança
        despesas automaticamente.
      </p>
    </Dialog>
  )
}
