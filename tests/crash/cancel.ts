/*
 * Sells one basket for cash, by card or on credit, kills the program while it cancels the sale,
 * and compares pictures of the database. One undisturbed cancellation of each kind comes first,
 * and the change it makes is the yardstick for the rounds with a kill. Each of these sells, takes
 * a picture, kills, restarts, judges what is on the disk, then cancels again and compares once
 * more. The connection db stays open through every restart, while main and line are replaced.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { roundCurrency } from '../../common/money'
import type { SalePayload, SaleResult } from '../../common/selling/sale'
import { ownerPin as pin } from '../example-shop/record'
import type { Line } from '../program/line'
import { startBuilt } from '../program/line'
import { basket, priced } from './basket'
import { change, differences, type Picture, picture, plus } from './picture'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

const down = 10

/** A card terminal that agrees to everything; only Windows starts no script under this name. */
const terminal = `#!/bin/sh
case "$2" in cancel) status=cancelled ;; *) status=approved ;; esac
printf '{"status":"%s"}' "$status" > "$6"
`
const kinds = process.platform === 'win32' ? (['cash', 'credit'] as const) : (['cash', 'card', 'credit'] as const)
type Kind = (typeof kinds)[number]

async function sell(line: Line, payload: SalePayload, kind: Kind, total: number): Promise<number> {
  // Assumes a total above 10: at 87.30, 77.30 is left for later and 10 is paid at once.
  const rest = roundCurrency(total - down)
  const pay = async (): Promise<Partial<SalePayload>> => {
    // The amount received is fixed, so the basket must not cost more than 200.
    if (kind === 'cash') return { payments: [{ methodCode: 'cash', amount: total, receivedAmount: 200 }] }
    if (kind === 'credit')
      return {
        payments: [
          { methodCode: 'credit_store', amount: rest },
          { methodCode: 'cash', amount: down },
        ],
        creditTerms: { adminPin: pin, installments: 3 },
      }
    const saleRef = `card-${Math.random()}`
    // A product such as 1.1 * 100 is not a whole number in floating point, so the cents have to be
    // rounded.
    const paid = await line.invoke('tef:pay', { paymentType: 'credit', amountCents: Math.round(total * 100), saleRef })
    return {
      payments: [
        { methodCode: 'credit_manual', amount: total, provider: 'tef', externalPaymentId: paid.providerReference },
      ],
    }
  }
  const sale = (await line.invoke('sales:create', { ...payload, ...(await pay()) })) as SaleResult
  return sale.id
}

/**
 * Kills the program while it takes sales back that were paid in cash, by card, or later. Each is then whole or wholly
 * cancelled, and the next try ends it: stock, debt, receipts and what is to be given back agree.
 */
export async function killWhileCancelling(folder: string, kills: number, complain: (fault: string) => void) {
  const data = join(folder, 'cancelled')
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(data, cloud.address).finally(() => cloud.process.kill())
  let { main, line } = await startAndLogIn(env, pin)
  const db = databaseOf(data)
  const statusOf = db.prepare<[number], string>('SELECT status FROM sales WHERE id = ?').pluck()
  const cardOf = db.prepare<[number], string>('SELECT status FROM tef_transactions WHERE sale_id = ?').pluck()
  const outcomes = { before: 0, after: 0 }
  const cancel = (saleId: number) => line.invoke('sales:cancel', { saleId, reason: 'O cliente devolveu tudo', pin })
  try {
    await line.invoke('cash:open', { openingAmount: 100 })
    const bridgePath = join(data, 'terminal.exe')
    // The mode makes the script executable. It writes its status into the file named by the sixth
    // argument: cancelled if the second one is cancel, otherwise approved.
    writeFileSync(bridgePath, terminal, { mode: 0o755 })
    await line.invoke('tef:config-save', { enabled: true, provider: 'paygo', bridgePath, twoPhaseEnabled: false })
    const payload = basket(db)
    const total = await priced(line, payload)

    const takenBack = {} as Record<Kind, Picture>
    const usual = {} as Record<Kind, number>
    for (const kind of kinds) {
      const saleId = await sell(line, payload, kind, total)
      const whole = picture(db)
      const begun = performance.now()
      await cancel(saleId)
      // The time of a cancellation without a kill is the first guess for when to strike.
      usual[kind] = performance.now() - begun
      takenBack[kind] = change(whole, picture(db))
    }

    for (let kill = 0; kill < kills; kill++) {
      const kind = kinds[kill % kinds.length]!
      const saleId = await sell(line, payload, kind, total)
      const whole = picture(db)
      const answered = await killWithin(main, () => cancel(saleId), usual[kind])
      ;({ main, line } = await startAndLogIn(env, pin))

      const gone = statusOf.get(saleId) === 'cancelled'
      outcomes[gone ? 'after' : 'before']++
      // The next kill of this kind comes earlier after a finished cancellation and later after one
      // that did not happen: 100 ms become 85 or 115.
      usual[kind] *= gone ? 0.85 : 1.15
      const fault = (what: string) => complain(`sale ${saleId}, ${kind}: ${what}`)
      if (answered && !gone) fault('was cancelled in words alone')
      if (gone && kind === 'card' && cardOf.get(saleId) !== 'cancelled') fault('is cancelled, and the card was charged')
      // Factor 0 expects the picture from before, factor 1 the same plus one full cancellation;
      // anything in between is a fault.
      const broken = differences(picture(db), plus(whole, takenBack[kind], gone ? 1 : 0))
      if (broken) fault(`is neither whole nor wholly cancelled: ${broken}`)

      // alreadyCancelled has to agree with what the disk showed: true if the killed attempt had
      // gone through, false or absent if not.
      const again = await cancel(saleId)
      if (Boolean(again.alreadyCancelled) !== gone) fault('was not recognised when it was cancelled again')
      const doubled = differences(picture(db), plus(whole, takenBack[kind]))
      // Ends the whole run at the first such fault: the remaining kills are skipped and no
      // outcomes are returned, though the finally block still runs.
      if (doubled) return fault(`is not cancelled exactly once in the end: ${doubled}`)
    }
  } finally {
    db.close()
    main.process.kill('SIGKILL')
  }
  return outcomes
}
