import { type Fields, numberOf, textOf } from '../../../../common/fields'
import { CustomerAssetForm } from '../../../../ui/customers/editor/assets/CustomerAssetForm'
import { rendererApi } from '../../../../ui/shell/client'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { MoneyField, NumberField, SelectField, TextAreaField, TextField } from '../../../../ui/shell/kit/record/fields'
import { type Refusal, useRecord } from '../../../../ui/shell/kit/record/record'
import type { PlanListRow } from '../../main/plans/plans'
import { changesIn } from '../frame/changes'
import { Refused } from '../frame/Refused'
import { refuse, refuseBy } from '../frame/refuse'
import { billingCycles, planForm, servicesIn } from './plan-form'

/** What tutors can buy ahead. Those who have bought it keep what they were sold. */
export function PlanDialog({
  plan,
  onClose,
  onSaved,
}: {
  /** Missing for a new one. */
  plan: PlanListRow | undefined
  onClose(): void
  onSaved(id: number): void
}) {
  async function save(typed: Fields, loaded: Fields): Promise<Refusal | undefined> {
    if (!textOf(typed.name)) return refuse('Informe o nome do plano.', 'name')
    const now = plan && (await planNow(plan))
    const record: Fields = now ? { ...planForm(now), ...changesIn(loaded, typed) } : typed
    const { id } = await rendererApi.invoke('petshop:plan:save', {
      ...(now && { id: now.id, rules: now.rules, active: now.active }),
      name: textOf(record.name),
      description: textOf(record.description),
      price: numberOf(record.price),
      billingCycle: textOf(record.billingCycle),
      validityDays: numberOf(record.validityDays),
      creditsTotal: numberOf(record.creditsTotal),
      services: servicesIn(textOf(record.services), now?.services ?? []),
    })
    onSaved(id)
    notify('Plano salvo.')
    return undefined
  }

  return (
    <CustomerAssetForm
      title={plan ? 'Editar plano' : 'Novo plano'}
      eyebrow="Créditos e serviços são congelados no momento da contratação."
      saveLabel="Salvar plano"
      stored={plan && planForm(plan)}
      blank={planForm()}
      first="name"
      save={save}
      refusalOf={refuseBy([[/créditos/, 'creditsTotal']])}
      onClose={onClose}
    >
      <PlanFields />
    </CustomerAssetForm>
  )
}

/** All of a plan is saved at once: what was not touched here, as it is by then. */
async function planNow(plan: PlanListRow): Promise<PlanListRow> {
  const plans = await rendererApi.invoke('petshop:plans:list', { includeInactive: true })
  return plans.find(({ id }) => id === plan.id) ?? plan
}

function PlanFields() {
  const { record } = useRecord()
  const figure = (name: string) => (record[name] === null ? null : numberOf(record[name]))
  return (
    <>
      <Refused />
      <div className="fields">
        <TextField name="name" label="Nome" full maxLength={160} />
        <MoneyField name="price" label="Preço" value={figure('price')} />
        {/* Below zero it is refused in words, not quietly made into another number. */}
        <NumberField name="creditsTotal" label="Créditos" decimals={2} min={null} value={figure('creditsTotal')} />
        <NumberField name="validityDays" label="Validade (dias)" decimals={0} min={1} required />
        <SelectField name="billingCycle" label="Ciclo" options={billingCycles} />
        <TextAreaField name="description" label="Descrição" rows={3} />
        <TextAreaField name="services" label="Serviços incluídos (um por linha)" rows={5} />
      </div>
    </>
  )
}
