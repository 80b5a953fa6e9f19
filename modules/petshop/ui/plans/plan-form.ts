import { creditsPerUnit, type PlanService } from '../../common/plan-services'
import type { PlanListRow } from '../../main/plans/plans'

const nameOf = (service: PlanService): string => (typeof service === 'string' ? service : service.name)

export const billingCycles = [
  ['monthly', 'Mensal'],
  ['quarterly', 'Trimestral'],
  ['annual', 'Anual'],
  ['one_time', 'Avulso'],
] as const

/** Behind a price: how often it is paid. */
export const perCycle = (cycle: string): string =>
  ({ monthly: ' / mês', quarterly: ' / trimestre', annual: ' / ano' })[cycle] ?? ''

/** A plan as its form shows it; without one, a new plan. */
export const planForm = (plan?: PlanListRow) => ({
  name: plan?.name ?? '',
  description: plan?.description ?? '',
  price: plan?.price ?? null,
  billingCycle: plan?.billing_cycle || 'monthly',
  validityDays: plan?.validity_days || 30,
  creditsTotal: plan?.credits_total ?? null,
  services: (plan?.services ?? []).map(nameOf).join('\n'),
})

/** The services of a typed list, one a line. What a known one costs in credits was decided before, and stays. */
export function servicesIn(lines: string, known: readonly PlanService[]): PlanService[] {
  const names = lines.split(/[\r\n]+/).map(line => line.trim())
  return names.filter(Boolean).map(name => ({ name, credits: (known.length && creditsPerUnit(known, name)) || 1 }))
}
