import { closeCash } from '../../main/cash/close'
import { openCash } from '../../main/cash/open'
import { getCurrentOpenCashSession } from '../../main/cash/sessions'
import { cashSessionSummary } from '../../main/cash/summary'
import { loginOperator } from '../../main/login/pin/login'
import { fillComputer, signIn } from './company'
import { duringOneSession, forEachShift } from './days'
import { ownerPin } from './record'
import { sellForOneShift } from './sales'

/* The example shop's second till, a computer of its own: it gets people and goods from the first one and sells for three
   weeks. Then it is switched off in the middle of a shift, so that the owner has something to look after from afar. */

const manager = 'marcos'

await fillComputer(async () => {
  await signIn()
  await loginOperator({ pin: ownerPin })
  await forEachShift(
    async day => {
      const work = () => sellForOneShift({ ...day, customers: Math.ceil(day.customers / 2) })
      if (day.ago > 1) return duringOneSession(work, manager)
      openTill()
      await work()
    },
    { since: 21, of: [[manager, 60]] },
  )
  openTill()
  await leaveAClosingToReview()
  openTill()
})

function openTill(): void {
  if (!getCurrentOpenCashSession()) openCash({ openingAmount: 100 })
}

/** Ten reais are missing. */
async function leaveAClosingToReview(): Promise<void> {
  const { expected } = cashSessionSummary(getCurrentOpenCashSession()!.id)!
  await closeCash({ closingAmount: expected - 10, authorizationPin: ownerPin })
}
