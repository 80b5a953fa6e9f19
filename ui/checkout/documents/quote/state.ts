import { create } from 'zustand'
import type { ResultOf } from '../../../../main/program/channels'
import { usePos } from '../../../pos/state'
import { quoteValidUntil } from '../../../shell/words/sale/quotes'

export type SavedQuote = ResultOf<'quotes:save'>
export type QuoteKind = 'draft' | 'wait' | 'pay'
export type QuoteShare = 'quotes:preview' | 'quotes:pdf' | 'quotes:print' | 'quotes:whatsapp' | 'quotes:email'

const newForm = () => ({
  title: 'Orçamento',
  validUntil: quoteValidUntil(),
  notes: '',
  terms:
    'Valores e disponibilidade sujeitos à validade desta proposta. A venda e a baixa do estoque só acontecem após o pagamento.',
})

export type QuotesState = {
  form: ReturnType<typeof newForm>
  /** What is being done; everything else about quotes waits for it. */
  busy: '' | QuoteKind | QuoteShare
  /** The quote saved last from the sale on the screen. */
  saved: SavedQuote | null
  /** It has just been put away; its window offers what can be done with it. */
  shown: boolean
}

const nothing = () => ({ form: newForm(), saved: null, shown: false })

export const useQuotes = create<QuotesState>(() => ({ ...nothing(), busy: '' }))

export const quotes = useQuotes.getState
export const setQuotes = useQuotes.setState

// A quote belongs to one sale. The next one must never be written over it.
usePos.subscribe((now, before) => {
  const left = now.activeTabId !== before.activeTabId || (before.source !== null && now.source === null)
  // What was written for a customer who bought at once is not for the next one.
  const sold = now.draft.startedAt !== before.draft.startedAt && now.source === null
  if (left || sold) setQuotes(nothing())
})
