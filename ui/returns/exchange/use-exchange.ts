/*
 * Holds the whole state of one exchange and the calls that move it forward. `find` or `load`
 * brings the sale, the choices made on it are gathered into `request`, `review` asks for a quote
 * on that request, and `save` stores it with the hash of the quote. Each call runs through `run`,
 * and state is set only after the answer has come, so a failed call leaves the choices alone.
 * `missingOf` and `unconfirmedOf` tell which step still holds the user back.
 */
import { useEffect, useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import type {
  ExchangeableLine,
  ExchangeDetail,
  ExchangeMethod,
  ExchangeQuote,
  ExchangeReceipt,
  ExchangeRequest,
  ExchangeSaleRow,
} from '../../../main/returns/exchange/types'
import { cashChanged } from '../../cash/session/status'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { firePageEvent } from '../../shell/page-events'
import { newLocalId } from '../local-id'
import { useSteps } from '../steps/use-steps'
import type { OfferedPiece } from './offers'

export type ChosenLine = { selected: boolean; quantity: number; restock: boolean }
export type PickedPiece = OfferedPiece & { quantity: number }

/**
 * Choosing this makes the details compulsory in `missingOf`. The words themselves are left out of
 * the reason that is sent.
 */
export const otherReason = 'Outro motivo'

/**
 * Also the source of the type of `chosen`. Loading a sale puts this back, so choices never carry
 * over from one sale to another.
 */
const nothingChosen = {
  lines: {} as { [id: number]: ChosenLine },
  picked: [] as PickedPiece[],
  reason: '',
  details: '',
}
/**
 * Stands in for a line that has no entry in `lines` yet: not ticked, one piece, back to stock.
 */
const untouched: ChosenLine = { selected: false, quantity: 1, restock: true }
const notSettled = { method: 'cash' as ExchangeMethod, confirmed: false }

type Work = 'search' | 'detail' | 'review' | 'save' | 'print'

/** Find the sale, choose what comes back and what leaves, check the difference, done. A refusal leaves all as chosen. */
export function useExchange(initialSaleId: number) {
  const [search, setSearch] = useState('')
  const [found, setFound] = useState<ExchangeSaleRow[]>()
  const [sale, setSale] = useState<ExchangeDetail & { requestId: string }>()
  const [chosen, setChosen] = useState(nothingChosen)
  const [pin, setPin] = useState('')
  const [quote, setQuote] = useState<ExchangeQuote>()
  const [settled, setSettled] = useState(notSettled)
  const [receipt, setReceipt] = useState<ExchangeReceipt>()
  const [saved, setSaved] = useState(false)
  const { busy, error, asks, run, clearError } = useSteps<Work>()

  // `sale` is replaced only after the detail has arrived. If the call fails, the sale and choices
  // from before are still in place.
  const load = (saleId: number) =>
    run('detail', async () => {
      const detail = await rendererApi.invoke('fashion:exchange:detail', { saleId, pin })
      // The id is made once per load, not per save, so pressing save again after a failure sends
      // the same `requestId`. Making it inside `save` would turn each attempt into a different
      // request.
      setSale({ ...detail, requestId: newLocalId() })
      setChosen(nothingChosen)
      setQuote(undefined)
      setSettled(notSettled)
    })
  // `load` is a new function on every render. The ref keeps the first one, so the effect runs when
  // the sale id changes and not on each render. That first `load` carries the empty PIN of the
  // first render; `find` is the way to ask again with a PIN typed since.
  const opening = useRef(load)
  useEffect(() => {
    // Zero means that no sale was given, and the page starts with the search.
    if (initialSaleId) opening.current(initialSaleId)
  }, [initialSaleId])

  // Merges the changed part into the latest choices, so two changes in a row do not overwrite each
  // other. The last error goes too, since it spoke of the choices before.
  const change = (changed: (now: typeof nothingChosen) => Partial<typeof nothingChosen>) => {
    setChosen(now => ({ ...now, ...changed(now) }))
    clearError()
  }
  const lineOf = ({ id }: Pick<ExchangeableLine, 'id'>): ChosenLine => chosen.lines[id] ?? untouched
  // Rebuilt on every render, so `review` and `save` send the choices as they stand. Before a sale
  // is loaded, `saleId` is 0 and `returns` is empty. A listed reason and the details are joined by
  // a dash; with `otherReason` the details stand alone.
  const request: ExchangeRequest = {
    saleId: sale?.sale.id ?? 0,
    returns: (sale?.items ?? []).flatMap(item => {
      const { selected, quantity, restock } = lineOf(item)
      return selected ? [{ saleItemId: item.id, quantity, restock }] : []
    }),
    replacements: chosen.picked.map(({ productId, variantId, quantity }) => ({ productId, variantId, quantity })),
    reason: [chosen.reason === otherReason ? '' : chosen.reason, textOf(chosen.details)].filter(Boolean).join(' — '),
    pin,
  }

  return {
    ...{
      search,
      setSearch,
      found,
      sale,
      chosen,
      pin,
      setPin,
      quote,
      settled,
      receipt,
      saved,
      busy,
      error,
      asks,
      load,
      request,
    },
    lineOf,
    /** A sale that was chosen before and did not open, for want of a PIN, is asked for again. */
    mayFind: !!search.trim() || initialSaleId > 0,
    // Text in the field starts a search. With an empty field the initial sale is loaded again,
    // this time with the current PIN.
    find: () =>
      search.trim()
        ? run('search', async () => setFound(await rendererApi.invoke('fashion:exchange:search', { search, pin })))
        : load(initialSaleId),
    // The first change to a line builds on `untouched`: ticking it stores one piece that goes back
    // to stock.
    choose: (item: ExchangeableLine, changed: Partial<ChosenLine>) =>
      change(({ lines }) => ({ lines: { ...lines, [item.id]: { ...(lines[item.id] ?? untouched), ...changed } } })),
    /** The same piece again is one more of it. */
    pick: (piece: OfferedPiece) =>
      change(({ picked }) => ({
        picked: picked.some(({ key }) => key === piece.key)
          ? picked.map(other => (other.key === piece.key ? { ...other, quantity: other.quantity + 1 } : other))
          : [...picked, { ...piece, quantity: 1 }],
      })),
    count: (key: string, quantity: number) =>
      change(({ picked }) => ({ picked: picked.map(piece => (piece.key === key ? { ...piece, quantity } : piece)) })),
    remove: (key: string) => change(({ picked }) => ({ picked: picked.filter(piece => piece.key !== key) })),
    explain: (reason: Partial<Pick<typeof nothingChosen, 'reason' | 'details'>>) => change(() => reason),
    /** Another way of paying has to be confirmed anew. */
    settleBy: (method: ExchangeMethod) => setSettled({ method, confirmed: false }),
    // Keeps the method and changes only the tick, whereas `settleBy` resets the tick along with
    // the method.
    confirmSettled: (confirmed: boolean) => setSettled(now => ({ ...now, confirmed })),
    // The search text and results stay, so the user is back at the same list. The choices stay as
    // well until the next `load` clears them.
    leaveSale: () => {
      setSale(undefined)
      setQuote(undefined)
      clearError()
    },
    /** Back to the pieces, with all that was chosen. */
    edit: () => {
      // The quote belongs to the pieces as they were. It is dropped here so that changed pieces go
      // through `review` again, and the confirmation falls with it; the payment method is kept.
      setQuote(undefined)
      setSettled(now => ({ ...now, confirmed: false }))
      clearError()
    },
    show: setReceipt,
    review: () =>
      run('review', async () => {
        setQuote(await rendererApi.invoke('fashion:exchange:quote', request))
        // A new quote may carry another difference, so an earlier confirmation no longer counts.
        setSettled(now => ({ ...now, confirmed: false }))
      }),
    // Needs both a loaded sale and a quote, as `sale!` and `quote!` are read without a check.
    save: () =>
      run('save', async () => {
        // What follows runs only once the exchange is stored. On failure there is no receipt, no
        // event and no success notice.
        const stored = await rendererApi.invoke('fashion:exchange:create', {
          ...request,
          requestId: sale!.requestId,
          quoteHash: quote!.quoteHash,
          paymentMethod: settled.method,
          paymentConfirmed: settled.confirmed,
        })
        setReceipt(stored)
        // `show` can set a receipt as well, but `saved` turns true only here, which tells a fresh
        // exchange from one merely shown.
        setSaved(true)
        firePageEvent('quorvo:products-changed', { source: 'fashion-exchange' })
        cashChanged()
        notify('Troca registrada. Estoque e diferença atualizados.', 'success')
      }),
    // Needs a receipt, from `save` or from `show`. The notice appears only when a file path comes
    // back in place of a printout.
    print: () =>
      run('print', async () => {
        const { returnId } = receipt!
        const { filePath, printerName } = await rendererApi.invoke('fashion:exchange:print', { returnId, pin })
        if (filePath) notify(`Sem impressora: comprovante salvo como ${printerName}.`, 'info')
      }),
  }
}

export type Exchange = ReturnType<typeof useExchange>

/** Why the exchange cannot be checked yet; empty where it can. */
export function missingOf({ request, chosen }: Exchange): string {
  // The first gap wins, in the order in which the user fills the page. Under `otherReason`,
  // details of two characters are still refused and three are enough.
  if (!request.returns.length) return 'Marque a peça devolvida'
  if (!request.replacements.length) return 'Escolha a peça que vai no lugar'
  if (!chosen.reason) return 'Selecione o motivo'
  return chosen.reason === otherReason && textOf(chosen.details).length < 3 ? 'Descreva o motivo' : ''
}

/** Why it cannot be confirmed yet. Money is handed back with a PIN only, whoever is at the till. */
export function unconfirmedOf({ quote, settled, pin }: Exchange): string {
  // No quote and a difference of zero both give an empty text, so an empty answer alone does not
  // prove that there is a quote.
  if (!quote?.settlement) return ''
  // A negative settlement is money going out to the customer. At -500 without a PIN the PIN is
  // asked for first, and the confirmation after it.
  if (quote.settlement < 0 && !pin) return 'Informe o PIN autorizado'
  if (settled.confirmed) return ''
  return quote.settlement > 0 ? 'Confirme o recebimento' : 'Confirme a devolução'
}
