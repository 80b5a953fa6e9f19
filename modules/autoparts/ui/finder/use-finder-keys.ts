import { useEffect, useRef } from 'react'
import { handleProductScan } from '../../../../ui/pos/cart/scan'
import { searchField } from '../../../../ui/pos/focus-search'
import { pos } from '../../../../ui/pos/state'
import { isBlockingUiOpen } from '../../../../ui/shell/kit/dialogs/blocking-ui'
import { usePageEvent } from '../../../../ui/shell/page-events'
import { codesIn } from '../../../../ui/shell/scanner/codes'
import { pressesButton } from '../../../../ui/shell/shortcuts/belongs-to-field'
import { typingPlaces } from '../../../../ui/shell/words/focus'
import { closeFinder } from './finder'

/** What the finder's list does, by the name of the key. */
type Keys = Partial<Record<string, () => void>>

type Scans = {
  /** What is read in the field as one goes into the sale. */
  barcode: RegExp
  /** Empties the field. */
  clear(): void
}

/** The keys of whatever list the finder shows, while the focus stays in its field, as it does among all goods. */
export function useFinderKeys(keys: Keys, scans: Scans): void {
  const latest = useRef({ keys, scans })
  latest.current = { keys, scans }
  useEffect(() => {
    function press(event: KeyboardEvent) {
      const { keys, scans } = latest.current
      const field = searchField()
      const target = event.target as Element | null
      const withModifier = event.ctrlKey || event.altKey || event.metaKey || event.shiftKey
      if (event.defaultPrevented || withModifier || pos().checkoutOpen || isBlockingUiOpen()) return
      if (target !== field && target?.matches?.(typingPlaces)) return
      if (pressesButton(event, target)) return
      const isEnter = event.key === 'Enter' || event.key === 'NumpadEnter'
      const text = field?.value.trim() ?? ''
      // Behind a word that somebody had looked for, too.
      const scanned = isEnter && codesIn(text).find(code => scans.barcode.test(code))
      const run = event.key === 'Escape' ? closeFinder : keys[isEnter ? 'Enter' : event.key]
      if (!run && !scanned) return
      event.preventDefault()
      if (event.repeat && isEnter) return
      if (!scanned) return run!()
      scans.clear()
      handleProductScan(scanned, true)
    }
    window.addEventListener('keydown', press, true)
    return () => window.removeEventListener('keydown', press, true)
  }, [])
  // These keys belong to the program, which tells what they mean.
  usePageEvent<{ actionId?: string } | undefined>('quorvo:shortcut-action', action => {
    if (pos().checkoutOpen) return
    if (action?.actionId === 'next_product_page') keys.PageDown?.()
    if (action?.actionId === 'previous_product_page') keys.PageUp?.()
  })
}
