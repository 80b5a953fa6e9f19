/*
 * Enters the shop's bills, costs and two mishaps on the days on which they came, and pays what is
 * due, as the days go by. The days must be handed in from the oldest to the newest, because one
 * variable of the module remembers the last day that was done. Thus a second shift of the same day
 * enters nothing again, and a day that was left out is caught up on the next. New bills are
 * entered before the payments, so one that is already due can be paid in the same call.
 */
import type { EntryForm } from '../../common/finance/entry-form'
import { updateProduct } from '../../main/catalog/price-and-stock/product'
import { saveCost } from '../../main/finance/costs/save'
import { saveStockWaste } from '../../main/finance/costs/waste'
import { saveEntry } from '../../main/finance/entries/save'
import { changeLedgerEntries } from '../../main/finance/ledger/change'
import { payEntry } from '../../main/finance/ledger/pay-by-pin'
import { addDaysDate, businessDate, now } from '../../main/frame/clock'
import { state } from '../../main/frame/state'
import type { ShopDay } from './days'
import { productNamed } from './named'
import { ownerPin } from './record'

type Bill = EntryForm & {
  description: string
  /** Days before today on which it is entered. What is older comes from the shop's folder on the first day. */
  came: number
  /** Days from today on which it, or its first installment, is due. */
  due: number
  /** Somebody enters it once more, and cancels that one. */
  isTwice?: true
}

/** What comes every month: by what it is due, and what it comes to. */
const monthly = (bill: EntryForm & { description: string }, months: [due: number, amount: number][]): Bill[] =>
  months.map(([due, amount]) => ({ ...bill, amount, due, came: 15 - due }))

/**
 * Four parts 21 days apart, the first due at -140, ask for the days -140, -119, -98 and -77.
 */
const inParts = (count: number, days: number) => ({ installment_count: count, installment_interval_days: days })
const goods = { category: 'Mercadorias', payment_method: 'Boleto bancário' }

/**
 * The monthly ones come fifteen days before they are due: due at -6 means entered 21 days ago.
 */
const bills: readonly Bill[] = [
  {
    description: 'Aluguel da loja',
    supplier_name: 'Imobiliária Três Ipês',
    category: 'Aluguel',
    amount: 5200,
    ...inParts(8, 30),
    came: 172,
    due: -172,
  },
  ...monthly({ description: 'Conta de luz', supplier_name: 'Companhia Vagalume de Energia', category: 'Energia' }, [
    [-156, 377.2],
    [-126, 391.6],
    [-96, 405.75],
    [-66, 418.9],
    [-36, 402.35],
    [-6, 446.1],
  ]),
  ...monthly({ description: 'Conta de água', supplier_name: 'Águas do Riachinho', category: 'Água' }, [
    [-160, 84.9],
    [-130, 91.2],
    [-100, 79.35],
    [-70, 96.4],
    [-40, 88.15],
    [-10, 101.7],
  ]),
  {
    ...goods,
    description: 'Compra do trimestre',
    supplier_name: 'Atacado Boa Mesa',
    document_number: 'NF 18804',
    amount: 2480,
    ...inParts(4, 21),
    came: 150,
    due: -140,
  },
  {
    ...goods,
    description: 'Compra do trimestre',
    supplier_name: 'Atacado Boa Mesa',
    document_number: 'NF 20418',
    amount: 2760,
    ...inParts(4, 21),
    came: 60,
    due: -50,
  },
  {
    ...goods,
    description: 'Bebidas',
    supplier_name: 'Distribuidora Zumbá',
    document_number: 'NF 7731',
    amount: 1290,
    ...inParts(3, 28),
    came: 40,
    due: -31,
  },
  {
    ...goods,
    description: 'Leite e iogurte',
    supplier_name: 'Laticínios Boa Cria',
    document_number: 'NF 955',
    amount: 318.4,
    came: 14,
    due: 3,
    isTwice: true,
  },
  {
    type: 'receivable',
    description: 'Aluguel da vaga dos fundos',
    person: 'Oficina Dois Irmãos',
    category: 'Aluguel recebido',
    amount: 750,
    ...inParts(5, 30),
    came: 75,
    due: -75,
  },
  {
    type: 'receivable',
    description: 'Freezer usado',
    person: 'Pedro Henrique Dias',
    category: 'Venda de equipamento',
    amount: 900,
    ...inParts(6, 15),
    came: 34,
    due: -34,
  },
  {
    type: 'receivable',
    description: 'Lanches da excursão',
    person: 'Escola Pequeno Mundo',
    category: 'Encomendas',
    amount: 480,
    came: 8,
    due: 6,
  },
]

/**
 * The constant assertion keeps words such as 'monthly' and 'pix' as their own types instead of any
 * string.
 */
const costs = [
  {
    title: 'Aluguel da câmara fria',
    category: 'Equipamentos',
    amount: 240,
    recurrence: 'monthly',
    installmentCount: 12,
    came: 172,
  },
  { title: 'Sacolas e bobinas', category: 'Embalagens', amount: 81.5, came: 118 },
  { title: 'Pintura da fachada', category: 'Manutenção', amount: 640, came: 76 },
  { title: 'Sacolas e bobinas', category: 'Embalagens', amount: 86.9, came: 33 },
  { title: 'Sacolas e bobinas', category: 'Embalagens', amount: 92.4, came: 7 },
  { title: 'Conserto da balança', category: 'Manutenção', amount: 130, paymentMethod: 'pix', came: 20 },
] as const

/**
 * No day was done yet, so the first call takes whatever came on its day or earlier.
 */
let entered = Number.POSITIVE_INFINITY

/** What comes in is entered, and paid when it is due. Of late money is short: a bill gets half of it, the next ones wait. */
export function keepBooksOf({ ago, later }: ShopDay): void {
  // If the last call was for 8 days ago and this one is for 6, what came 7 days ago is entered
  // now.
  const isNew = ({ came }: { came: number }) => came >= ago && came < entered
  later(9)
  for (const { came, due, isTwice, ...bill } of bills.filter(isNew)) {
    // Counted from the day on which the clock stands: what is due in 3 days from the real today is
    // 17 days ahead when entered 14 days ago. The bill's own type, if it has one, replaces
    // 'payable'.
    const enter = () => saveEntry({ type: 'payable', create_supplier: '1', ...bill, due_date: addDaysDate(ago + due) })
    enter()
    // The second entry is the one cancelled; the first stays and can still be paid.
    if (isTwice)
      changeLedgerEntries({ action: 'cancel', ids: [enter().id], reason: 'Lançada duas vezes', pin: ownerPin })
  }
  // Dated on the day it came, even when entered later: at 6 days ago, a cost from 7 days ago gets
  // the date of the day before.
  for (const { came, ...cost } of costs.filter(isNew)) saveCost({ ...cost, entryDate: addDaysDate(ago - came) })
  if (isNew({ came: 16 })) breakJar()
  if (isNew({ came: 13 })) mistypeCost()
  // Until 11 days ago bills are paid whole, at 10 and 9 by half, and from 8 on not at all.
  if (ago > 8) payWhatIsDue(ago > 10)
  // Has to come last, since the checks above compare with the day of the call before.
  entered = ago
}

function breakJar(): void {
  const productId = productNamed('Molho de Tomate').id
  saveStockWaste({ reason: 'Vidro quebrado na prateleira', stockItems: [{ productId, quantity: 1 }] })
}

/** A comma was forgotten: since then each tube seems to lose money. */
function mistypeCost(): void {
  const product = productNamed('Creme Dental')
  // A cost of 3.20 becomes 32.
  updateProduct(product, { cost: product.cost * 10 }, now())
}

type Due = { id: number; amount: number; due_date: string; type: string }

function payWhatIsDue(isWhole: boolean): void {
  // A bill that got its half has a paid amount and is not taken again. Accounts behind customers'
  // credit installments are left out here. What the shop is owed is taken along with what it owes.
  const due = state.db
    .prepare<[string], Due>(
      `SELECT id, amount, due_date, type FROM accounts a WHERE status = 'open' AND paid_amount = 0 AND due_date <= ?
       AND NOT EXISTS (SELECT 1 FROM credit_installments WHERE account_id = a.id) ORDER BY due_date, id`,
    )
    .all(businessDate())
  // Half is rounded down to whole units: of 101.70 it pays 50. The payment bears the due date,
  // even if it is made a day later.
  for (const { id, amount, due_date, type } of due)
    payEntry({
      id,
      pin: ownerPin,
      amount: isWhole ? amount : Math.floor(amount / 2),
      paymentDate: due_date,
      paymentMethod: type === 'payable' ? 'Transferência' : 'Pix',
    })
}
