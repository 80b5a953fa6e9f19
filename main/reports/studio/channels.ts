/*
 * Answers the reports overview for a manager: it asks the cloud for the company's sales, hands
 * them with the request to the reader beside, and returns the JSON already written. The right to
 * look is checked before the question and again after the wait.
 */
import type { StudioOverview, StudioRequest } from '../../../common/reports/studio'
import { Written } from '../../../desktop/channel'
import { byOperator } from '../../access/guards'
import { assertCurrentOperatorManagement } from '../../access/rights'
import { recoverHistoryInBackground } from '../../changes/schedule'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { unifiedFinance } from '../../finance/ledger/unified'
import { answerBeside, type Known, type Marked } from '../reading/beside'
import { askCompanySales } from './company/ask'
import { studioScope } from './period'

const mayLook = () => assertCurrentOperatorManagement('abrir a central inteligente de relatórios')

async function overview(request: StudioRequest & Known = {}): Promise<Written<StudioOverview & Marked>> {
  mayLook()
  // On a computer that isn't the host, or has no token, both are undefined and the overview stays
  // local. A failed question gives `company` with its failure and no `toldAt`, so no time is
  // added.
  const { company, toldAt } = await askCompanySales(studioScope(request))
  // The cloud may take half a minute. Somebody else may stand here by now.
  mayLook()
  recoverHistoryInBackground('Relatórios da empresa')
  unifiedFinance()
  creditStatusRefresh()
  const answer = await answerBeside('overview', { ...request, company })
  return toldAt ? withTime(answer, toldAt) : answer
}

/** Beside what is compared with the answer before: the time alone changes nothing. */
const withTime = <Answer>({ json }: Written<Answer>, cloudUpdatedAt: string): Written<Answer> =>
  new Written(Buffer.concat([Buffer.from(`${JSON.stringify({ cloudUpdatedAt }).slice(0, -1)},`), json.subarray(1)]))

export const studioChannels = byOperator({ 'reports:studio-overview': overview })
