/*
 * Has the tax note of one small sale issued in each round and kills the program meanwhile, while
 * the cloud runs on inside the test's own process, where its notes can be read directly. Nothing
 * is compared between the rounds. Only at the end, when the queue of waiting notes has been worked
 * off, are the access keys of the shop and of the cloud laid side by side.
 */
import { join } from 'node:path'
import { startCloud } from '../../cloud/server'
import type { SaleResult } from '../../common/selling/sale'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

/** All that the tax office asks of a company before it issues. */
const setUp = {
  document: '11222333000181',
  state: 'SP',
  crt: '1',
  defaultNcm: '09012100',
  defaultCfop: '5102',
  certificateConfigured: true,
  certificatePasswordConfigured: true,
  cscProductionConfigured: true,
  cscIdProduction: '1',
}

/**
 * Kills the program while it has notes issued, before, within and after the cloud's work on them. In the end the cloud
 * holds exactly one for each sale, and the shop knows it.
 */
export async function killWhileIssuing(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startCloud({ https: false })
  cloud.addCompany({ name: 'Mercearia Santa Rita', email: 'loja@exemplo.test', password: 'loja1234' })
  const data = join(folder, 'notes')
  const env = await makeShop(data, cloud.url)
  const { fiscal } = cloud.state.companies[0]!
  fiscal.config = { ...fiscal.config, ...setUp }
  let { main, line } = await startAndLogIn(env)
  const db = databaseOf(data)
  const outcomes = { before: 0, within: 0, after: 0 }
  try {
    await line.invoke('cash:open', { openingAmount: 100 })
    await line.invoke('fiscal:training-mode:set', { trainingMode: false })
    const id = db.prepare("SELECT id FROM products WHERE name LIKE 'Leite%'").pluck().get() as number
    const price = db.prepare('SELECT price FROM products WHERE id = ?').pluck().get(id) as number
    const waiting = db
      .prepare("SELECT count(*) FROM fiscal_retry_queue WHERE status NOT IN ('issued', 'not_requested')")
      .pluck()
    // The waiting notes are counted again before each run, and the loop ends as soon as there are
    // none. The limit is set once, 16 runs for 3 waiting notes, so a note that is never settled
    // cannot keep the test going for ever.
    const emptyQueue = async () => {
      // Some attempts only find out how the one before ended.
      for (let runs = 2 * Number(waiting.get()) + 10; runs > 0 && Number(waiting.get()); runs--)
        await line.invoke('fiscal:retry-pending', { force: true })
    }
    // The shop comes with notes of its own.
    await emptyQueue()
    // Remembers the notes that the shop had before the first round, so that the final comparison
    // leaves them out.
    const former = new Set(fiscal.notes.keys())

    cloud.when('/api/fiscal/issue', { late: 20 })
    let usual = 200
    for (let kill = 0; kill < kills; kill++) {
      const sale = (await line.invoke('sales:create', {
        requestId: `note-${kill}`,
        items: [{ id, quantity: 1 }],
        payments: [{ methodCode: 'cash', amount: price }],
        fiscalRequired: true,
        requestedDocumentType: 'nfce',
      })) as SaleResult
      const known = fiscal.notes.size
      const ask = () => line.invoke('fiscal:issue-and-print', { saleId: sale.id, documentType: 'nfce' })
      // Without an answer, a note more than before the request means that the cloud had done its
      // work and the shop had not heard of it in time.
      const outcome = (await killWithin(main, ask, usual)) ? 'after' : fiscal.notes.size > known ? 'within' : 'before'
      outcomes[outcome]++
      // Steers towards all three outcomes: 200 becomes 280 after a kill that came too early, then
      // 308 after one within, then 215.6 after an answer.
      usual *= { before: 1.4, within: 1.1, after: 0.7 }[outcome]
      ;({ main, line } = await startAndLogIn(env))
    }
    await emptyQueue()

    // The outer join keeps a sale without an authorised note as an empty key, and a sale with two
    // such notes gives two rows, so either shows in the comparison.
    const here = db
      .prepare(
        `SELECT access_key FROM sales s LEFT JOIN fiscal_documents d ON d.sale_id = s.id AND d.status = 'authorized'
         WHERE s.request_id LIKE 'note-%' ORDER BY access_key`,
      )
      .pluck()
      .all()
    const there = [...fiscal.notes].filter(([name]) => !former.has(name)).map(([, { accessKey }]) => accessKey)
    // Notes may be issued in another order than the sales were made, so both lists are sorted
    // before they are compared as text.
    if (here.length !== kills || String(here) !== String(there.sort()))
      complain(`${kills} sales have these notes: ${here}; the tax office has these: ${there}`)
  } finally {
    db.close()
    main.process.kill('SIGKILL')
    await cloud.close()
  }
  return outcomes
}
