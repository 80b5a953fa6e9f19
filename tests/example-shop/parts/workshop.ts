/*
 * Fills the workshop and the stock room with a past: orders, warranties, supplier prices,
 * purchases and shelf counts. Orders and warranties go through the program's own save functions
 * while the clock is set back, and the other records, apart from the suppliers, are written as
 * rows with their times already worked out. The supplier id that askSuppliers returns feeds both
 * the warranties and the purchases, so it has to run before them. Places in the lists decide the
 * variations, which makes them repeatable.
 */
import { shelfCounts } from '../../../main/database/schema/autoparts'
import { purchaseItems, purchases, supplierProducts } from '../../../main/database/schema/stock'
import { insertRow } from '../../../main/database/write-row'
import { state } from '../../../main/frame/state'
import { insertRecord } from '../../../main/records/write'
import { saveOrder } from '../../../modules/autoparts/main/workshop/orders/save'
import { saveWarranty } from '../../../modules/autoparts/main/workshop/warranties/save'
import { atThatTime } from '../days'
import type { Car } from './garage'
import type { Part } from './goods'
import type { SoldPart } from './sales'
import type { KnownModel } from './vehicles'

type Fitting = ReadonlyMap<KnownModel, readonly Part[]>

const hour = 3_600_000
/**
 * Gives the time in UTC, so a date cut from it is the UTC date too.
 */
const ago = (hours: number) => new Date(Date.now() - hours * hour).toISOString()

/** Where each stands, how many hours ago it came, what its driver said and what was found. */
// biome-ignore format: a table is read line by line.
const visits: [status: string, hours: number, issue: string, diagnosis: string, minutes: number][] = [
  ['checkin', 0.4, 'Barulho ao frear', '', 0],
  ['checkin', 1.5, 'Luz do motor acesa', '', 0],
  ['diagnosis', 3, 'Motor falha quando está frio', 'Velas gastas, bobina em teste', 60],
  ['awaiting_approval', 5, 'Perde água', 'Bomba d’água com folga no eixo', 150],
  ['awaiting_approval', 27, 'Direção puxa para a direita', 'Terminal de direção com folga', 90],
  ['approved', 22, 'Revisão dos 60 mil km', 'Trocar filtros, velas e óleo', 120],
  ['in_progress', 26, 'Embreagem patina', 'Disco no fim da vida', 240],
  ['in_progress', 4, 'Pastilhas gastas', 'Pastilhas e discos no limite', 90],
  ['finished', 30, 'Bate seco na lombada', 'Amortecedores vencidos', 180],
  ['delivered', 24 * 6, 'Revisão anual', 'Tudo em ordem', 120],
  ['delivered', 24 * 19, 'Troca de correia', 'Correia e tensor trocados', 200],
  ['delivered', 24 * 75, 'Freio traseiro travando', 'Cilindro de roda preso', 110],
  ['cancelled', 24 * 9, 'Ar-condicionado não gela', 'Cliente preferiu não fazer', 30],
]

/**
 * Each order leaves one of these four unchecked, chosen by its place modulo 4.
 */
const checklist = ['Combustível conferido', 'Painel sem alertas', 'Estepe e macaco', 'Pertences retirados']

export async function workOnCars(cars: readonly Car[], fitting: Fitting): Promise<void> {
  // Trucks are left out of the workshop.
  const coming = cars.filter(({ of }) => of.type !== 'truck')
  // The table is grouped by status, not by time. Sorting a copy by hours, largest first, lets the
  // records be created in the order they would have come in, from 75 days ago to 0.4 hours ago.
  const oldestFirst = [...visits].sort(([, one], [, other]) => other - one)
  for (const [at, [status, hours, reportedIssue, diagnosis, estimatedMinutes]] of oldestFirst.entries()) {
    // The place is the one after sorting, not the one in the table.
    const car = coming[(at * 5 + 1) % coming.length]!
    // Without a diagnosis nothing has been chosen yet. Otherwise two neighbouring parts that fit
    // the car are taken; near the end of a short list there may be one or none, and the order then
    // has little more than its labour line.
    const parts = diagnosis ? fitting.get(car.of)!.slice(at, at + 2) : []
    const isDone = ['finished', 'delivered'].includes(status)
    await atThatTime(Date.now() - hours * hour, async () => {
      // An empty diagnosis spreads nothing, so a car just checked in has no mechanic, box or
      // items. Finished work took 15 minutes less, the same or 15 more than estimated: the oldest
      // visit, at place 0, was estimated at 110 and took 95. Labour is priced at 1 per estimated
      // minute, so there it costs 110.
      saveOrder({
        customerId: car.customer_id,
        customerVehicleId: car.id,
        customerPhone: car.phone,
        status,
        reportedIssue,
        diagnosis,
        fuelLevel: '1/2',
        checklist: checklist.map((label, place) => ({ label, checked: place !== at % 4 })),
        estimatedMinutes,
        serviceWarrantyDays: 90,
        ...(diagnosis && {
          mechanicName: ['Geraldo', 'Néia'][at % 2],
          workshopBox: `Box ${1 + (at % 3)}`,
          actualMinutes: isDone ? estimatedMinutes + 15 * ((at % 3) - 1) : 0,
          items: [
            ...parts.map(({ id, name, price }) => ({
              productId: id,
              description: name,
              quantity: 1,
              unitPrice: price,
            })),
            { type: 'service', description: 'Mão de obra', quantity: 1, unitPrice: estimatedMinutes },
          ],
        }),
      })
    })
  }
}

const complaints: [status: string, days: number, defect: string, notes: string][] = [
  ['opened', 0, 'Chia desde o primeiro dia', ''],
  ['opened', 1, 'Veio com a rosca amassada', ''],
  ['inspection', 3, 'Vaza pela vedação', 'Peça recolhida, aguarda o técnico'],
  ['sent_supplier', 8, 'Parou depois de 200 km', 'Enviada com a nota de remessa'],
  ['approved', 12, 'Empenou com o calor', 'Defeito de fabricação confirmado'],
  ['rejected', 15, 'Quebrou na montagem', 'Marca de martelo: montagem errada'],
  ['closed', 25, 'Diâmetro diferente do catálogo', 'Trocada por outra'],
]

/** What came back of the parts that were sold for a car. */
export async function takeComplaints(sold: readonly SoldPart[], supplierId: number): Promise<void> {
  // The oldest complaint is saved first, but each keeps its place in the table. That place times
  // three picks the sale, so the last one reads sold[18] and at least 19 kept sales are needed. As
  // the sales come newest first, older complaints fall on older sales.
  for (const [at, [status, days, defectDescription, inspectionNotes]] of [...complaints.entries()].reverse()) {
    const { sale, product, car } = sold[at * 3]!
    // The two extra hours put a complaint of day 0 a little in the past; one of day 1 lies 26
    // hours back.
    await atThatTime(Date.now() - (days * 24 + 2) * hour, async () => {
      // The status decides the extras: an approved part returns to stock, a closed case has a
      // resolution, and a rejected one blocks the exchange and says why.
      saveWarranty({
        saleId: sale,
        productId: product,
        customerId: car.customer_id,
        customerVehicleId: car.id,
        supplierId,
        quantity: 1,
        defectDescription,
        inspectionNotes,
        status,
        returnToStock: status === 'approved',
        ...(status === 'closed' && { resolution: 'Peça nova entregue ao cliente' }),
        ...(status === 'rejected' && { exchangeBlocked: true, blockReason: 'Dano causado na instalação' }),
      })
    })
  }
}

/** Three who sell the same, each at a price of their own. */
export function askSuppliers(parts: readonly Part[]): number {
  const names = ['Distribuidora Eixo', 'Atacado Biela', 'Importadora Pistão']
  const ids = names.map((name, at) =>
    Number(insertRecord({ table: 'suppliers', data: { name, phone: `113000${7001 + at}` } }).id),
  )
  const stamp = ago(24 * 10)
  // Each part is offered by two of the three, since the remainder is 0 for exactly one: the first
  // part skips the first supplier, the second part the third. The cost is 52 to 65 percent of the
  // price, rounded to cents: at a price of 100, part 3 from the second supplier costs 52 + 5 + 3 =
  // 60.
  for (const [at, { id: product_id, price }] of parts.entries())
    for (const [nth, supplier_id] of ids.entries())
      if ((at + nth) % 3)
        insertRow(state.db, supplierProducts, {
          supplier_id,
          product_id,
          supplier_code: `${names[nth]![0]}${1000 + at}`,
          unit_cost: Math.round(price * (52 + nth * 5 + (at % 4))) / 100,
          min_order_quantity: 1 + (at % 3),
          last_purchase_at: nth ? null : stamp,
          created_at: stamp,
          updated_at: stamp,
        })
  // The first supplier stands for all three; receivePurchases counts on from this id.
  return ids[0]!
}

/** What arrived in the last weeks, each time from another of them. */
export function receivePurchases(parts: readonly Part[], firstSupplier: number): void {
  // Seven purchases, six days apart, from 3 to 39 days ago. Each takes five parts and skips the
  // next seven, so the first has places 0 to 4 and the second 12 to 16.
  for (let nth = 0; nth < 7; nth++) {
    const stamp = ago(24 * (3 + nth * 6))
    const lines = parts.slice(nth * 12, nth * 12 + 5).map(({ id, name, price }) => {
      // The cost is 55 percent of the price in whole cents, and the line total is four times that:
      // a price of 20 gives 11 each and 44 for the line.
      const unit_cost = Math.round(price * 55) / 100
      return { product_id: id, description: name, quantity: 4, unit_cost, total: Math.round(unit_cost * 400) / 100 }
    })
    const total = lines.reduce((sum, line) => sum + line.total, 0)
    // The purchase comes first because its lines need its id. Adding 0, 1 or 2 to the first
    // supplier's id relies on the three having been given consecutive ids.
    const purchase_id = insertRow(state.db, purchases, {
      supplier_id: firstSupplier + (nth % 3),
      invoice_number: String(4100 + nth),
      entry_date: stamp.slice(0, 10),
      subtotal: total,
      total,
      created_at: stamp,
      updated_at: stamp,
    })
    for (const line of lines) insertRow(state.db, purchaseItems, { purchase_id, update_stock: 0, ...line })
  }
}

/** A few shelves were counted, and not all was there. */
export function countShelves(parts: readonly Part[]): void {
  for (const [at, { id: product_id }] of parts.slice(0, 12).entries()) {
    const stamp = ago(24 * (2 + at))
    // Runs through -1, 0 and 1, so of the 6 expected there were 5, 6 or 7. Both quantities and the
    // difference are stored, and they have to agree.
    const difference = (at % 3) - 1
    insertRow(state.db, shelfCounts, {
      product_id,
      previous_quantity: 6,
      counted_quantity: 6 + difference,
      difference,
      reason: at % 2 ? 'Contagem da semana' : '',
      counted_by: 'Rita Moraes',
      counted_at: stamp,
      created_at: stamp,
    })
  }
}
