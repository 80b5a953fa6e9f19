import { idOf, textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { Check } from '../../../../ui/shell/kit/choices/Check'
import { Dialog } from '../../../../ui/shell/kit/dialogs/Dialog'
import { leadThroughForm } from '../../../../ui/shell/kit/fields/next-field'
import { numberText } from '../../../../ui/shell/kit/fields/number-text'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { TextField } from '../../../../ui/shell/kit/record/fields'
import { RecordContext, useEdited, useRecord } from '../../../../ui/shell/kit/record/record'
import { useAction } from '../../../../ui/shell/request'
import { todayLocal } from '../../../../ui/shell/words/dates'
import type { PlanListRow } from '../../main/plans/plans'
import { TutorField, usePetsOf } from '../frame/TutorAndPet'
import type { Tutor } from '../frame/use-petshop'

/** A tutor buys a plan, for some animals or for all. Only the button confirms it: Enter in a field sells nothing. */
export function PlanContractDialog({
  plan,
  tutor,
  onClose,
  onSaved,
}: {
  plan: PlanListRow
  tutor?: Tutor
  onClose(): void
  onSaved(): void
}) {
  const { record, edit } = useEdited(() => {
    const record = { customerId: tutor?.id ?? '', startsOn: todayLocal(), petIds: [] }
    return { record, loaded: record }
  })
  const sell = useAction('petshop:plan-contract:save', () => {
    onSaved()
    notify('Plano contratado e créditos liberados.')
  })
  const customerId = idOf(record.customerId)
  const confirm = () =>
    sell({ planId: plan.id, customerId, petIds: petIdsOf(record.petIds), startsOn: textOf(record.startsOn) })
  return (
    <Dialog
      title={`Contratar ${plan.name}`}
      wide
      busy={sell.busy}
      onKeyDown={leadThroughForm}
      onClose={onClose}
      actions={
        <>
          <Button disabled={sell.busy} onClick={onClose}>
            Cancelar
          </Button>
          <Button look="primary" busy={sell.busy} disabled={!customerId} onClick={confirm}>
            Confirmar contratação
          </Button>
        </>
      }
    >
      <small className="quiet">
        {numberText(plan.credits_total)} crédito(s) • {plan.validity_days} dias • {currency(plan.price)}
      </small>
      <RecordContext value={{ record, loaded: record, edit, refusals: [] }}>
        <div className="fields">
          <TutorField tutor={tutor} />
          <TextField name="startsOn" label="Início" type="date" />
        </div>
        <Pets />
      </RecordContext>
      <Notice of={sell} />
    </Dialog>
  )
}

const petIdsOf = (value: unknown) => value as readonly number[]

function Pets() {
  const { record, edit } = useRecord()
  const pets = usePetsOf(record.customerId)
  const ticked = petIdsOf(record.petIds)
  if (!pets.length) return null
  return (
    <fieldset className="petshop-boxes">
      <legend className="quiet">Sem pet marcado, o plano vale para todos os pets do tutor.</legend>
      {pets.map(({ id, name }) => (
        <Check
          key={id}
          checked={ticked.includes(id)}
          onChange={on => edit({ petIds: on ? [...ticked, id] : ticked.filter(other => other !== id) })}
        >
          {name}
        </Check>
      ))}
    </fieldset>
  )
}
