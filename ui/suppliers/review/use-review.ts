import { useCallback, useEffect, useRef, useState } from 'react'
import { isPaid } from '../../../common/purchasing/paid'
import type { InvoiceReviewPayload } from '../../../common/purchasing/review'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import type { GoodsOption } from '../goods/options'
import { loadProducts } from './load-products'
import { withGoods } from './model/destination'
import type { InvoiceReviewItem, KnownProducts } from './model/line'
import { importedText } from './model/result'
import { type InvoiceReview, importRequest, reviewOf } from './model/review'
import { type Section, sectionOf } from './sections'

export type EditLine = (line: InvoiceReviewItem) => InvoiceReviewItem
export type ChangeLine = (at: number, edit: EditLine) => void

/** What is known once the catalog has answered. */
type Start = {
  /** On the shop's calendar. */
  today: string
  products: KnownProducts
  /** As it was before anybody decided anything. */
  review: InvoiceReview
  sections: readonly Section[]
  /** Money has gone out for its earlier entry, which stays as it is. */
  paid: boolean
}

async function startOf(preview: InvoiceReviewPayload): Promise<Start> {
  const ids = preview.invoice.items.flatMap(item => [item.matchedProductId, item.suggestedProductId])
  const clock = rendererApi.invoke('settings:business-clock')
  const paid = isEntryPaid(preview.duplicate)
  const products = await loadProducts(ids)
  // Without a date the import takes the shop's own.
  const { date: today } = await clock.catch(() => ({ date: '' }))
  const review = reviewOf(preview, products, today)
  return { today, products, review, sections: review.lines.map(sectionOf), paid: await paid }
}

/** What cannot be read here is refused by the entry itself. */
async function isEntryPaid(earlier: InvoiceReviewPayload['duplicate']): Promise<boolean> {
  if (!earlier?.hasInvoice) return false
  const detail = await rendererApi.invoke('fiscal:purchase:detail', { id: earlier.id }).catch(() => undefined)
  return detail?.payables.some(isPaid) ?? false
}

/** An invoice between its file and the shop's books: everything that is decided about it, and its entry. */
export function useReview(preview: InvoiceReviewPayload, withFashion: boolean, onDone: (message: string) => void) {
  const [review, setReview] = useState(() => reviewOf(preview, new Map(), ''))
  const [start, setStart] = useState<Start>()
  const [busy, setBusy] = useState(false)
  const [refusal, setRefusal] = useState('')
  // Beside the state: a second press comes before the button is drawn anew.
  const running = useRef(false)

  useEffect(() => {
    let wanted = true
    startOf(preview).then(start => {
      if (!wanted) return
      setReview(start.review)
      setStart(start)
    })
    return () => {
      wanted = false
    }
  }, [preview])

  const set = useCallback((change: Partial<InvoiceReview>) => {
    setRefusal('')
    setReview(review => ({ ...review, ...change }))
  }, [])
  const changeAll = useCallback((edit: EditLine) => {
    setRefusal('')
    setReview(review => ({ ...review, lines: review.lines.map(edit) }))
  }, [])
  const changeLine: ChangeLine = useCallback(
    (at, edit) => changeAll(line => (line.item.sourceIndex === at ? edit(line) : line)),
    [changeAll],
  )

  const chooseGoods = useCallback(
    async (at: number, goods: GoodsOption) => {
      changeLine(at, line => withGoods(line, goods))
      // A search does not tell which combos the product goes into.
      const product = (await loadProducts([goods.productId])).get(goods.productId)
      if (!product) return
      changeLine(at, line => {
        const isStill = line.goods?.product === goods.product
        return isStill ? { ...line, goods: { ...line.goods!, product: { ...product, id: goods.productId } } } : line
      })
    },
    [changeLine],
  )

  /** A product may have been deleted while somebody decided about its line: that one is asked about again. */
  async function askAboutDeleted() {
    const products = await loadProducts(review.lines.map(({ goods }) => goods?.productId))
    const isDeleted = ({ goods }: InvoiceReviewItem) => !!goods && !!products.get(goods.productId)?.deleted_at
    changeAll(line => (isDeleted(line) ? { ...line, isGone: true } : line))
  }

  async function enter() {
    if (running.current) return
    running.current = true
    setBusy(true)
    setRefusal('')
    try {
      const result = await rendererApi.invoke('fiscal:purchase:import', importRequest(preview, review, withFashion))
      if (!('canceled' in result)) onDone(importedText(result))
    } catch (failure) {
      await askAboutDeleted()
      setRefusal(errorMessage(failure))
    } finally {
      running.current = false
      setBusy(false)
    }
  }

  const isTouched = start !== undefined && review !== start.review
  return { review, start, isTouched, busy, refusal, set, changeAll, changeLine, chooseGoods, enter }
}

export type Reviewing = ReturnType<typeof useReview>
