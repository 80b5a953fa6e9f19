import { useEffect, useRef } from 'react'
import { handleProductScan } from '../../../../ui/pos/cart/scan'
import { searchField } from '../../../../ui/pos/focus-search'
import { pos } from '../../../../ui/pos/state'
import { isBlockingUiOpen } from '../../../../ui/shell/kit/dialogs/blocking-ui'
import { typingPlaces } from '../../../../ui/shell/words/focus'
import { closeFinder } from './finder'

/** Nobody looks for a car by so many figures. */
const barcode = /^\d{8,14}$/

type Keys = Partial<Record<string, () => void>>

/**
 * The keys of whatever list the finder shows, while the focus stays in its field, as it does among all goods. What is
 * read there as a `code` goes into the sale.
 */
export function useFinderKeys(keys: Keys, code = barcode): void {
  const latest = useRef(keys)
  latest.current = keys
  useEffect(() => {
    function press(event: KeyboardEvent) {
      const field = searchField() as HTMLInputElement | null
      const target = event.target as Element | null
      const withModifier = event.ctrlKey || event.altKey || event.metaKey || event.shiftKey
      if (event.defaultPrevented || withModifier || pos().checkoutOpen || isBlockingUiOpen()) return
      if (target !== field && target?.matches?.(typingPlaces)) return
      const isEnter = event.key === 'Enter' || event.key === 'NumpadEnter'
      // A button that was reached by Tab is pressed.
      if (isEnter && target?.matches('button, a')) return
      const run = event.key === 'Escape' ? closeFinder : latest.current[isEnter ? 'Enter' : event.key]
      const scanned = isEnter && field && code.test(field.value.trim()) ? field.value.trim() : ''
      if (!run && !scanned) return
      event.preventDefault()
      if (event.repeat && isEnter) return
      if (!scanned) return run!()
      latest.current.clear?.()
      handleProductScan(scanned, true)
    }
    // These keys belong to the program, which tells what they mean.
    function turn(event: Event) {
      const id = (event as CustomEvent<{ actionId?: string } | null>).detail?.actionId
      if (pos().checkoutOpen) return
      if (id === 'next_product_page') latest.current.PageDown?.()
      if (id === 'previous_product_page') latest.current.PageUp?.()
    }
    window.addEventListener('keydown', press, true)
    window.addEventListener('quorvo:shortcut-action', turn)
    return () => {
      window.removeEventListener('keydown', press, true)
      window.removeEventListener('quorvo:shortcut-action', turn)
    }
  }, [code])
}
