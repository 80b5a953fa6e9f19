import { calendarDay, shiftDate, wholeDate } from '../../../common/dates'
import { idOf, textOf } from '../../../common/fields'
import { type WorkShiftCode, workShiftCodes } from '../../../common/people/work-shifts'
import type { ReportRequest, ReportScope } from '../../../common/reports/request'
import { namesOfRegister, registersElsewhere } from '../../computer/register'
import { businessDate, businessInstants } from '../../frame/clock'
import { saleBusinessDateSql } from '../daily'

const mostNames = 80
const longestName = 180
/** Without a beginning a report covers the 30 days up to its end. */
const usualDays = 30
/** While somebody types a year it is 0002 and 0202 for a moment. No calendar has a period that came before such a one. */
const [firstDay, lastDay] = ['1900-01-01', '2999-12-31']

/** What was asked, as it holds. Whatever isn't understood counts as not said. */
export function reportScope(request: ReportRequest): ReportScope {
  const day = (value: unknown) => withinReach(calendarDay(wholeDate(value)))
  const end = day(request.dateTo) || businessDate()
  return {
    start: day(request.dateFrom) || shiftDate(end, 1 - usualDays),
    end,
    operatorId: idOf(request.operatorId),
    workShift: isWorkShift(request.workShift) ? request.workShift : '',
    cashDevice: nameOf(request.cashDevice),
    operatorNames: namesOf(request.operatorNames),
    workShifts: namesOf(request.workShifts).filter(isWorkShift),
    cashDevices: namesOf(request.cashDevices),
  }
}

const withinReach = (day: string) => day && [firstDay, day, lastDay].sort()[1]!

const isWorkShift = (code: unknown): code is WorkShiftCode => (workShiftCodes as unknown[]).includes(code)
const nameOf = (value: unknown) => textOf(value).slice(0, longestName)

function namesOf(list: unknown): string[] {
  const names = new Set<string>()
  for (const value of Array.isArray(list) ? list : []) {
    const name = nameOf(value)
    if (name) names.add(name)
    if (names.size === mostNames) break
  }
  return [...names]
}

/** Somebody asked for certain people, shifts or registers. */
export const isNarrowed = (scope: ReportScope): boolean => chosenFilters(scope).length > 0

/** Nothing isn't zero: what another register sold lies there and in the cloud, and a report without it would say "0,00". */
export function assertOwnRegisters({ cashDevices }: Pick<ReportScope, 'cashDevices'>): void {
  if (registersElsewhere(cashDevices).length)
    throw new Error(
      'Este relatório conta só o que foi vendido neste computador. Tire os outros caixas da escolha, ou veja as vendas deles em Visão geral.',
    )
}

/** For what knows the single operator, shift and register alone. */
export const withoutLists = (scope: ReportScope): ReportScope => ({
  ...scope,
  operatorNames: [],
  workShifts: [],
  cashDevices: [],
})

/** Beside `sales s`: whose register and whose operator the conditions below ask for. */
export const saleCompanions =
  'LEFT JOIN cash_sessions cs ON cs.id = s.cash_session_id LEFT JOIN users u ON u.id = s.operator_id'

const sessionDevice = "COALESCE(cs.device_fingerprint, '')"

/** What a sale belongs to, where `s`, `cs` and `u` are joined. */
export const saleSql = {
  day: saleBusinessDateSql,
  time: "COALESCE(NULLIF(s.business_time, ''), SUBSTR(s.created_at, 12, 8))",
  shift: "COALESCE(NULLIF(cs.work_shift, ''), NULLIF(u.work_shift, ''), 'morning')",
  operator: "COALESCE(NULLIF(s.operator_name, ''), NULLIF(u.name, ''), 'Operador')",
  /** The register that made it, also where the sale came from another computer. */
  device: `COALESCE(NULLIF(s.origin_device_id, ''), ${sessionDevice})`,
}

const filters = ['operatorId', 'workShift', 'cashDevice', 'operatorNames', 'workShifts', 'cashDevices'] as const
type Filter = (typeof filters)[number]
type Conditions = Record<Filter, string>

const among = (list: Filter) => `IN (SELECT value FROM json_each(@${list}))`

const ofSale: Conditions = {
  operatorId: 's.operator_id = @operatorId',
  workShift: `${saleSql.shift} = @workShift`,
  cashDevice: `${sessionDevice} ${among('cashDevice')}`,
  operatorNames: `${saleSql.operator} ${among('operatorNames')}`,
  workShifts: `${saleSql.shift} ${among('workShifts')}`,
  cashDevices: `${saleSql.device} ${among('cashDevices')}`,
}

const ofSession: Conditions = {
  operatorId: 'cs.operator_id = @operatorId',
  workShift: "COALESCE(NULLIF(cs.work_shift, ''), 'morning') = @workShift",
  cashDevice: `${sessionDevice} ${among('cashDevice')}`,
  operatorNames: `COALESCE(NULLIF(cs.operator_name, ''), 'Operador') ${among('operatorNames')}`,
  workShifts: `COALESCE(NULLIF(cs.work_shift, ''), 'morning') ${among('workShifts')}`,
  cashDevices: `${sessionDevice} ${among('cashDevices')}`,
}

/**
 * A condition for a WHERE, and the values for it and for the period: @start and @end are days of the shop, and what was
 * stored as an instant belongs to them when @from <= it < @until.
 */
const narrowedBy = (conditions: Conditions) => (scope: ReportScope) => ({
  where:
    chosenFilters(scope)
      .map(filter => conditions[filter])
      .join(' AND ') || 'TRUE',
  values: {
    ...scope,
    ...businessInstants(scope.start, scope.end),
    operatorNames: JSON.stringify(scope.operatorNames),
    workShifts: JSON.stringify(scope.workShifts),
    cashDevice: registerNames([scope.cashDevice]),
    cashDevices: registerNames(scope.cashDevices),
  },
})

/** Of a chosen register, whatever its rows call it. */
const registerNames = (chosen: readonly string[]) => JSON.stringify(chosen.flatMap(namesOfRegister))

const chosenFilters = (scope: ReportScope): Filter[] => filters.filter(filter => String(scope[filter] || '') !== '')

/** For `sales s` with its companions. */
export const saleScope = narrowedBy(ofSale)

/** The same, where a register is the one whose cash session was open, whoever made the sale. */
export const saleScopeBySession = narrowedBy({ ...ofSale, cashDevices: ofSession.cashDevices })

/** For `cash_sessions cs` alone: what went through the drawers. */
export const sessionScope = narrowedBy(ofSession)
