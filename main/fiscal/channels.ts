import { byOperator, byRight, byRightOrApproval } from '../access/guards'
import { cancelFiscalDocument } from './cancel/cancel'
import { documentsRefused, fiscalDocumentChannels } from './documents/channels'
import { fiscalizeSale } from './fiscalize/fiscalize'
import { issueAndPrintFromPage, issueFromPage } from './issue/requests'
import { fiscalTrainingMode } from './mode/pull'
import { saveDeviceFiscalEnvironment, setFiscalTrainingMode } from './mode/switch'
import { fiscalStatus, listFiscalDocuments } from './queue/overview'
import { listFiscalQueue, removeFromFiscalQueue, retryFiscalSale, retryPendingFiscal } from './queue/requests'
import { fiscalSetUpChannels } from './setup/channels'

/** Practice or real documents at this till. Whoever is logged in may choose. */
const fiscalModeChannels = byOperator(
  {
    'fiscal:training-mode:get': fiscalTrainingMode,
    'fiscal:training-mode:set': setFiscalTrainingMode,
    'fiscal:device-environment:get': fiscalTrainingMode,
    'fiscal:device-environment:save': saveDeviceFiscalEnvironment,
  },
  'Entre com um funcionário para alterar Treinamento / Produção.',
)

/** A sale's note, for the customer who waits: every cashier may ask for it. */
const fiscalIssueChannels = byOperator({
  'fiscal:issue': issueFromPage,
  'fiscal:issue-and-print': issueAndPrintFromPage,
})

/** Notes that wait. Everybody may send one again; only who answers for the notes takes one out or cancels it. */
const fiscalQueueChannels = byOperator(
  {
    'fiscal:status': fiscalStatus,
    'fiscal:list': listFiscalDocuments,
    'fiscal:queue': listFiscalQueue,
    'fiscal:queue:delete': byRightOrApproval('fiscal', removeFromFiscalQueue),
    'fiscal:retry-one': retryFiscalSale,
    'fiscal:retry-pending': retryPendingFiscal,
    'fiscal:cancel': byRight('emit_fiscal', cancelFiscalDocument),
    'sales:fiscalize': fiscalizeSale,
  },
  documentsRefused,
)

export const fiscalChannels = {
  ...fiscalModeChannels,
  ...fiscalSetUpChannels,
  ...fiscalIssueChannels,
  ...fiscalQueueChannels,
  ...fiscalDocumentChannels,
}
