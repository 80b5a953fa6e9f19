import type { Fields } from '../../../common/fields'
import { byOwner, fromHost } from '../../../main/access/guards'
import { namingFields } from '../../../main/frame/field-refusal'
import { openDebts } from './debts/debts'
import { inOneRequest } from './hub/books'
import { ownCompany } from './hub/companies'
import { copyHubSoon } from './hub/hub'
import { acceptLink, invite, revokeLink } from './links/links'
import { branchOverview, transferHistory } from './links/overview'
import { copyBatch, copyTogether, planCopy } from './records/copies'
import { stockElsewhere } from './records/other-stock'
import { searchRecords } from './records/search'
import { cancelTransfer, createTransfer } from './transfers/create'
import { transferDetail } from './transfers/detail'
import { dispatchTransfer } from './transfers/dispatch'
import { planReceipt, receiveTransfer } from './transfers/receive'

/** Reads both companies, and leaves none of the other one's files open. */
const asked =
  <Result>(work: (request: Fields) => Result) =>
  (request: Fields): Result =>
    inOneRequest(() => {
      ownCompany()
      return work(request)
    })

/** The same for what the hub remembers. */
const told = <Result>(work: (request: Fields) => Result) =>
  asked(request => {
    const answer = work(request)
    copyHubSoon()
    return answer
  })

const atHost = <Result>(work: (request: Fields) => Result) =>
  fromHost('Esta operação precisa ser feita no Host desta empresa.', work)

export const branchChannels = byOwner('gerenciar filiais e transferências', {
  'branches:overview': asked(branchOverview),
  'branches:history': asked(transferHistory),
  'branches:invite': told(invite),
  // The dialog leads back to the PIN that did not do.
  ...namingFields({ 'branches:accept': told(acceptLink), 'branches:revoke': told(revokeLink) }),
  'branches:search': asked(searchRecords),
  'branches:finance': asked(openDebts),
  'branches:productStock': asked(stockElsewhere),
  'branches:copyPlan534': asked(atHost(planCopy)),
  'branches:copyBatch534': told(atHost(copyBatch)),
  'branches:copy': told(atHost(copyTogether)),
  'branches:create': told(atHost(createTransfer)),
  'branches:detail': asked(transferDetail),
  'branches:cancel': told(cancelTransfer),
  'branches:dispatch': told(atHost(dispatchTransfer)),
  // What has left there arrives at this computer alone, also when another one is the Host by then.
  'branches:receivePlan': asked(planReceipt),
  'branches:receive': told(receiveTransfer),
})
