/*
 * Takes in what a register did since its last push and tells it what was accepted and what still
 * waits. Presence, profile and cash sessions are stored first, then stock is moved for sales and
 * loose movements, and the sales themselves are kept last. The answer is put together afterwards,
 * so its revisions and counts already include this push.
 */
import { type CompanyAsk, type CompanyRoutes, now, number, record, records, text } from '../ask'
import { deviceOf, deviceRole, keepPresence } from '../devices'
import { moveOnce, takeSale } from '../ledger/ledger'
import { movementOf } from '../ledger/sale-movements'
import type { Company, Json } from '../state'
import { fiscalPart, keepProfile, profileStatus } from './accounts'
import { keepSession } from './cash/cash'
import { masterState } from './master'
import { keepSale } from './sales/sales'

export const pushRoutes: CompanyRoutes = { 'POST /api/sync/push': push }

/** What a register did since its last push. Everything may come twice and counts once. */
function push(ask: CompanyAsk) {
  const { company, body } = ask
  const device = deviceOf(ask)
  const role = deviceRole(company, device)
  keepPresence(device, record(body.presence))
  // The company's profile is taken from the Host alone; what a terminal sends in that field is
  // ignored.
  if (role.isHost) keepProfile(company, profileOf(record(body.companyProfile)))
  for (const session of records(body.cashSessions)) keepSession(company, device, session)

  // Read before stock is touched, whereas currentRevision is read for the answer afterwards, so
  // the two enclose whatever this push changed.
  const pullFromRevision = company.catalogRevision
  const sales = records(body.sales)
  // Item keys by sale, for takeSale. A stock entry whose sale is not in the same push gets
  // undefined.
  const lines = new Map(sales.map(sale => [sale.syncUuid, records(sale.items).map(item => text(item.itemKey))]))
  const outcomes = records(body.inventorySales).map(sale =>
    takeSale(company, device.id, sale, lines.get(sale.syncUuid)),
  )
  const movements = records(body.stockMovements).map(movementOf)
  // Movements for products outside the catalog are not applied. They are left out of
  // acceptedMovementKeys and counted as pending.
  const [known, unknown] = [true, false].map(inCatalog =>
    movements.filter(movement => company.catalog.has(movement.catalogKey) === inCatalog),
  ) as [typeof movements, typeof movements]
  // The filter is there for its effect: moveOnce runs for each known movement, and those it
  // answers with a truthy value are counted. A known movement is reported as accepted either way.
  const applied = known.filter(movement => moveOnce(company, movement, device.id)).length

  const accepted = sales.map(sale => keepSale(company, device.id, sale))
  const waiting = outcomes.filter(outcome => outcome.unknownProducts.length > 0)
  // A set, so a product missing from two sales and one movement gives pendingProducts 1 but
  // pending 3.
  const unknownProducts = new Set([
    ...waiting.flatMap(outcome => outcome.unknownProducts),
    ...unknown.map(movement => movement.catalogKey),
  ])

  return {
    ok: true,
    accepted,
    catalogStock: {
      acceptedSales: outcomes.filter(outcome => !waiting.includes(outcome)).map(outcome => outcome.uuid),
      pendingSaleIds: waiting.map(outcome => outcome.uuid),
      acceptedMovementKeys: known.map(movement => movement.movementKey),
      pullFromRevision,
      currentRevision: company.catalogRevision,
      applied: applied + outcomes.reduce((sum, outcome) => sum + outcome.applied, 0),
      pendingProducts: unknownProducts.size,
      pending: waiting.length + unknown.length,
    },
    deviceId: device.id,
    deviceRole: role,
    // A terminal alone reads it, and it can be large.
    ...(!role.isHost && isBehind(company, record(body.masterSync)) && { master: masterState(company) }),
    serverTime: now(),
    cloudVersion: 'local',
    commandsPending: company.commands.filter(one => one.deviceId === device.id && one.status === 'pending').length,
    branding: company.branding,
    companyProfileStatus: profileStatus(company),
    ...fiscalPart(company),
  }
}

const isBehind = ({ master }: Company, { revision }: Json) => number(revision) < master.revision

/** The push names the company's fields a little differently from the profile itself. */
function profileOf({
  companyName: _,
  companyPhone: __,
  contactPhone: ___,
  updatedAt: ____,
  ...profile
}: ReturnType<typeof record>) {
  return profile
}
