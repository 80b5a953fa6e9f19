import { useState } from 'react'
import { useNavigate } from 'react-router'
import { textOf } from '../../common/fields'
import { giveBackText, nothingToGiveBack } from '../../common/selling/money-back'
import { rendererApi } from '../shell/client'
import { confirmAction } from '../shell/kit/dialogs/confirm-action'
import { notify } from '../shell/kit/notices/notify'
import { tellDone } from '../shell/kit/notices/tell-done'
import { useShell } from '../shell/layout/shell'
import { useRun } from '../shell/use-run'
import { emptyQuote, quoteStatusText } from '../shell/words/sale/quotes'
import type { Quote } from './editor/draft'
import type { Approval } from './editor/use-approval'
import { type QuoteEditing, refuseIncomplete } from './editor/use-editing'
import type { QuoteList } from './list/use-quote-list'

/** Ways to hand a quote over that need nothing but the quote. */
export type Paper = 'quotes:preview' | 'quotes:pdf' | 'quotes:print' | 'quotes:email' | 'quotes:charge'
type HandedOver = { ok?: boolean; canceled?: boolean; instruction?: string; filePath?: string }

/** What only the debt of the quote's sale can say, as it is called there. */
const moneyStatuses: Record<string, 'paid' | 'open' | 'cancelled'> = {
  paid: 'paid',
  pending_payment: 'open',
  cancelled: 'cancelled',
}
/** With what its sale makes somebody hand over or ask for since: said with whatever is told next. */
type Settled = Quote & { owed?: string }

const inSales = 'Status atualizado no orçamento e em Vendas.'

/**
 * All that is done with the quote beside the list. While it stands in the editor, what was written there is saved
 * first: no paper, message or payment is about an older one.
 */
export function useQuoteActions({
  list,
  editing,
  approval,
}: {
  list: QuoteList
  editing: QuoteEditing
  approval: Approval
}) {
  const { busy, run, failure } = useRun()
  const [settling, settle] = useState<{ quoteId: number; status: 'paid' | 'open' | 'cancelled' }>()
  const navigate = useNavigate()
  const { vertical } = useShell('vertical')
  const draft = () => editing.current()?.draft

  /** Nothing when the save was given up. */
  async function store(status?: string): Promise<(Settled & { created: boolean }) | undefined> {
    refuseIncomplete(draft()!)
    if (!(await approval.permit())) return undefined
    const { received = [], cash = nothingToGiveBack.cash, ...stored } = await editing.store(status)
    list.ask({ page: 1 })
    list.refresh(stored)
    const owed = giveBackText({ received, cash })
    if (owed) tellDone('Venda atualizada.', owed)
    return { ...stored, owed }
  }
  const settled = async (): Promise<Settled | undefined> =>
    draft()?.id === 0 || editing.isWritten() ? store() : list.chosen

  /** True where the debt of its sale has to follow: a dialog asks who allows it, why and how it was paid. */
  function asksForDebt(quote: Quote, status: string): boolean {
    const asked = quote.sale_id && quote.status !== status ? moneyStatuses[status] : undefined
    if (asked) settle({ quoteId: quote.id, status: asked })
    return !!asked
  }

  function changed(quote: Quote, words: string, owed?: string) {
    editing.follow(quote)
    list.refresh(quote)
    tellDone(words, owed)
  }

  /** What is pressed in the corner, unless that press was meant for the step that has just stood there. */
  const next = <Result>(name: string, step: () => Promise<Result>) =>
    editing.isTurning() ? undefined : run(name, step)

  const checkout = () =>
    next('checkout', async () => {
      const written = draft()
      if (written && !written.customerName.trim())
        throw new Error('Informe ou selecione o cliente antes de cobrar o orçamento.')
      if (written?.items.length === 0) throw new Error('Adicione ao menos um item antes de cobrar o orçamento.')
      const quote = await settled()
      if (!quote) return
      const answer = quote.sale_id ? null : await rendererApi.invoke('quotes:checkout', { id: quote.id })
      const saleId = answer?.alreadyConverted ? answer.saleId : quote.sale_id
      navigate(saleId ? `/vendas?sale=${saleId}` : `${vertical.posPath}?quote=${quote.id}&action=pay`)
    })

  return {
    busy,
    failure,
    /** The dialog that asks. */
    settling: settling && {
      ...settling,
      onClose: () => settle(undefined),
      onDone(quote?: Quote) {
        settle(undefined)
        if (quote) changed(quote, inSales)
      },
    },
    settled: () => run('settle', settled),
    checkout,

    save: (status?: string) =>
      next('save', async () => {
        const quote = await store(status)
        if (!quote) return
        tellDone(`Orçamento ${quote.quote_number} ${quote.created ? 'criado' : 'atualizado'}.`, quote.owed)
        // Somebody may have typed on while it was stored.
        if (quote.created && !editing.isWritten()) editing.close()
      }),

    handOver: (channel: Paper, more: Record<string, unknown> = {}) =>
      run(channel, async () => {
        const quote = await settled()
        if (!quote) return false
        const answer: HandedOver = await rendererApi.invoke(channel, { id: quote.id, ...more })
        if (answer.canceled) return false
        const words =
          answer.instruction || (answer.filePath ? `PDF salvo em ${answer.filePath}.` : 'Operação concluída.')
        tellDone(words, quote.owed)
        list.refresh()
        return true
      }),

    changeStatus(status: string) {
      const written = draft()
      // Only a sale is paid.
      if (status === 'paid' && !(written ? written.saleId : list.chosen?.sale_id)) return checkout()
      if (written?.id === 0) return editing.edit({ status })
      return run('status', async () => {
        const quote = await settled()
        if (!quote) return
        if (asksForDebt(quote, status)) return
        const answer = await rendererApi.invoke('quotes:status', { id: quote.id, status })
        changed(answer, quote.sale_id ? inSales : `Status alterado para ${quoteStatusText(status)}.`, quote.owed)
      })
    },

    /** True once it stands in the history. */
    addNote: (status: string, note: string) =>
      run('note', async () => {
        if (asksForDebt(list.chosen!, status)) return false
        changed(
          await rendererApi.invoke('quotes:timeline:add', { id: list.chosen!.id, status, note: textOf(note) }),
          'Andamento registrado no histórico.',
        )
        return true
      }),

    duplicate: () =>
      run('duplicate', async () => {
        const { id } = list.chosen!
        list.refresh(await rendererApi.invoke('quotes:duplicate', { id }))
        notify('Operação concluída.')
      }),

    async remove() {
      const { id, quote_number, sale_id } = list.chosen!
      const kept = sale_id ? ' A venda vinculada e seus recebimentos serão preservados.' : ''
      if (!(await confirmAction(`Excluir o orçamento ${quote_number}?${kept}`))) return
      await run('remove', async () => {
        await rendererApi.invoke('quotes:delete', { id })
        list.choose(undefined)
        editing.begin(emptyQuote())
        list.refresh()
        notify('Orçamento excluído.', 'warning')
      })
    },
  }
}

export type QuoteActions = ReturnType<typeof useQuoteActions>
