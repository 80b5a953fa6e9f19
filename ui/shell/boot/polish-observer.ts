import { polishPage } from '../polish/polish-page'

/** Puts right what appears outside the screens, once for all that changes within a moment. */
export function polishChanges(): void {
  let changed = new Set<Element>()
  let waiting = false

  function polish() {
    waiting = false
    const present = [...changed].filter(element => element.isConnected)
    changed = new Set()
    polishPage(present.filter(element => !present.some(other => other !== element && other.contains(element))))
  }

  new MutationObserver(changes => {
    for (const { type, target, addedNodes } of changes) {
      const parent = type === 'characterData' ? target.parentElement : null
      if (parent && !parent.closest('#root')) changed.add(parent)
      for (const node of addedNodes) if (node instanceof Element) changed.add(node)
    }
    if (!waiting) setTimeout(polish, 80)
    waiting = true
  }).observe(document.documentElement, { childList: true, characterData: true, subtree: true })

  if (document.readyState !== 'loading') polishPage()
  document.addEventListener('DOMContentLoaded', () => polishPage(), { once: true })
}
