/*
 * Lays the company's figures from the cloud over an overview made on this computer. Sums and
 * groups are read from the answer first, then this computer's part in them is exchanged for its
 * current sales, and profit, comparison and margin are worked out from the result. What the cloud
 * leaves undefined falls back to the local value. The local overview isn't changed; a new object
 * is returned.
 */
import { type Fields, listOf, numberOf, textOf } from '../../../../common/fields'
import { recordOf } from '../../../../common/json'
import { roundCurrency } from '../../../../common/money'
import { someRegisters } from '../../../../common/reports/reach'
import type { StudioGroup, StudioOverview } from '../../../../common/reports/studio'
import { isOwnRegister, registerLabel } from '../../../computer/register'
import { mostFirst } from '../../dashboard/rankings'
import { comparedWith, marginOf } from '../summary'
import { withOwnDays } from '../trend'
import type { CompanySales } from './ask'
import { type ToldSums, toldGroups, toldLists, toldSums, toldTrend } from './told'

/** The overview with the company's figures in place of this computer's, as far as the cloud told them. */
export function ofCompany(local: StudioOverview, company: CompanySales): StudioOverview {
  if ('failure' in company)
    return {
      ...local,
      dataScopeLabel: 'Este caixa • modo local',
      cloudWarning: `O consolidado do Cloud ficou temporariamente indisponível: ${company.failure}`,
    }
  const { current, previous } = company
  const { cashGroups, sums } = withOwnSales(local, current)
  const operatorGroups = toldGroups(current, 'operator')
  const { operatorNames, workShifts, cashDevices } = local.filters
  const { operatingExpenses, waste } = local.summary
  // The sale profit is the company's, but expenses and waste come from this computer's summary.
  // With a sale profit of 51, expenses of 10 and waste of 1, the real profit is 40.
  const { profit: saleProfit, ...told } = sums
  const realProfit = roundCurrency(saleProfit - operatingExpenses - waste)
  const lists = toldLists(current)
  return {
    ...local,
    filters: { ...local.filters, scoped: [operatorNames, workShifts, cashDevices].some(list => list.length > 0) },
    summary: {
      ...local.summary,
      ...told,
      saleProfit,
      realProfit,
      ...comparedWith(toldSums(previous), told),
      marginPercent: marginOf(realProfit, told.revenue),
    },
    trend: withOwnDays(toldTrend(current) ?? [], local.trend),
    payments: lists.payments ?? local.payments,
    topProducts: lists.topProducts ?? local.topProducts,
    peakHours: lists.peakHours ?? local.peakHours,
    cashGroups: cashGroups ?? local.cashGroups,
    operatorGroups: operatorGroups ?? local.operatorGroups,
    ...options(recordOf(current.facets), { cashGroups, operatorGroups, local }),
    cloudManaged: true,
    dataScopeLabel: cashDevices.length ? someRegisters(cashDevices) : 'Todos os caixas da empresa',
    cloudTotal: numberOf(current.total) || told.sales,
  }
}

/**
 * An entry whose id reads as empty text is never taken for this computer.
 */
const isHere = (device: unknown): boolean => textOf(device) !== '' && isOwnRegister(textOf(device))

/**
 * The figures that can be exchanged by register. Cost isn't among them, as groups summed from an
 * older cloud's breakdown carry a cost of 0; gross, discounts, costs, fees, taxes and net revenue
 * therefore stay as told.
 */
const brokenDown = ['sales', 'revenue', 'profit'] as const

/**
 * What the cloud knows of this computer may be hours old, so its part gives way to what was sold here by now. The other
 * registers keep what they last told, and so does all that isn't told by register.
 */
function withOwnSales(local: StudioOverview, answer: Fields): { cashGroups?: StudioGroup[]; sums: ToldSums } {
  const sums = toldSums(answer)
  const told = toldGroups(answer, 'cash')
  const { operatorId, workShift, cashDevice } = local.filters
  // The cloud isn't asked for a single operator, shift or register.
  const comparable = !operatorId && !workShift && !cashDevice
  // The list of devices counts too: a computer that the cloud knows but has no sales of yet takes
  // 0 away and adds its own, as in 90 − 0 + 10 = 100.
  const known =
    told?.some(({ id }) => isHere(id)) || listOf(recordOf(answer.facets).devices).some(one => isHere(one.value))
  // Without told groups, `cashGroups` is undefined and the caller keeps the local ones. In the
  // other two cases the cloud's groups and sums pass unchanged.
  if (!told || !known || !comparable) return { cashGroups: told, sums }

  // This computer's groups as the cloud told them, and as they are here by now. Local groups of
  // other registers are left out, since the cloud's stand for those.
  const [before, now] = [told, local.cashGroups].map(groups => groups.filter(({ id }) => isHere(id)))
  const sum = (groups: readonly StudioGroup[] = [], name: (typeof brokenDown)[number]) =>
    groups.reduce((total, group) => total + group[name], 0)
  // Each sum must lose exactly what its groups lose and gain what they gain, or the total would no
  // longer match the registers listed: 94 − 4 + 10 = 100.
  const current = Object.fromEntries(
    brokenDown.map(name => [name, roundCurrency(sums[name] - sum(before, name) + sum(now, name))]),
  ) as Pick<ToldSums, (typeof brokenDown)[number]>
  // The average is worked out again from the exchanged sums, 100 / 2 = 50, and is 0 when there are
  // no sales.
  return {
    cashGroups: mostFirst([...told.filter(({ id }) => !isHere(id)), ...(now ?? [])]),
    sums: { ...sums, ...current, averageTicket: current.sales && current.revenue / current.sales },
  }
}

type Groups = { cashGroups?: StudioGroup[]; operatorGroups?: StudioGroup[]; local: StudioOverview }

/** What the filters offer. */
function options(facets: Fields, { cashGroups = [], operatorGroups = [], local }: Groups) {
  // Null means that the list wasn't told, and only then do the groups stand in. An empty list
  // stays empty: registers then fall back to the local options, operators offer nothing.
  const told = (list: unknown) => (Array.isArray(list) ? listOf(list) : null)
  const devices = told(facets.devices) ?? cashGroups.map(({ id, name }) => ({ value: id, label: name }))
  /** Computers that were set up alike have one name. */
  const isShared = (name: unknown) => name && devices.filter(({ label }) => label === name).length > 1
  const operators = told(facets.operators) ?? operatorGroups.map(({ name }) => ({ value: name, label: name }))
  // Two registers both named "Balcão" get their own register label behind the name; a third
  // without a name becomes "Caixa 3". The position counts from 1.
  return {
    cashOptions: devices.length
      ? devices.map(({ value, label }, at) => ({
          value: textOf(value),
          label: isShared(label)
            ? `${textOf(label)} • ${registerLabel(textOf(value), at + 1)}`
            : textOf(label) || `Caixa ${at + 1}`,
          cloud: true as const,
        }))
      : local.cashOptions,
    operatorOptions: operators.map(({ value, label }, at) => ({
      id: textOf(value) || textOf(label) || String(at),
      value: textOf(value) || textOf(label),
      name: textOf(label) || textOf(value) || 'Operador',
      cloud: true as const,
    })),
    registerOptions: Array.isArray(facets.registers) ? facets.registers : [],
    shiftOptions: Array.isArray(facets.shifts) ? facets.shifts : [],
  }
}
