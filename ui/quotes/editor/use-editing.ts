import { useEffect, useMemo, useRef, useState } from 'react'
import { digitsOf } from '../../../common/text'
import type { ResultOf } from '../../../main/program/channels'
import { rendererApi } from '../../shell/client'
import { comingUp } from '../../shell/double-press'
import { emptyQuote, type QuoteDraft } from '../../shell/words/sale/quotes'
import { type Quote, quoteDraft } from './draft'
import { isChanged, onTopOf } from './merge'

export type Editing = {
  /** As it is stored, or as a new one began. */
  loaded: QuoteDraft
  draft: QuoteDraft
  /** What another window wrote in the same places. */
  others: readonly string[]
  permission: Permission
}

export type Edit = Partial<QuoteDraft> | ((draft: QuoteDraft) => Partial<QuoteDraft>)

/** What this quote's next save takes along: the PIN for a sale's items, and who allowed the discount. */
export type Permission = { pin?: string; discountAuthorizationToken?: string; manualDiscount?: number }

/** The quote as it is now; nothing once somebody has deleted it. */
async function storedQuote({ id, quoteNumber }: QuoteDraft): Promise<Quote | undefined> {
  const { rows } = await rendererApi.invoke('quotes:list', { search: quoteNumber, page: 1, pageSize: 10 })
  return rows.find(quote => quote.id === id)
}

/** Says what is missing before anybody is asked for a PIN. */
export function refuseIncomplete({ customerName, items }: QuoteDraft): void {
  if (!customerName.trim()) throw new Error('Informe ou selecione o cliente.')
  if (!items.length) throw new Error('Adicione ao menos um produto ou serviço.')
  const unnamed = items.findIndex(({ description }) => !description.trim())
  if (unnamed >= 0) throw new Error(`Escreva a descrição do item ${unnamed + 1} ou remova-o.`)
}

/** The quote in the editor. Only this hook replaces what is written there, and never by less than that. */
export function useEditing() {
  const [editing, show] = useState<Editing>()
  // Beside the state: a save reads what was typed while it waited for an answer.
  const latest = useRef<Editing>(undefined)
  const turning = useRef((): boolean => false)

  const actions = useMemo(() => {
    const put = (next: Editing | undefined) => {
      latest.current = next
      show(next)
    }
    /** Another quote, or none. */
    function turn(to: Editing | undefined) {
      turning.current = comingUp()
      put(to)
    }

    /** Takes over what is stored by now, under what was written here. */
    function follow(quote: Quote, written = latest.current?.loaded): readonly string[] {
      const now = latest.current
      if (!now || !written || (now.draft.id && now.draft.id !== quote.id)) return []
      const loaded = quoteDraft(quote)
      const { draft, others } = onTopOf(loaded, written, now.draft)
      put({ ...now, loaded, draft, others: others.length ? others : now.others })
      return others
    }

    /** The editor may be gone after a wait, and with it the company whose quote this is. */
    function stillOpen(): Editing {
      if (!latest.current) throw new Error('O orçamento foi fechado antes de ser salvo.')
      return latest.current
    }

    /** Stores what was written, together with what other windows stored meanwhile. */
    async function store(status?: string): Promise<ResultOf<'quotes:save'>> {
      const { draft } = stillOpen()
      if (draft.id) {
        const stored = await storedQuote(draft)
        const now = stillOpen()
        if (!stored) {
          const draft = { ...now.draft, id: 0, quoteNumber: '', saleId: 0 }
          put({ loaded: emptyQuote(), draft, others: [], permission: {} })
          throw new Error('Este orçamento foi excluído. Salve de novo para criar outro com o que está aqui.')
        }
        if (follow(stored).length)
          throw new Error('Este orçamento mudou em outra janela. Confira e salve de novo para valer o que está aqui.')
      }
      const { draft: sent, permission } = stillOpen()
      const { id, customerId, ...fields } = sent
      const answer = await rendererApi.invoke('quotes:save', {
        ...fields,
        ...permission,
        id: id || undefined,
        customerId: customerId || null,
        status: status ?? sent.status,
        pin: digitsOf(permission.pin),
      })
      if (latest.current) put({ ...latest.current, others: [], permission: {} })
      follow(answer, sent)
      return answer
    }

    return {
      begin: (loaded: QuoteDraft) => turn({ loaded, draft: loaded, others: [], permission: {} }),
      close: () => turn(undefined),
      /** The step in the corner has just become another one: who presses twice means the one before. */
      isTurning: () => turning.current(),
      /** What was typed up to this moment. */
      current: () => latest.current,
      follow,
      store,
      edit(change: Edit) {
        const now = latest.current
        if (!now) return
        put({ ...now, draft: { ...now.draft, ...(typeof change === 'function' ? change(now.draft) : change) } })
      },
      allow(permission: Permission) {
        const now = latest.current
        if (now) put({ ...now, permission: { ...now.permission, ...permission } })
      },
      /** Something was written that is not stored. */
      isWritten: () => !!latest.current && isChanged(latest.current.loaded, latest.current.draft),
    }
  }, [])

  useEffect(
    () => () => {
      latest.current = undefined
    },
    [],
  )
  return { editing, ...actions }
}

export type QuoteEditing = ReturnType<typeof useEditing>
