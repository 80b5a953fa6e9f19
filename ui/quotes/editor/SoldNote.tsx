import { giveBackText } from '../../../common/selling/money-back'
import { Icon } from '../../shell/kit/buttons/Icon'
import { noticeIcons } from '../../shell/kit/notices/Notice'
import { useRequest } from '../../shell/request'
import { quoteSums } from './sums'
import type { Editing } from './use-editing'

/** A quote that became a sale is changed with it: says what money that moves before it is saved. */
export function SoldNote({ loaded, draft }: Pick<Editing, 'loaded' | 'draft'>) {
  const moves = quoteSums(loaded).total !== quoteSums(draft).total && draft.items.every(item => item.productId)
  return (
    <p className="quiet">
      {moves && <MoneyToMove draft={draft} />}
      Mudar itens ou valores muda também a venda e pede o PIN.
    </p>
  )
}

function MoneyToMove({ draft }: Pick<Editing, 'draft'>) {
  const { discount, additional } = quoteSums(draft)
  const { data, error } = useRequest('sales:update-items-preview', {
    saleId: draft.saleId,
    items: draft.items.map(({ productId, quantity, unitPrice }) => ({ productId, quantity, unitPrice })),
    discountOverride: discount,
    additionalOverride: additional,
  })
  const text = error || (data && giveBackText(data))
  return text ? (
    <b role="status">
      <Icon of={noticeIcons.warning} /> {text}{' '}
    </b>
  ) : null
}
