/*
 * Lists the drivers, finds one by id, and saves a new or changed one. Both reads share one query
 * that counts a driver's orders on the road, and saveDriver relies on that count before it makes
 * somebody inactive. A save cleans and checks the input, compares the version, writes the driver
 * with an event and gives back the whole list.
 */
import { type Fields, idOf } from '../../../../common/fields'
import { deliveryDrivers } from '../../../../main/database/schema/deliveries'
import { statement } from '../../../../main/database/statements'
import { insertRow, updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { assertDeliveriesHere } from '../access'
import { noteEvent } from '../orders/events'
import type { DeliveryDriver } from '../records'
import { digits, shortText } from '../values'

const drivers = `
  SELECT d.*, (SELECT COUNT(*) FROM gas_orders522 WHERE driver_id = d.id AND status = 'in_transit') AS in_transit
  FROM gas_drivers522 d`

/**
 * Active drivers come first, then by name without regard to how it is written in capitals.
 */
export const driverList = (): DeliveryDriver[] =>
  statement<DeliveryDriver>(state.db, `${drivers} ORDER BY active DESC, pdv_fold(name)`).all()

export const driverById = (id: number): DeliveryDriver | undefined =>
  statement<DeliveryDriver>(state.db, `${drivers} WHERE id = ?`).get(id)

/** "ABC1234", and "ABC1D23" since 2018. */
const plates = /^[A-Z]{3}\d[A-Z\d]\d{2}$/

export function saveDriver({ id, version, active, ...input }: Fields): DeliveryDriver[] {
  assertDeliveriesHere()
  const name = shortText(input.name, 120)
  const phone = digits(input.phone)
  // "abc-1d23" becomes "ABC1D23" before it is checked and stored.
  const plate = shortText(input.plate, 10)
    .replace(/[^a-z\d]/gi, '')
    .toUpperCase()
  if (name.length < 3) throw new Error('Preencha o nome do entregador (mínimo de 3 letras).')
  // An empty phone is allowed; otherwise it needs 10 to 13 digits.
  if (phone && (phone.length < 10 || phone.length > 13))
    throw new Error('Confira o telefone com DDD ou deixe em branco.')
  if (plate && !plates.test(plate)) throw new Error('Confira a placa ou deixe em branco.')
  const known = idOf(id) ? driverById(idOf(id)) : undefined
  // An id that finds no driver fails here as well, since its missing version equals no number. A
  // new driver has no id and passes.
  if (idOf(id) && known?.version !== Number(version)) throw new Error('Cadastro atualizado. Reabra o entregador.')
  if (known?.in_transit && active === false) throw new Error('Finalize as entregas antes de inativar o entregador.')

  const { db } = state
  const stamp = now()
  const row = { name, phone, vehicle: shortText(input.vehicle, 100), plate, updated_at: stamp }
  db.transaction(() => {
    // Only an explicit false makes a driver inactive; a save without that field makes the driver
    // active.
    if (known)
      updateRow(db, deliveryDrivers, known.id, {
        ...row,
        active: active === false ? 0 : 1,
        version: known.version + 1,
      })
    // Inserts only where no driver was found, and gives the event its number in either case.
    const driver = known?.id ?? insertRow(db, deliveryDrivers, { ...row, created_at: stamp })
    noteEvent('Entregador atualizado', { details: `Cadastro #${driver}` }, stamp)
  })()
  return driverList()
}
