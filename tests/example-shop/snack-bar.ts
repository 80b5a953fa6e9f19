import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { isInKitchen } from '../../common/selling/kitchen'
import { trialPrinterNames } from '../../desktop/system/trial-printers'
import type { UserRow } from '../../main/access/operators/pin-hash'
import { operatorView } from '../../main/access/operators/view'
import { openCash } from '../../main/cash/open'
import { saveCategory } from '../../main/catalog/categories'
import { saveProduct } from '../../main/catalog/product/save'
import { defaultCloudUrl } from '../../main/frame/cloud-address'
import { setSettings } from '../../main/frame/settings'
import { state } from '../../main/frame/state'
import { sendToPreparation } from '../../main/kitchen/preparation'
import { saveKitchenPrinters } from '../../main/kitchen/settings'
import { refreshAccountRecord } from '../../main/login/account/record'
import { saveOperator } from '../../main/login/people/employees'
import { paymentMethodList } from '../../main/payments/methods'
import { insertRecord } from '../../main/records/write'
import { tablePartialSummaryR8 } from '../../main/tables/account'
import { listTables } from '../../main/tables/board/list'
import { receivePartial } from '../../main/tables/money/receive'
import { saveTab } from '../../main/tables/tab/save'
import { fillComputer, signOn } from './company'
import { atThatTime, duringOneSession, forEachShift } from './days'
import { customers, people } from './goods'
import { productNamed } from './named'
import { openStoreOnline } from './online-store'
import { setUpPayments } from './payments'
import { companyRecord } from './record'
import { sellForOneShift, withFullShelves } from './sales'

/* A snack bar in the middle of its evening: guests at half of the tables, some of whom have paid their part. */

type Dish = { name: string; category: string; price: number; sizes?: Record<string, number> }

const menu: Dish[] = [
  { name: 'Pizza Calabresa', category: 'Cozinha', price: 52, sizes: { Média: 52, Grande: 69 } },
  { name: 'Pizza Quatro Queijos', category: 'Cozinha', price: 56, sizes: { Média: 56, Grande: 74 } },
  { name: 'Hambúrguer da Praça', category: 'Cozinha', price: 32 },
  { name: 'X-Salada', category: 'Cozinha', price: 24.5 },
  { name: 'Misto Quente', category: 'Cozinha', price: 14 },
  { name: 'Batata Frita', category: 'Porções', price: 28 },
  { name: 'Mandioca Frita', category: 'Porções', price: 26 },
  { name: 'Frango a Passarinho', category: 'Porções', price: 44 },
  { name: 'Pastel de Carne', category: 'Porções', price: 11 },
  { name: 'Chope Serra Clara 300 ml', category: 'Bebidas', price: 12 },
  { name: 'Guaraná Zumbá Lata', category: 'Bebidas', price: 7 },
  { name: 'Água Rio Manso 500 ml', category: 'Bebidas', price: 5 },
  { name: 'Suco de Laranja', category: 'Bebidas', price: 13 },
  { name: 'Suco de Maracujá', category: 'Bebidas', price: 13 },
  { name: 'Café Coado', category: 'Bebidas', price: 6 },
  { name: 'Pudim da Casa', category: 'Doces', price: 14 },
  { name: 'Açaí na Tigela', category: 'Doces', price: 22 },
]

type Guests = {
  table: number
  name?: string
  /** Minutes since they sat down. */
  since: number
  /** "2 Pizza Calabresa/Grande", with a note behind a colon. */
  order: string[]
  /** Who has paid how much, and how. */
  paid?: [name: string, amount: number, method: string][]
}

const evening: Guests[] = [
  {
    table: 1,
    name: 'Família Prado',
    since: 65,
    order: ['1 Pizza Calabresa/Grande', '1 Pizza Quatro Queijos/Média', '4 Guaraná'],
  },
  { table: 3, name: 'Seu Jorge', since: 40, order: ['1 Frango', '2 Chope'] },
  { table: 4, name: 'Casal da janela', since: 170, order: ['1 Pizza Quatro Queijos/Grande', '6 Chope', '2 Pudim'] },
  { table: 6, name: 'Renata', since: 80, order: ['1 X-Salada: sem tomate', '1 Suco de Maracujá', '1 Açaí'] },
  {
    table: 7,
    name: 'Turma da Ana',
    since: 118,
    order: ['4 Chope', '1 Mandioca', '1 Pizza Calabresa/Grande: sem cebola', '1 Pizza Quatro Queijos/Média'],
    paid: [
      ['Ana', 50, 'pix_manual'],
      ['Bruno', 50, 'debit_manual'],
    ],
  },
  { table: 9, name: 'Escritório Lume', since: 80, order: ['6 Hambúrguer', '3 Batata', '8 Chope', '2 Água'] },
  { table: 11, name: 'Marcelo', since: 25, order: ['1 Misto', '1 Café'] },
  { table: 12, name: 'Dona Célia', since: 55, order: ['2 Pastel', '1 Suco de Laranja', '1 Pudim'] },
  {
    table: 15,
    name: 'Aniversário Téo',
    since: 135,
    order: ['3 Pizza Calabresa/Grande', '2 Pizza Quatro Queijos/Grande', '10 Guaraná', '4 Suco de Laranja'],
    paid: [['Téo', 150, 'cash']],
  },
  { table: 16, since: 35, order: ['2 X-Salada', '2 Guaraná'] },
  { table: 18, name: 'Paula e Rui', since: 70, order: ['1 Pizza Calabresa/Média: bem assada', '2 Suco de Laranja'] },
  { table: 20, since: 8, order: ['2 Café'] },
]

function writeMenu(): void {
  const colors = { Cozinha: '#c2410c', Porções: '#a16207', Bebidas: '#0369a1', Doces: '#9d174d' }
  for (const [name, color] of Object.entries(colors)) saveCategory({ data: { name, color } })
  for (const { sizes, ...dish } of menu)
    saveProduct({
      data: {
        ...dish,
        cost: dish.price * 0.4,
        stock: 400,
        min_stock: 5,
        storefront_published: 1,
        ...(sizes && { variants: Object.entries(sizes).map(([name, price]) => ({ name, price, stock: 200 })) }),
      },
    })
  for (const customer of customers) insertRecord({ table: 'customers', data: customer })
}

type Size = { id: number; name: string }

/** "2 Pizza Calabresa/Grande: sem cebola" */
function ordered(text: string) {
  const [, quantity, name = '', , size, , notes = ''] = /^(\d+) ([^/:]+)(\/([^:]+))?(: (.+))?$/.exec(text)!
  const { id } = productNamed(name)
  const sizes = state.db.prepare<[number], Size>('SELECT id, name FROM product_variants WHERE product_id = ?').all(id)
  const chosen = sizes.find(one => one.name === size)
  return { productId: id, quantity: Number(quantity), notes, variant_id: chosen?.id, variant_name: chosen?.name ?? '' }
}

const serving = 'Juliana Alves'

const idOfTable = (code: number): number =>
  state.db.prepare<[string], { id: number }>('SELECT id FROM restaurant_tables WHERE code = ?').get(String(code))!.id

async function serve({ table, name = '', since, order, paid = [] }: Guests): Promise<void> {
  const id = idOfTable(table)
  await atThatTime(Date.now() - since * 60_000, async later => {
    const brought: ReturnType<typeof ordered>[] = []
    for (const dish of order) {
      brought.push(ordered(dish))
      const stored = tablePartialSummaryR8(id).items.map(({ id }) => id)
      const items = brought.map((line, at) => ({ ...line, tableItemId: stored[at] }))
      saveTab({ tableId: id, customerName: name, operatorName: serving, items, printNewItems: false })
      later(Math.min(9, since / 6))
    }
    for (const [payerName, amount, code] of paid) {
      const methodId = paymentMethodList().find(method => method.code === code)!.id
      receivePartial({ tableId: id, amount, methodId, payerName, externalPaymentId: `exemplo-${table}-${payerName}` })
      later(1)
    }
  })
}

/** Everything comes out in the kitchen and at the bar, but for the last puddings: the bar's printer is off by then. */
async function cook(): Promise<void> {
  const tables = evening.map(({ table }) => idOfTable(table))
  for (const id of tables) saveAgain(id)
  await untilCooked(tables, 60_000)
  const bar = join(state.desktop.folder('documents'), 'QuorvoOnline', 'Impressoras', trialPrinterNames[1])
  mkdirSync(bar, { recursive: true })
  writeFileSync(join(bar, 'desligada'), '')
  saveAgain(idOfTable(7), '2 Pudim')
  await untilCooked([idOfTable(7)], 3000)
  rmSync(join(bar, 'desligada'))
}

function saveAgain(tableId: number, more?: string): void {
  const lines = tablePartialSummaryR8(tableId).items.map(({ id, product_id, created_at, ...item }) => ({
    ...item,
    ...{ tableItemId: id, productId: product_id, addedAt: created_at },
  }))
  saveTab({ tableId, operatorName: serving, items: [...lines, ...(more ? [ordered(more)] : [])] })
}

/** Paper takes a moment, and this computer is switched off as soon as it has done its work. */
async function untilCooked(tables: readonly number[], most: number): Promise<void> {
  const cooked = () => tables.every(id => tablePartialSummaryR8(id).items.every(isInKitchen))
  for (const end = Date.now() + most; !cooked() && Date.now() < end; ) await new Promise(next => setTimeout(next, 100))
}

await fillComputer(async () => {
  await signOn(undefined, { ...companyRecord, company_name: 'Lanchonete da Praça' })
  const subscribed = ['features/restaurant_mode', 'features/restaurant_tables', 'features/restaurant_kitchen']
  for (const page of ['business/delivery', ...subscribed])
    await fetch(`${defaultCloudUrl()}/${page}`, { method: 'POST' })
  await refreshAccountRecord({ allowOffline: false })
  for (const person of people) await saveOperator(person)
  await setUpPayments()
  writeMenu()
  setSettings({ restaurant_kitchen_enabled: '1' })
  await withFullShelves(() =>
    forEachShift(day => duringOneSession(() => sellForOneShift(day), day.cashier), { since: 14 }),
  )
  listTables()
  const [printer1, printer2] = trialPrinterNames
  await saveKitchenPrinters({ printer1, printer2 })
  const owner = state.currentOperator
  const juliana = state.db.prepare<[string], UserRow>('SELECT * FROM users WHERE username = ?').get('juliana')!
  state.currentOperator = operatorView(juliana)
  openCash({ openingAmount: 150 })
  for (const guests of evening) await serve(guests)
  await cook()
  sendToPreparation({ items: [ordered('2 X-Salada'), ordered('1 Batata')], customerName: 'Wagner', total: 77 })
  state.currentOperator = owner
  await openStoreOnline('delivery')
})
