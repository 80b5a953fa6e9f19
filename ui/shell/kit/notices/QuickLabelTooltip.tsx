import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'

type Hint = { label: string; left: number; top: number; width: number }

const compactMenus = '.pos-reference-nav-r2241,.sidebar-compact-r2247,.nav'

/** Names the buttons that show only an icon: whatever carries "data-quick-label". Drawn once by the layout. */
export function QuickLabelTooltip() {
  const [hint, setHint] = useState<Hint | null>(null)

  useEffect(() => {
    const hide = () => setHint(null)
    const show = (event: Event) => {
      if ((event as PointerEvent).pointerType === 'touch') return
      const element = labelled(event.target)
      if (element) setHint(placeHint(element))
    }
    const leave = (event: Event) => {
      const element = labelled(event.target)
      const next = (event as PointerEvent | FocusEvent).relatedTarget
      if (element && !(next instanceof Node && element.contains(next))) hide()
    }
    const key = (event: KeyboardEvent) => event.key === 'Escape' && hide()

    const listening = new AbortController()
    const { signal } = listening
    document.addEventListener('pointerover', show, { signal })
    document.addEventListener('focusin', show, { signal })
    document.addEventListener('pointerout', leave, { signal })
    document.addEventListener('focusout', leave, { signal })
    document.addEventListener('keydown', key, { signal, capture: true })
    document.addEventListener('click', hide, { signal, capture: true })
    document.addEventListener('scroll', hide, { signal, capture: true })
    window.addEventListener('resize', hide, { signal })
    return () => listening.abort()
  }, [])

  if (!hint) return null
  return createPortal(
    <div
      className="quick-action-hint-r405"
      role="tooltip"
      style={{ left: hint.left, top: hint.top, maxWidth: hint.width }}
    >
      {hint.label}
    </div>,
    document.body,
  )
}

function labelled(target: EventTarget | null): Element | null {
  const element = target instanceof Element ? target.closest('[data-quick-label]') : null
  return element?.matches(':disabled, [aria-disabled="true"]') ? null : element
}

/** Below the element, or beside it in a narrow side menu; never over the edge of the window. */
function placeHint(element: Element): Hint {
  const width = Math.min(260, window.innerWidth - 16)
  const at = element.getBoundingClientRect()
  const menu = element.closest(compactMenus)
  const beside = !!menu && menu.getBoundingClientRect().width < 200
  const left = beside ? at.right + 10 : at.left
  const top = beside ? at.top : at.bottom + 8
  return {
    label: element.getAttribute('data-quick-label') ?? '',
    left: Math.max(8, Math.min(window.innerWidth - width - 8, left)),
    top: Math.max(8, Math.min(window.innerHeight - 64, top)),
    width,
  }
}
