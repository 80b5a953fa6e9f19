import { type Fields, numberOf, textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { ask, isUnanswered } from '../../pos/ask'
import { focusSearch, searchField, searchFieldId } from '../../pos/focus-search'
import { formatWeight, isMeasured, MAX_QUANTITY } from '../../pos/measures'
import { posProduct, searchTextOf } from '../../pos/products'
import { pos, setPos } from '../../pos/state'
import type { EntryOptions } from '../../pos/types'
import { errorMessage } from '../../shell/error-message'
import { isBlockingUiOpen } from '../../shell/kit/dialogs/blocking-ui'
import { dismissToast, notify } from '../../shell/kit/notices/notify'
import { resetScanner, SCANNER_KEY_GAP_MS, scannerActiveUntil, typingPlaces } from '../../shell/tables/focus'
import { addToCart } from './add-to-cart'
import { scanBeep } from './scan-beep'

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

type ScaleLabel = {
  matched?: boolean
  product?: Fields
  quantity?: number
  lineId?: string
  labelId?: string
  embeddedTotal?: number
  embeddedWeight?: number
  productCode?: string
}

/** A code or a name that was read, or typed and confirmed. Only a scanner's codes sound. */
export async function handleProductScan(text = pos().search, fromScanner = false): Promise<void> {
  const stillWanted = scanTarget()
  const beep = (success: boolean) => fromScanner && scanBeep(success)
  let code = text.trim()
  if (!code) return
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
    const product = posProduct(found)
    const measured = isMeasured(product)
    if (quantity === undefined && many > 1 && measured) {
      notify(
        'Para produto vendido por peso ou metro, informe a medida no campo próprio; o prefixo × é para unidades.',
        'error',
      )
      return undefined
    }
    const result = addToCart(product, quantity ?? (measured ? undefined : many), {
      ...options,
      keepSearchDraft453: true,
      ...(many > 1 && { quantityConfirmed: true }),
    })
    beep(result !== false)
    if (result && many > 1 && quantity === undefined)
      notify(`${many.toLocaleString('pt-BR')} × ${textOf(found.name)} adicionado ao carrinho.`)
    return result
  }

  setPos(({ lookups }) => ({ lookups: lookups + 1 }))
  try {
    const exact = await ask<Fields | null>('pos:product-find', { query: code, exactOnly: true })
    if (!stillWanted()) return
    if (exact?.id) return void enter(exact)

    const label = await ask<ScaleLabel | null>('scale:parse-barcode', { barcode: code }).catch(withoutScale)
    if (!stillWanted()) return
    if (label?.matched && label.product) {
      const { product, quantity = 1, embeddedTotal, embeddedWeight, productCode } = label
      const total = embeddedTotal || quantity * numberOf(product.effective_price ?? product.price)
      const entered = enter(product, quantity, {
        forceNewLine: true,
        labelId: label.labelId ?? label.lineId,
        barcode: code,
        embeddedTotal,
        embeddedWeight: embeddedWeight ?? quantity,
        productCode,
      })
      if (entered) notify(`${textOf(product.name)}: ${formatWeight(quantity)} • etiqueta ${currency(total)}`)
      return
    }

    const folded = code.toLocaleLowerCase('pt-BR')
    const local = pos().products.find(product => searchTextOf(product).includes(folded))
    const found = local ?? (await ask<Fields | null>('pos:product-find', { query: code }).catch(() => null))
    if (!stillWanted()) return
    if (found?.id) return void enter(found)
    beep(false)
    notify('Produto não encontrado. A quantidade foi limpa; tente ler novamente.', 'error')
    focusSearch()
  } catch (failure) {
    if (stillWanted()) {
      notify(errorMessage(failure, 'Não foi possível conferir este código.'), 'error')
      focusSearch()
    }
  } finally {
    setPos(({ lookups }) => ({ lookups: lookups - 1 }))
  }
}

/** Without the scale's part of the program no code is a scale's label. */
function withoutScale(failure: unknown): null {
  if (!isUnanswered(failure)) throw failure
  return null
}

/** Nobody types six characters with less than this between them. */
const machineGapMs = 50
const shortestBurst = 6

/** Keys as they come, wherever the focus is; `burst` counts those at the end that only a machine types. */
let keys = { text: '', at: 0, burst: 0 }

function forget(): void {
  keys = { text: '', at: 0, burst: 0 }
  resetScanner()
}

/**
 * The code of a scan that ended in the search field. Words that somebody had left there are no part of it, but a
 * quantity is.
 */
export function codeOfScan(fieldText: string, typed: string, burst: number): string {
  const field = fieldText.trim()
  const machine = typed.slice(-burst)
  // It may have begun before the field had the focus.
  if (!field || (burst >= shortestBurst && field !== machine && machine.endsWith(field))) return typed
  const before = field.slice(0, -machine.length)
  const leftOver = burst >= shortestBurst && field.endsWith(machine) && before && !/^\d+\s*[xX*]\s*$/.test(before)
  return leftOver ? machine : field
}

/** Takes a scan out of the quantity or the price that it fell into, and leaves what somebody typed there before. */
function takeOut(field: HTMLInputElement, code: string): void {
  const end = field.selectionEnd ?? field.value.length
  // A price keeps no letters.
  const kept = [code, code.replace(/\D/g, '')].find(text => field.value.slice(0, end).endsWith(text))
  if (kept) {
    field.setSelectionRange(end - kept.length, end)
    document.execCommand('delete')
  }
  field.blur()
}

/** Listens before every other key handler, so that a scanner is heard wherever the focus is. */
export function collectScannerKeys(event: KeyboardEvent): void {
  const { cashSession, checkoutOpen } = pos()
  const active = document.activeElement
  const inSearch = active?.id === searchFieldId
  const inLine = active instanceof HTMLInputElement && active.closest('.cart .edit') ? active : null
  const elsewhere = !inSearch && !inLine && active?.matches(typingPlaces)
  if (!cashSession || (!checkoutOpen && (elsewhere || isBlockingUiOpen()))) {
    forget()
    return
  }
  if (event.ctrlKey || event.altKey || event.metaKey || event.isComposing) return

  // When it was pressed, not when a busy page came to hear of it.
  const now = event.timeStamp
  if (now - keys.at > SCANNER_KEY_GAP_MS) forget()
  if (/^[\p{L}\p{N}*]$/u.test(event.key)) {
    const burst = keys.text && now - keys.at < machineGapMs ? keys.burst + 1 : 1
    keys = { text: keys.text + event.key, at: now, burst }
    if (inLine || checkoutOpen) return
    scannerActiveUntil()
    if (!inSearch) {
      // The character itself still comes: it lands in the field, in place of what was left there.
      searchField()?.focus({ preventScroll: true })
      searchField()?.select()
    }
    return
  }
  if (!['Enter', 'Tab', 'Escape'].includes(event.key)) return
  const { text, burst } = keys
  forget()
  if (checkoutOpen) {
    // One more product, read while the customer pays: its Enter must not say that the money is there.
    const intoText = active?.matches(`:is(${typingPlaces}):not([inputmode="decimal"], [inputmode="numeric"])`)
    if (burst < shortestBurst || intoText) return
    event.preventDefault()
    event.stopImmediatePropagation()
    scanBeep(false)
    notify('O produto lido não entrou na venda. Volte do pagamento para incluir.', 'warning')
    return
  }
  if (event.key === 'Escape' || text.length < 4 || (inLine && burst < shortestBurst)) return
  event.preventDefault()
  event.stopImmediatePropagation()
  if (inLine) {
    const code = text.slice(-burst)
    takeOut(inLine, code)
    handleProductScan(code, true)
    return
  }
  handleProductScan(codeOfScan(inSearch ? (searchField()?.value ?? '') : '', text, burst), true)
}
