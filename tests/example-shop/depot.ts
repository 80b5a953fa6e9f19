/*
 * Fills a computer with the example of a gas and water depot by running the program's own
 * functions one after another. The call to fillComputer at the end drives it all: sign on, staff
 * and payments, then goods, customers and drivers, then one past order for each door, and last the
 * current morning. Each stage looks up by name what an earlier one has saved, so the order of the
 * calls matters. The arrays are shared data: the position of a door or driver in them decides
 * which orders it gets.
 */
import { openCash } from '../../main/cash/open'
import { saveCategory } from '../../main/catalog/categories'
import { saveProduct } from '../../main/catalog/product/save'
import { defaultCloudUrl } from '../../main/frame/cloud-address'
import { state } from '../../main/frame/state'
import { refreshAccountRecord } from '../../main/login/account/record'
import { saveOperator } from '../../main/login/people/employees'
import { insertRecord } from '../../main/records/write'
import { fillComputer, signOn } from './company'
import { atThatTime, duringOneSession } from './days'
import { bringMoneyOf, callOff, type Door, leaveWith, meetDrivers, orderToDoor, payAhead } from './doors'
import { people } from './goods'
import { productNamed } from './named'
import { setUpPayments } from './payments'
import { companyRecord } from './record'
import { withFullShelves } from './sales'

/* A depot of gas and water in the middle of its morning: orders in every state, and customers whose cylinder is nearly empty. */

const goods = [
  { name: 'Vasilhame P13', price: 180, cost: 140, stock: 40 },
  { name: 'Vasilhame 20 L', price: 25, cost: 14, stock: 80 },
  { name: 'Gás P13', price: 115, cost: 88, stock: 60, container: 'Vasilhame P13' },
  { name: 'Gás P45', price: 420, cost: 350, stock: 12 },
  { name: 'Água Rio Manso 20 L', price: 20, cost: 9, stock: 120, container: 'Vasilhame 20 L' },
  { name: 'Mangueira com regulador', price: 48, cost: 25, stock: 30 },
  { name: 'Carvão 5 kg', price: 28, cost: 17, stock: 25 },
]

/**
 * Keep the order: the morning takes the first eleven by position, and the index also sets how long
 * ago each one's former order was. The last five have nothing but that former order, 63 to 83 days
 * back.
 */
const doors: Door[] = [
  { name: 'Ivone Ramos', street: 'Rua do Sol', number: '45', district: 'Boa Vista', reference: 'Portão azul' },
  { name: 'Padaria Pão da Vila', street: 'Avenida Brasil', number: '900', district: 'Boa Vista' },
  { name: 'José Carlos Pinto', street: 'Rua das Palmeiras', number: '8', district: 'Jardim Aurora' },
  { name: 'Salão Flor de Lis', street: 'Rua Sete', number: '71', district: 'Centro' },
  { name: 'Sandra Meireles', street: 'Rua Nova', number: '230', district: 'Vila Nova', reference: 'Fundos' },
  { name: 'Creche Passarinho', street: 'Rua da Escola', number: '12', district: 'Centro' },
  { name: 'Antônio Nunes', street: 'Rua Alta', number: '3', district: 'Santa Luzia' },
  { name: 'Célia Batista', street: 'Rua Alta', number: '88', district: 'Santa Luzia' },
  { name: 'Marta Oliveira', street: 'Rua do Comércio', number: '410', district: 'Centro' },
  { name: 'Lúcia Ferraz', street: 'Rua Nova', number: '55', district: 'Vila Nova' },
  { name: 'Wagner Lopes', street: 'Rua das Pedras', number: '19', district: 'Boa Vista' },
  { name: 'Oficina do Tião', street: 'Avenida Brasil', number: '1200', district: 'Santa Luzia' },
  { name: 'Neide Aparecida Rocha', street: 'Rua do Sol', number: '118', district: 'Boa Vista' },
  { name: 'Restaurante Bom Prato', street: 'Rua do Comércio', number: '77', district: 'Centro' },
  { name: 'Osvaldo Prates', street: 'Rua das Palmeiras', number: '301', district: 'Jardim Aurora' },
  { name: 'Igreja São José', street: 'Praça São José', number: 'S/N', district: 'Centro' },
]

/**
 * Former orders go round these by index modulo 3, so a driver added here would get none of them
 * until that number changes. The morning finds its drivers by how the name begins, which must stay
 * unambiguous.
 */
const drivers = [
  { name: 'Antônio Reis (Toninho)', vehicle: 'Moto com baú', plate: 'BRA2E19', phone: '11990001212' },
  { name: 'Jéssica Prado', vehicle: 'Utilitário', plate: 'QRV4A20', phone: '11990003434' },
  { name: 'Ronaldo Dias', vehicle: 'Triciclo', plate: '', phone: '' },
]

/**
 * Needs the containers to stand before their contents in the list of goods, because a product with
 * a container asks for the id of one that is already saved.
 */
function fillShelves(): void {
  for (const [name, color] of [
    ['Gás', '#c2410c'],
    ['Água', '#0369a1'],
  ])
    saveCategory({ data: { name, color } })
  // The container is taken out of the product here, since it is a name and not a field to save; it
  // comes back as the id of the product to be returned. Whatever has neither "Água" nor "20 L" in
  // its name goes under "Gás", the charcoal and the hose included.
  for (const { container, ...product } of goods)
    saveProduct({
      data: {
        ...product,
        category: product.name.includes('Água') || product.name.includes('20 L') ? 'Água' : 'Gás',
        min_stock: 5,
        ...(container && {
          returnable_enabled: 1,
          return_product_id: productNamed(container).id,
          return_quantity: 1,
          return_due_days: 15,
        }),
      },
    })
  // Adding the index to 1000 keeps all phones different and equally long: the first ends in 1000,
  // the sixteenth in 1015. The street is not saved here, as orderToDoor sends it along with each
  // order.
  for (const [at, { name }] of doors.entries())
    insertRecord({
      table: 'customers',
      data: { name, phone: `1199000${String(1000 + at)}`, city: 'São Paulo', state: 'SP' },
    })
}

const dayMs = 24 * 60 * 60 * 1000
/**
 * Index 0 gives one gas and two waters, index 1 two gas alone, index 3 two gas and two waters: the
 * quantity alternates, and water comes with every third.
 */
const orderOf = (at: number) => [`${1 + (at % 2)} Gás P13`, ...(at % 3 ? [] : ['2 Água'])]

/** Each has bought before; some of them so long ago that they should be called. */
async function deliverFormerOrders(): Promise<void> {
  // Goes from the latest order to the oldest: index 0 lies 8 days back, index 1 13 days, index 15
  // 83 days. Each is awaited, so that no two of these moved clocks overlap.
  for (const [at, door] of doors.entries())
    await atThatTime(Date.now() - (8 + at * 5) * dayMs, async later => {
      await duringOneSession(async () => {
        const order = orderToDoor(door, orderOf(at))
        later(10)
        // The driver's full name fits too, as leaveWith only compares beginnings.
        leaveWith(drivers[at % 3]!.name, [order])
        later(35)
        await bringMoneyOf(order)
      })
    })
}

async function liveTheMorning(): Promise<void> {
  // What stays undone here is as deliberate as what is done: the steps leave some orders
  // delivered, some with a driver and some waiting, and none may be finished just for tidiness.
  await atThatTime(Date.now() - 100 * 60_000, async later => {
    const [ivone, bakery, jose, salon, sandra, nursery, antonio, celia, marta, lucia, wagner] =
      doors as Required<Door>[]
    // These two go the whole way: ordered, sent out together and paid for on delivery.
    const early = [orderToDoor(lucia!, ['1 Gás P13']), orderToDoor(wagner!, ['2 Água'], { method: 'pix_manual' })]
    later(8)
    leaveWith('Jéssica', early)
    later(30)
    for (const order of early) await bringMoneyOf(order)
    // Sent out below but never passed to bringMoneyOf, so they remain on the road with their money
    // due. The first costs 115 and asks for change for 150.
    const onTheRoad = [
      orderToDoor(antonio!, ['1 Gás P13'], { changeFor: 150 }),
      orderToDoor(celia!, ['1 Gás P13', '2 Água'], { method: 'debit_manual', notes: 'Levar maquininha' }),
      orderToDoor(marta!, ['1 Gás P13']),
    ]
    later(12)
    leaveWith('Antônio', onTheRoad)
    later(20)
    orderToDoor(ivone!, ['1 Gás P13', '1 Água'], { changeFor: 200 })
    later(4)
    // The fee is added to the goods: 2 × 115 + 5 makes 235.
    orderToDoor(bakery!, ['2 Gás P13'], { method: 'debit_manual', fee: 5 })
    later(7)
    // Paid without completing the delivery, and given to no driver, so it still has to leave.
    await payAhead(orderToDoor(jose!, ['2 Água'], { method: 'pix_manual' }))
    later(4)
    orderToDoor(salon!, ['3 Água'], { method: 'pix_manual' })
    later(5)
    // The same order twice, of which the first is cancelled and the second goes on waiting.
    const twice = orderToDoor(sandra!, ['1 Gás P13'])
    orderToDoor(sandra!, ['1 Gás P13'])
    await callOff(twice, 'Pedido repetido por telefone')
    const afternoon = new Date(Date.now() + 5 * 60 * 60_000).toISOString()
    orderToDoor(nursery!, ['4 Água'], { wantedAt: afternoon, notes: 'Entrar pelo portão da cozinha' })
  })
}

await fillComputer(async () => {
  // The name comes after the spread, so it replaces the one in the shared company record.
  await signOn(undefined, { ...companyRecord, company_name: 'Depósito Boa Chama' })
  // Must be finished before the next line, so that the account record is fetched after the service
  // has handled this request.
  await fetch(`${defaultCloudUrl()}/business/gas`, { method: 'POST' })
  await refreshAccountRecord({ allowOffline: false })
  for (const person of people) await saveOperator(person)
  await setUpPayments()
  fillShelves()
  // Has to come before any order leaves, since leaveWith looks for its driver among those saved.
  meetDrivers(drivers)
  await withFullShelves(deliverFormerOrders)
  // Opened only now, because each former order runs in a session of its own through
  // duringOneSession, while the morning opens none for itself.
  openCash({ openingAmount: 150 })
  await liveTheMorning()
  state.db.exec('UPDATE gas_customer_preferences526 SET interval_days = 45 WHERE customer_id % 4 = 0')
})
