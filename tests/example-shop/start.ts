import { moveCash } from '../../main/cash/movement'
import { saveCategory } from '../../main/catalog/categories'
import { saveProduct } from '../../main/catalog/product/save'
import { setFiscalTrainingMode } from '../../main/fiscal/mode/switch'
import { businessDate } from '../../main/frame/clock'
import { saveOperator } from '../../main/login/people/employees'
import { insertRecord } from '../../main/records/write'
import { teamMembers } from '../../main/team/members'
import { saveGoal } from '../../main/team/save-goal'
import { copyEvening } from './backups'
import { keepBooksOf } from './bills'
import { openTheBranch } from './branch'
import { fillComputer, signOn } from './company'
import { duringOneSession, forEachShift, type ShopDay } from './days'
import { oweOnPaper, receiveDebtsOf } from './debts'
import { receiveDeliveriesOf } from './deliveries'
import { leaveFilesToTry } from './files/leave'
import { setUpNotes } from './fiscal'
import { categories, customers, goods, people } from './goods'
import { keepPictures } from './kept-pictures'
import { bringToTheNeighbours } from './neighbours'
import { issueNotesOf, leaveNotesWaiting } from './notes'
import { openStoreOnline } from './online-store'
import { setUpPayments } from './payments'
import type { Drawing } from './pictures'
import { writeQuotesOf } from './quotes'
import { ean13, ownerPin } from './record'
import { repairDevicesOf } from './repairs'
import { takeBackGoodsOf } from './returns'
import { sellForOneShift, withFullShelves } from './sales'
import { fillTheStoreroom, meetSuppliers } from './suppliers'
import { planTasks } from './tasks'
import { askTheSupport } from './tickets'

/* Fills an empty computer with a shop in which everything can be tried. It goes through the operations of the screens,
   so that the shop is one that a person could have typed in. */

/** The same code at every start, so that one can be noted down and scanned. */
const barcodeOf = (number: number): string => ean13(`7890000${String(number).padStart(5, '0')}`)

/** Where each drawn picture was stored, by product. */
async function storePictures(): Promise<Map<string, string>> {
  const drawn = goods.filter(({ picture }) => picture)
  const paths = await keepPictures(drawn.map(({ picture }) => picture as Drawing))
  return new Map(drawn.map(({ name }, at) => [name, paths[at]!]))
}

async function fillShelves(): Promise<void> {
  for (const [name, color] of categories) saveCategory({ data: { name, color } })
  // A shop without pictures sells as well.
  const pictures = await storePictures().catch(() => new Map<string, string>())
  const ids = new Map<string, number>()
  const numbered = goods.map((product, at) => ({ ...product, barcode: barcodeOf(at + 1) }))
  const simpleFirst = numbered.sort((a, b) => Number(!!(a.madeOf || a.container)) - Number(!!(b.madeOf || b.container)))
  for (const { name, picture: _, madeOf, container, more, ...columns } of simpleFirst) {
    const parts = Object.entries(madeOf ?? {})
    const { id } = saveProduct({
      data: {
        name,
        ...columns,
        min_stock: 5,
        image_path: pictures.get(name) ?? '',
        // What can be seen is in the store.
        storefront_published: Number(pictures.has(name)),
        ...more,
        ...(container && {
          returnable_enabled: 1,
          return_product_id: ids.get(container),
          return_quantity: 1,
          return_due_days: 15,
        }),
        ...(parts.length && {
          recipe_enabled: 1,
          recipe_items_json: parts.map(([part, grams]) => ({
            componentProductId: ids.get(part),
            quantity: grams,
            unit: 'G',
          })),
        }),
      },
    })
    ids.set(name, id)
  }
  for (const customer of customers) insertRecord({ table: 'customers', data: customer })
}

/** Half a year. The shop still practises, and gives notes to the customers who ask for one. */
async function liveHalfAYear(): Promise<void> {
  await forEachShift(async day => {
    await withFullShelves(() =>
      duringOneSession(async () => {
        await sellForOneShift(day)
        if (day.cashier === 'tiago' && day.ago % 5 === 0) takeMoneyOut()
      }, day.cashier),
    )
    if (day.cashier === 'juliana') await workInTheOffice(day)
    else await copyEvening(day)
  })
  await oweOnPaper()
  await withRealNotes(leaveNotesWaiting)
}

/** At closing time, so that the drawer isn't full overnight. */
function takeMoneyOut(): void {
  const note = 'Dinheiro levado ao banco'
  moveCash({ type: 'withdrawal', amount: 80, note, purposeCode: 'cash_storage', authorizationPin: ownerPin })
}

/** Of both who sell; the month is not over yet. */
function agreeOnGoals(): void {
  const month = businessDate().slice(0, 7)
  for (const { key, username } of teamMembers())
    if (username === 'juliana' || username === 'tiago') saveGoal({ month, key, goal: { amount: 9000, orders: 300 } })
}

/** What the owner does each day, of late also at the till. */
async function workInTheOffice(day: ShopDay): Promise<void> {
  keepBooksOf(day)
  await receiveDeliveriesOf(day)
  if (day.ago <= 35)
    await duringOneSession(async () => {
      writeQuotesOf(day)
      await receiveDebtsOf(day)
      await takeBackGoodsOf(day)
      await repairDevicesOf(day)
      await withRealNotes(() => issueNotesOf(day))
    })
}

async function withRealNotes(work: () => Promise<void>): Promise<void> {
  await setFiscalTrainingMode({ trainingMode: false })
  await work()
  await setFiscalTrainingMode({ trainingMode: true })
}

await fillComputer(async () => {
  await signOn()
  for (const person of people) await saveOperator(person)
  await setUpPayments()
  await setUpNotes()
  await fillShelves()
  meetSuppliers()
  await withFullShelves(liveHalfAYear)
  await withFullShelves(bringToTheNeighbours)
  fillTheStoreroom()
  agreeOnGoals()
  planTasks()
  await askTheSupport()
  await leaveFilesToTry()
  await openStoreOnline('online')
  await openTheBranch()
})
