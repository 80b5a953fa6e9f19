/*
 * Maps the channels for returned goods to their functions. Channels that read go through
 * forReturns, which checks the right to handle returns before anything is looked up; those that
 * write are passed on bare and do their own check. The list of pending returnables falls back to
 * open ones when no status is asked for.
 */
import { idOf } from '../../../common/fields'
import { byOperator } from '../../access/guards'
import { namingFields } from '../../frame/field-refusal'
import { listCustomerReturnables, type ReturnableFilter } from '../containers/list'
import { quickReturn } from '../containers/quick-return'
import { authorizeProductReturn } from '../rights'
import { returnDashboard } from './dashboard'
import { productReturnDetails } from './details'
import { listProductReturns } from './list'
import { resolveQuarantine } from './quarantine'
import { recordReturn } from './record'
import { reverseReturn } from './reverse'
import { saleToReturn } from './sale'
import type { ReturnFilter } from './types'

type WithPin = { pin?: string }

/**
 * Wraps a reading function and keeps its types, so a channel still shows what it takes and gives.
 */
const forReturns =
  <Asked extends WithPin, Answer>(answer: (asked: Asked) => Answer) =>
  (asked: Asked): Answer => {
    // Has to come first: when it throws, the answer is never computed and no data leaves.
    authorizeProductReturn('returns', asked.pin)
    return answer(asked)
  }

/** What changes something asks for the right itself: which one depends on where the goods go. */
export const returnedGoodsChannels = byOperator(
  namingFields({
    'returns:create': recordReturn,
    'returns:cancel': reverseReturn,
    'returns:quick-return': quickReturn,
    'returns:resolve-quarantine': resolveQuarantine,
    'returns:dashboard': forReturns((filter: ReturnFilter & WithPin) => returnDashboard(filter)),
    'returns:pending': forReturns((filter: ReturnableFilter & WithPin) =>
      listCustomerReturnables({ ...filter, status: filter.status || 'open' }),
    ),
    'returns:list': forReturns((filter: ReturnFilter & WithPin) => listProductReturns(filter)),
    'returns:detail': forReturns(({ returnId }: { returnId: number } & WithPin) =>
      productReturnDetails(idOf(returnId)),
    ),
    'returns:sale-detail': forReturns(({ saleId }: { saleId: number } & WithPin) => saleToReturn(saleId)),
  }),
)
