import type { StudioRequest } from '../../../common/reports/studio'
import { assertCurrentOperatorManagement } from '../../access/rights'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { answerBeside, type Known } from '../reading/beside'

export const studioChannels = {
  'reports:studio-overview': (request: StudioRequest & Known = {}) => {
    assertCurrentOperatorManagement('abrir a central inteligente de relatórios')
    creditStatusRefresh()
    return answerBeside('overview', request)
  },
}
