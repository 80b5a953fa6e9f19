import { type Fields, textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import type { ScaleLabelMatch } from '../../../common/selling/scale-label'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { dismissToast, notify } from '../../shell/kit/notices/notify'
import { scanBeep } from '../../shell/scanner/beep'
import { codesIn } from '../../shell/scanner/codes'
import { focusSearch, searchField } from '../focus-search'
import { formatWeight, MAX_QUANTITY } from '../measures'
import { posProduct } from '../products'
import { pos, setPos, usePos } from '../state'
import type { EntryOptions } from '../types'
import { addToCart } from './add-to-cart'
import { firstOnShelves } from './product-grid'

/** "3*789…": how many of the product whose code follows, now or with the next scan. */
export function readQuantityPrefix(text: string): { quantity: number; code: string; valid: boolean } | null {
  const [, figure, code] = /^(\d+)\s*[xX*]\s*(.*)$/.exec(text.trim()) ?? []
  if (figure === undefined) return null
  const quantity = Number(figure)
  return { quantity, code: code!.trim(), valid: quantity >= 1 && quantity <= MAX_QUANTITY }
}

/** What a scan was begun for. Its answer never lands in another sale, or in one that is being paid. */
function scanTarget() {
  const { activeTabId, operator } = pos()
  return () => {
    const now = pos()
    const same = now.activeTabId === activeTabId && now.operator?.id === operator?.id
    return same && Boolean(now.cashSession) && !now.checkoutOpen && searchField() !== null
  }
}

/** The till was only just opened: whoever reads the first product, or charges, is not told to open the drawer that is open. */
export const cashKnown = () =>
  new Promise<void>(resolve => {
    const go = () => {
      stop()
      clearTimeout(latest)
      resolve()
    }
    const stop = usePos.subscribe(now => now.cashKnown && go())
    const latest = setTimeout(go, 5000)
  })

/**
 * A code or a name that was read, or typed and confirmed. Only a scanner's codes sound. `left` is what stood in the
 * field when it began.
 */
export async function handleProductScan(text = pos().search, fromScanner = false, left = ''): Promise<void> {
  if (!text.trim()) return
  if (!pos().cashSession && !pos().cashKnown) {
    setPos({ search: '' })
    await cashKnown()
  }
  const stillWanted = scanTarget()
  const beep = (success: boolean) => fromScanner && scanBeep(success)
  let code = text.trim()
  setPos({ search: '' })
  dismissToast()
  if (!pos().cashSession) return notify('Abra o seu caixa antes de iniciar uma venda.', 'error')

  const prefix = readQuantityPrefix(code)
  if (prefix && !prefix.valid) {
    setPos({ nextQuantity: 1 })
    return notify('Informe uma quantidade entre 1 e 99.999 antes do código.', 'error')
  }
  if (prefix && !prefix.code) {
    setPos({ nextQuantity: prefix.quantity })
    notify(`Quantidade ${prefix.quantity.toLocaleString('pt-BR')} pronta. Agora leia ou digite o produto.`)
    return focusSearch()
  }
  const many = Math.max(1, prefix?.quantity ?? pos().nextQuantity)
  if (prefix) code = prefix.code
  setPos({ nextQuantity: 1 })

  const enter = (found: Fields, quantity?: number, options: EntryOptions = {}): boolean | undefined => {
    if (!stillWanted()) return false
    const { question } = pos()
    const result = addToCart(posProduct(found), quantity, {
      ...options,
      pieces: many,
      keepSearchDraft453: true,
      ...(many > 1 && { quantityConfirmed: true }),
    })
    if (pos().question !== question) takeOverFigure()
    beep(result !== false)
    if (result && many > 1 && quantity === undefined)
      notify(`${many.toLocaleString('pt-BR')} × ${textOf(found.name)} adicionado ao carrinho.`)
    return result
  }

  /** The scale has printed how much it is and what it costs. */
  const enterWeighed = (label: ScaleLabelMatch, barcode: string): void => {
    const { product, quantity, embeddedTotal, embeddedWeight, productCode } = label
    const entered = enter(product, quantity, {
      forceNewLine: true,
      labelId: label.lineId,
      barcode,
      embeddedTotal,
      embeddedWeight,
      productCode,
    })
    if (entered) notify(`${textOf(product.name)}: ${formatWeight(quantity)} • etiqueta ${currency(embeddedTotal)}`)
  }

  setPos(({ lookups }) => ({ lookups: lookups + 1 }))
  try {
    for (const known of new Set([code, ...codesIn(text, left).slice(1)])) {
      const exact = await rendererApi.invoke('pos:product-find', { query: known, exactOnly: true })
      if (!stillWanted()) return
      if (exact?.id) return void enter(exact)

      const label = await rendererApi.invoke('scale:parse-barcode', { barcode: known })
      if (!stillWanted()) return
      if (label.matched) return enterWeighed(label, known)
    }

    const found =
      (await firstOnShelves(code).catch(() => undefined)) ??
      (await rendererApi.invoke('pos:product-find', { query: code }).catch(() => null))
    if (!stillWanted()) return
    if (found?.id) return void enter(found)
    beep(false)
    notify('Produto não encontrado. A quantidade foi limpa; tente ler novamente.', 'error')
    focusSearch()
  } catch (failure) {
    if (stillWanted()) {
      beep(false)
      notify(errorMessage(failure, 'Não foi possível conferir este código.'), 'error')
      focusSearch()
    }
  } finally {
    setPos(({ lookups }) => ({ lookups: lookups - 1 }))
  }
}

/** Whoever knows the goods types the weight at once. What came before its question stands in the search, and belongs there. */
function takeOverFigure(): void {
  const { question, search } = pos()
  if (!question || ['variant', 'fraction'].includes(question.kind) || !/^[\d.,]+$/.test(search)) return
  setPos({ question: { ...question, typed: search }, search: '' })
}
