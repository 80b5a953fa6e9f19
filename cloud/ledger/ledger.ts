import { records, text } from '../ask'
import type { Company, Json, Movement } from '../state'
import { lineOf, movementsOf } from './sale-movements'
import { move } from './shelf'

/** The company's stock ledger: what every register sold or moved reaches each product once. */

const cancelled = new Set([
  'cancelled',
  'canceled',
  'cancelada',
  'cancelado',
  'voided',
  'refunded',
  'estornada',
  'estornado',
])

/** False when the key was applied before. */
export function moveOnce(company: Company, movement: Movement, deviceId: string): boolean {
  if (company.movements.has(movement.movementKey)) return false
  company.movements.add(movement.movementKey)
  move(company, movement, deviceId)
  return true
}

type SaleOutcome = { uuid: string; applied: number; unknownProducts: string[] }

/**
 * A sale takes its whole stock or none: with a product that the catalog lacks it waits. Each of its lines counts once, and
 * one that it no longer has is given back: an edited sale comes with new ones. `alsoListed` are lines that are told
 * elsewhere, since those whose product is gone aren't among the sale's goods any more.
 */
export function takeSale(
  company: Company,
  deviceId: string,
  sale: Json,
  alsoListed: readonly string[] = [],
): SaleOutcome {
  const uuid = text(sale.syncUuid)
  const known = company.sales.get(uuid) ?? { uuid, deviceId, record: {}, taken: [] }
  company.sales.set(uuid, known)
  // A computer may have taken another's place; a phone's sale stays its own.
  if (company.devices.some(({ id }) => id === known.deviceId)) known.deviceId = deviceId
  const giveBack = (movement: Movement) => move(company, { ...movement, delta: -movement.delta }, deviceId)

  const movements = movementsOf(company, sale)
  if (cancelled.has(text(sale.status).toLowerCase())) {
    const { taken } = known
    taken.forEach(giveBack)
    // A sale cancelled before it ever came here took nothing, and nothing may take its stock later.
    for (const { movementKey } of movements) company.movements.add(movementKey)
    known.taken = []
    return { uuid, applied: taken.length, unknownProducts: [] }
  }

  const unknownProducts = movements.map(movement => movement.catalogKey).filter(key => !company.catalog.has(key))
  if (unknownProducts.length > 0) return { uuid, applied: 0, unknownProducts }

  const lines = new Set([
    ...movements.map(lineOf),
    ...records(sale.items).map(item => text(item.itemKey)),
    ...alsoListed,
  ])
  const [stays, gone] = [true, false].map(has => known.taken.filter(movement => lines.has(lineOf(movement)) === has))
  gone!.forEach(giveBack)
  const settled = new Set(stays!.map(lineOf))
  const fresh = movements.filter(movement => !settled.has(lineOf(movement)) && moveOnce(company, movement, deviceId))
  known.taken = [...stays!, ...fresh]
  return { uuid, applied: gone!.length + fresh.length, unknownProducts }
}
