import { join } from 'node:path'
import type { SaleResult } from '../../common/selling/sale'
import { ownerPin as pin } from '../example-shop/record'
import { startBuilt } from '../program/line'
import { basket, priced } from './basket'
import { change, differences, type Picture, picture, plus } from './picture'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

/**
 * Kills the program while a customer brings back a part of a sale for a voucher or for cash, and while that return is
 * cancelled. Goods, money and what the other computers are told are there once or not at all, and confirming again from
 * the same form changes nothing.
 */
export async function killWhileReturning(folder: string, kills: number, complain: (fault: string) => void) {
  const data = join(folder, 'returned')
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(data, cloud.address).finally(() => cloud.process.kill())
  let { main, line } = await startAndLogIn(env, pin)
  const db = databaseOf(data)
  const outcomes = { before: 0, after: 0 }
  const returnOf = db.prepare<[string], { id: number; status: string }>(
    'SELECT id, status FROM product_returns WHERE local_uuid = ?',
  )
  try {
    await line.invoke('cash:open', { openingAmount: 100 })
    const payload = basket(db)
    const total = await priced(line, payload)
    payload.payments = [{ methodCode: 'cash', amount: total }]
    // A return is only cancelled while its goods are there.
    const plenty = payload.items.map(({ id, variant_id }) => ({
      productId: Number(id),
      variantId: variant_id ?? null,
      quantity: 10_000,
    }))
    await line.invoke('returns:create', { customerId: payload.customerId!, items: [plenty[1]!, plenty[3]!] })

    /** A new sale, and what is asked when two of its lines come back. */
    const sold = async (localUuid: string, creditDisposition: 'credit' | 'cash') => {
      const { id: saleId } = (await line.invoke('sales:create', payload)) as SaleResult
      const { items } = await line.invoke('returns:sale-detail', { saleId })
      const request = {
        saleId,
        customerId: payload.customerId!,
        creditDisposition,
        items: [items[1]!, items[3]!].map(({ id }) => ({ saleItemId: id!, quantity: 1 })),
      }
      const { quoteHash } = await line.invoke('returns:financial-quote', request)
      const confirmed = { financialReturn: true, refundAdminPin: pin, refundConfirmed: true }
      return { ...request, ...confirmed, localUuid, quoteHash }
    }
    const cancel = (returnId: number) =>
      line.invoke('returns:cancel', { returnId, reason: 'Engano', refundAdminPin: pin, refundReversalConfirmed: true })

    const kinds = ['credit', 'cash'] as const
    const effect = {} as Record<(typeof kinds)[number], { returned: Picture; cancelled: Picture }>
    const usual = { returned: 20, cancelled: 20 }
    for (const kind of kinds) {
      const request = await sold(`first-${kind}`, kind)
      const [whole, begun] = [picture(db), performance.now()]
      const { detail } = await line.invoke('returns:create', request)
      const [back, between] = [picture(db), performance.now()]
      await cancel(detail.id!)
      effect[kind] = { returned: change(whole, back), cancelled: change(back, picture(db)) }
      Object.assign(usual, { returned: between - begun, cancelled: performance.now() - between })
    }

    for (let kill = 0; kill < kills; kill++) {
      const kind = kinds[kill % 2]!
      const localUuid = `return-${kill}`
      const request = await sold(localUuid, kind)
      const steps = {
        returned: { ask: () => line.invoke('returns:create', request), isDone: () => !!returnOf.get(localUuid) },
        cancelled: {
          ask: () => cancel(returnOf.get(localUuid)!.id),
          isDone: () => returnOf.get(localUuid)!.status === 'cancelled',
        },
      }
      for (const step of ['returned', 'cancelled'] as const) {
        const { ask, isDone } = steps[step]
        const before = picture(db)
        const answered = await killWithin(main, ask, usual[step])
        ;({ main, line } = await startAndLogIn(env, pin))

        const done = isDone()
        outcomes[done ? 'after' : 'before']++
        usual[step] *= done ? 0.85 : 1.15
        const fault = (what: string) => complain(`${localUuid}, ${kind}, ${step}: ${what}`)
        if (answered && !done) fault('was answered and is gone')
        const broken = differences(picture(db), plus(before, effect[kind][step], done ? 1 : 0))
        if (broken) fault(`left something unfinished: ${broken}`)

        const again = await ask()
        if (again.idempotent !== done) fault('was not recognised when it was confirmed again')
        const doubled = differences(picture(db), plus(before, effect[kind][step]))
        if (doubled) {
          fault(`is not there exactly once after it was confirmed again: ${doubled}`)
          return outcomes
        }
      }
    }
  } finally {
    db.close()
    main.process.kill('SIGKILL')
  }
  return outcomes
}
