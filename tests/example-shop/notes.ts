import type { SalePayload } from '../../common/selling/sale'
import { markClosed } from '../../main/cash/close'
import { openCash } from '../../main/cash/open'
import { reviewManyCash } from '../../main/cash/review'
import { cashSessionSummary } from '../../main/cash/summary'
import { cancelFiscalDocument } from '../../main/fiscal/cancel/cancel'
import { issueFiscalAndPrint } from '../../main/fiscal/issue/issue-and-print'
import { setFiscalTrainingMode } from '../../main/fiscal/mode/switch'
import { now } from '../../main/frame/clock'
import { defaultCloudUrl } from '../../main/frame/cloud-address'
import { state } from '../../main/frame/state'
import { createSale } from '../../main/sale/create'
import { customers } from './goods'

/** Goods with one plain price. */
const sold = ['Arroz Campo Sereno 5 kg', 'Feijão Carioca Dona Quitéria 1 kg', 'Açúcar Cristalina 1 kg']
const dayMs = 24 * 60 * 60 * 1000
const days = 35

/** Tells the tax office beside the program how to answer, or how old a note is. */
const playTaxOffice = (what: string) => fetch(`${defaultCloudUrl()}/fiscal/${what}`, { method: 'POST' })

/** Weeks of notes, and of the last day some that wait. Afterwards the shop practises again. */
export async function issueNotes(): Promise<void> {
  await setFiscalTrainingMode({ trainingMode: false })
  for (let ago = days; ago > 0; ago--) {
    const morning = new Date(Date.now() - ago * dayMs)
    morning.setUTCHours(13, 10 + ago, 0, 0)
    if (morning.getUTCDay()) await ofOneDay(morning, ago)
  }
  await duringOneSession(async () => {
    for (const [at, word] of ['rejected', 'contingency', 'down', 'rejected'].entries()) {
      await playTaxOffice(word)
      await sell(at)
    }
  })
  await setFiscalTrainingMode({ trainingMode: true })
}

/** A day long gone: the program's clock stands there meanwhile, and the tax office dates the notes back. */
async function ofOneDay(moment: Date, ago: number): Promise<void> {
  const RealDate = Date
  globalThis.Date = class extends RealDate {
    constructor(...given: [number]) {
      super(...(given.length ? given : ([moment.getTime()] as [number])))
    }
    static override now = () => moment.getTime()
  } as DateConstructor
  try {
    await duringOneSession(async () => {
      for (const at of [ago, ago + 1]) {
        const { document } = await sell(at)
        const accessKey = document!.access_key
        if (at % 9 === 0) await cancelFiscalDocument({ accessKey, reason: 'O cliente desistiu da compra' })
        await playTaxOffice(`${accessKey}/${moment.toISOString()}`)
      }
    })
  } finally {
    globalThis.Date = RealDate
  }
}

/** The till is closed without a word to the cloud, where each of these weeks would wait for its review. */
async function duringOneSession(work: () => Promise<void>): Promise<void> {
  openCash({ openingAmount: 100 })
  await work()
  const id = state.db.prepare<[], number>("SELECT id FROM cash_sessions WHERE status = 'open'").pluck().get()!
  const { expected } = cashSessionSummary(id)!
  const by = state.currentOperator!.name
  markClosed(id, { closedAt: now(), counted: expected, expected, difference: 0, methods: {}, note: '', closedBy: by })
  reviewManyCash({ sessionIds: [id] })
}

/** One thing, paid in cash; some customers want their number on the note. */
async function sell(at: number) {
  const product = state.db
    .prepare<[string], { id: number; price: number }>('SELECT id, price FROM products WHERE name = ?')
    .get(sold[at % sold.length]!)!
  const { name, document } = customers[at % customers.length]!
  const { id } = await createSale({
    items: [{ id: product.id, quantity: 1 }],
    payments: [{ methodCode: 'cash', amount: product.price }],
    fiscalRequired: true,
    requestedDocumentType: 'nfce',
    printAfterSale: false,
    ...(document && { customerName: name, customerDocument: document, includeCustomerDocument: true }),
  } as SalePayload)
  return issueFiscalAndPrint(id, 'nfce', { printReceipt: false })
}
