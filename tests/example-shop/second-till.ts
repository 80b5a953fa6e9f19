import { loginOperator } from '../../main/access/till/login'
import { closeCash } from '../../main/cash/close'
import { openCash } from '../../main/cash/open'
import { getCurrentOpenCashSession } from '../../main/cash/sessions'
import { cashSessionSummary } from '../../main/cash/summary'
import { state } from '../../main/frame/state'
import { openCompanyFolder, signIn } from './company'
import { duringOneSession, forEachShift } from './days'
import { ownerPin } from './record'
import { sellForOneShift } from './sales'
import { tellTheCloud } from './tell-the-cloud'

/* The example shop's second till, a computer of its own: it gets people and goods from the first one and sells for three
   weeks. Then it is switched off in the middle of a shift, so that the owner has something to look after from afar. */

const manager = 'marcos'

try {
  openCompanyFolder()
  await state.desktop.ready()
  await signIn()
  await loginOperator({ pin: ownerPin })
  await forEachShift(
    async day => {
      const work = () => sellForOneShift({ ...day, customers: Math.ceil(day.customers / 2) })
      if (day.ago > 1) return duringOneSession(work, manager)
      if (!getCurrentOpenCashSession()) openCash({ openingAmount: 100 })
      await work()
    },
    { since: 21, of: [[manager, 60]] },
  )
  if (!getCurrentOpenCashSession()) openCash({ openingAmount: 100 })
  await leaveAClosingToReview()
  openCash({ openingAmount: 100 })
  await tellTheCloud()
  state.db.close()
  state.desktop.exit(0)
} catch (error) {
  console.error('The example shop’s second till could not be made:', error)
  state.desktop?.exit(1)
  process.exit(1)
}

/** Ten reais are missing. */
async function leaveAClosingToReview(): Promise<void> {
  const { expected } = cashSessionSummary(getCurrentOpenCashSession()!.id)!
  await closeCash({ closingAmount: expected - 10, authorizationPin: ownerPin })
}
