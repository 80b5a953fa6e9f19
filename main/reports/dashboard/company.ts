import { hostname } from 'node:os'
import { type Fields, listOf, numberOf, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { roundCurrency } from '../../../common/money'
import type {
  CashRankingRow,
  DashboardManagement,
  DashboardPeriod,
  OpenCashRow,
  OperatorRankingRow,
} from '../../../common/reports/dashboard'
import { getSetting } from '../../frame/settings'
import { salesFigures, sumOf } from './figures'
import { mostFirst } from './rankings'

type Sums = { revenue: number; profit: number; saleCount: number }

/** What this computer knows by itself. */
export type OwnFigures = Sums & {
  openCashRows: OpenCashRow[]
  /** Of what was sold, also on credit. */
  sold: Rankings
  /** Of what came in: so the cloud counts the other registers. */
  cameIn: Rankings
}

export type Rankings = { cashRanking: CashRankingRow[]; operatorRanking: OperatorRankingRow[] }

type CompanyFigures = Pick<OwnFigures, 'openCashRows'> &
  Rankings &
  Pick<DashboardManagement, 'openCashCount' | 'company'>

/**
 * All registers of the company, as the cloud last told of them. That may be hours ago, so this computer's part gives way
 * to what it knows itself; the others keep what they last told, and what the cloud leaves out stays this computer's own.
 */
export function companyFigures(answer: unknown, period: DashboardPeriod, own: OwnFigures): CompanyFigures {
  const told = recordOf(recordOf(answer).dashboard)
  const devices = listOf(told.devices)
  const here = thisDevice(devices)
  const others = devices.filter(device => device !== here)
  const elsewhere = others.filter(({ cash_open }) => cash_open)
  const openCashRows = [...own.openCashRows, ...elsewhere.map(openCashRow)]
  const { cashRanking, operatorRanking } = devices.some(({ period_gross_cents }) => isTold(period_gross_cents))
    ? rankings(devices, here, own.cameIn)
    : own.sold
  return {
    openCashRows,
    openCashCount: !isTold(told.openCashCount)
      ? openCashRows.length
      : numberOf(told.openCashCount) + (here ? own.openCashRows.length - (here.cash_open ? 1 : 0) : 0),
    cashRanking,
    operatorRanking,
    ...(devices.length && {
      company: {
        ...companySums(told, devices, here, period, own),
        onlineComputers: numberOf(told.onlineCount),
        totalComputers: numberOf(told.totalDevices ?? devices.length),
      },
    }),
  }
}

const isTold = (value: unknown): boolean => value !== undefined && value !== null
const reais = (cents: unknown): number => numberOf(cents) / 100

/** Two computers may have the same name, but not the same id. */
const thisDevice = (devices: readonly Fields[]): Fields | undefined =>
  devices.find(({ device_id }) => device_id && textOf(device_id) === getSetting('cloud_device_id')) ??
  devices.find(({ computer_name }) => textOf(computer_name).toLowerCase() === hostname().toLowerCase())

const nameOf = ({ device_name, computer_name }: Fields): string => textOf(device_name) || textOf(computer_name)

function openCashRow(device: Fields): OpenCashRow {
  const [targetDeviceId, cashSessionId] = [textOf(device.device_id), textOf(device.cash_session_id)]
  return {
    id: `remote-${targetDeviceId}-${cashSessionId}`,
    operator_name: textOf(device.operator_name) || 'Operador',
    work_shift_label: `Caixa ${nameOf(device)}`.trim(),
    opened_at: textOf(device.cash_opened_at),
    opening_amount: 0,
    expected_amount: reais(device.cash_expected_cents),
    sale_count: numberOf(device.today_sale_count),
    sales_total: reais(device.today_gross_cents),
    remote: true,
    targetDeviceId,
    cashSessionId,
    device_name: nameOf(device),
    register_code: textOf(device.register_code),
    online: device.online === true,
  }
}

function companySums(
  told: Fields,
  devices: readonly Fields[],
  here: Fields | undefined,
  period: DashboardPeriod,
  own: OwnFigures,
): Sums {
  /** The company's sum with what this computer has sold by now in place of what it had told. */
  const current = (sum: unknown, ownPart: unknown, now: number) =>
    !isTold(sum) ? now : isTold(ownPart) ? roundCurrency(numberOf(sum) - numberOf(ownPart) + now) : numberOf(sum)
  const ofAll = (field: string) =>
    devices.some(device => isTold(device[field]))
      ? devices.reduce((sum, device) => sum + numberOf(device[field]), 0)
      : undefined
  const inReais = (sum: unknown, ownPart: unknown, now: number) => current(sum, ownPart, now * 100) / 100

  if (period === 'custom')
    return {
      revenue: inReais(ofAll('period_gross_cents'), here?.period_gross_cents, own.revenue),
      profit: inReais(ofAll('period_profit_cents'), here?.period_profit_cents, own.profit),
      saleCount: current(ofAll('period_sale_count'), here?.period_sale_count, own.saleCount),
    }
  // By computer the cloud tells the profit of a period alone: the day's is known where that period is the day.
  const ownProfit = period === 'today' ? here?.period_profit_cents : undefined
  return {
    revenue: inReais(told.todayGrossCents, here?.today_gross_cents, own.revenue),
    profit: inReais(told.todayProfitCents, ownProfit, own.profit),
    saleCount: current(ofAll('today_sale_count'), here?.today_sale_count, own.saleCount),
  }
}

function rankings(devices: readonly Fields[], here: Fields | undefined, own: Rankings): Rankings {
  const ownRows = own.cashRanking.filter(({ is_current }) => is_current)
  const rows = devices.map((device, at) => {
    const isCurrent = device === here
    const figures = isCurrent
      ? { session_count: sumOf(ownRows, 'session_count'), ...salesFigures(ownRows) }
      : { session_count: numberOf(device.period_cash_sessions), ...salesFigures([periodFigures(device)]) }
    return {
      rank: 0,
      device_key: textOf(device.device_id),
      cash_name: `Caixa ${textOf(device.register_code) || nameOf(device) || at + 1}`,
      is_current: isCurrent,
      ...figures,
      operator_name: textOf(device.operator_name) || 'Sem operador',
      work_shift: textOf(device.work_shift),
      online: device.online === true,
    }
  })

  // Who sold here is known; of another register only who is there now.
  const people = new Map<string, OperatorRankingRow>(own.operatorRanking.map(row => [row.operator_name, row]))
  for (const { is_current, operator_name, sale_count, revenue, profit, average_ticket } of rows) {
    if (is_current) continue
    const known = people.get(operator_name)
    const there = { rank: 0, operator_name, sale_count, revenue, profit, average_ticket }
    people.set(operator_name, known ? { ...known, ...salesFigures([known, there]) } : there)
  }
  return { cashRanking: inOrder(rows), operatorRanking: inOrder([...people.values()]) }
}

const periodFigures = (device: Fields) => ({
  sale_count: numberOf(device.period_sale_count),
  revenue: reais(device.period_gross_cents),
  profit: reais(device.period_profit_cents),
})

const inOrder = <Row extends { rank: number; revenue: number }>(rows: readonly Row[]): Row[] =>
  mostFirst(rows).map((row, at) => ({ ...row, rank: at + 1 }))
