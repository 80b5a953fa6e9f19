import type { Fields } from '../../../../common/fields'
import { isRecord, recordOf } from '../../../../common/json'
import { deviceRoleState } from '../../../computer/role'
import { now } from '../../../frame/clock'
import { messageOf } from '../../../frame/failure'
import { deviceFingerprint, getSetting } from '../../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../../frame/tenant-context'
import { serverRequest } from '../../../server/request'
import type { StudioScope } from '../period'

/** What the cloud told of all registers, or why it didn't. */
export type CompanySales = { current: Fields; previous: Fields } | { failure: string }

/** Asks for the whole company's sales; without an answer this computer has none but itself to look after. */
export async function askCompanySales(scope: StudioScope): Promise<{ company?: CompanySales; toldAt?: string }> {
  if (!deviceRoleState().isHost || !getSetting('auth_token')) return {}
  const context = tenantRequestContext()
  const ask = (dateFrom: string, dateTo: string) =>
    serverRequest(`/api/sync/company-sales?${queryOf(scope, dateFrom, dateTo)}`, {
      timeout: 30_000,
      retries: 0,
      cacheTtl: 0,
    })
  const asked = ask(scope.start, scope.end)
  const before = ask(scope.previousFrom, scope.previousTo).catch((): Fields => ({}))
  try {
    const current = await asked
    if (!isRecord(current.summary) && !isRecord(recordOf(current.report).summary))
      throw new Error('O servidor não informou as vendas da empresa.')
    return { company: { current: figuresOf(current), previous: figuresOf(await before) }, toldAt: timeOf(current) }
  } catch (error) {
    return { company: { failure: messageOf(error) } }
  } finally {
    assertTenantRequestContext(context)
  }
}

const timeOf = ({ serverTime }: Fields) => (typeof serverTime === 'string' && serverTime) || now()

function queryOf({ operatorNames, workShifts, cashDevices }: StudioScope, dateFrom: string, dateTo: string): string {
  const query = new URLSearchParams({ fingerprint: deviceFingerprint(), page: '1', pageSize: '100', dateFrom, dateTo })
  const lists = { device: cashDevices, operator: operatorNames, shift: workShifts }
  for (const [name, list] of Object.entries(lists)) if (list.length) query.set(`${name}s`, JSON.stringify(list))
  // An older cloud knows one of each.
  for (const [name, list] of Object.entries(lists)) if (list.length === 1) query.set(name, list[0]!)
  return query.toString()
}

/** Without the sales themselves, and without the time, which would make each answer a new one. */
const figuresOf = ({ report, summary, series, cashBreakdown, facets, total }: Fields): Fields => ({
  report,
  summary,
  series,
  cashBreakdown,
  facets,
  total,
})
