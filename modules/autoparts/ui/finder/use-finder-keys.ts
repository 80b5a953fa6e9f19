import { useEffect, useRef } from 'react'
import { handleProductScan } from '../../../../ui/pos/cart/scan'
import { searchField } from '../../../../ui/pos/focus-search'
import { pos } from '../../../../ui/pos/state'
import { isBlockingUiOpen } from '../../../../ui/shell/kit/dialogs/blocking-ui'
import { typingPlaces } from '../../../../ui/shell/words/focus'
import { closeFinder } from './finder'

/** A barcode. Nobody looks for a car or a part by so many figures. */
const barcode = /^\d{8,14}$/

type Keys = Partial<Record<string, () => void>>

/** The keys of whatever list the finder shows, while the focus stays in its field, as it does among all goods. */
export function useFinderKeys(keys: Keys): void {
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
      const scanned = isEnter && field && barcode.test(field.value.trim()) ? field.value.trim() : ''
      if (!run && !scanned) return
      event.preventDefault()
      if (event.repeat && isEnter) return
      if (!scanned) return run!()
      latest.current.clear?.()
      handleProductScan(scanned, true)
    }
    window.addEventListener('keydown', press, true)
    return () => window.removeEventListener('keydown', press, true)
  }, [])
}
