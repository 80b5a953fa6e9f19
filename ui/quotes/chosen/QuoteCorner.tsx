import type { Ref } from 'react'
import { isQuoteOver } from '../../../common/selling/quote-status'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { quoteStatusText } from '../../shell/words/sale/quotes'
import type { Quote } from '../editor/draft'
import type { QuoteActions } from '../use-quote-actions'

const shortcut = 'Ctrl+Enter'

/** What comes next for the quote beside the list; without one, a new quote. */
export function QuoteCorner({
  ref,
  quote,
  actions,
  onNew,
}: {
  ref: Ref<HTMLButtonElement>
  quote: Quote | undefined
  actions: QuoteActions
  onNew(): void
}) {
  if (!quote)
    return (
      <NextStep ref={ref} shortcut={shortcut} hint="cliente, produtos, preços e prazo" onClick={onNew}>
        Novo orçamento
      </NextStep>
    )
  if (isQuoteOver(quote.status) && !quote.sale_id)
    return (
      <NextStep
        ref={ref}
        shortcut={shortcut}
        disabled={!!actions.busy}
        hint={`${quoteStatusText(quote.status)}: a cópia começa como rascunho`}
        onClick={actions.duplicate}
      >
        Duplicar
      </NextStep>
    )
  return (
    <NextStep
      ref={ref}
      shortcut={shortcut}
      total={quote.total}
      busy={actions.busy === 'checkout'}
      disabled={!!actions.busy || !quote.items.length}
      onClick={actions.checkout}
    >
      {quote.sale_id ? 'Abrir venda' : 'Concluir orçamento e cobrar'}
    </NextStep>
  )
}
