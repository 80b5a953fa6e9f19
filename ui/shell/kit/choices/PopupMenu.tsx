import type { LucideIcon } from 'lucide-react'
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { Icon } from '../buttons/Icon'
import { IconButton } from '../buttons/IconButton'
import { Kbd } from '../buttons/Kbd'

export type MenuItem = {
  label: ReactNode
  onPress(): void
  icon?: LucideIcon
  shortcut?: string
  disabled?: boolean
}

/** What is needed now and then, behind one button. The arrow keys go through it, Escape puts it away. */
export function PopupMenu({ icon, label, items }: { icon: LucideIcon; label: string; items: readonly MenuItem[] }) {
  const [open, setOpen] = useState(false)
  const place = useRef<HTMLDivElement>(null)

  useEffect(() => {
    if (!open) return
    place.current?.querySelector<HTMLElement>('[role="menuitem"]:not(:disabled)')?.focus()
    // Its button may stand somewhere else now.
    const shut = () => setOpen(false)
    window.addEventListener('resize', shut)
    return () => window.removeEventListener('resize', shut)
  }, [open])

  function close() {
    setOpen(false)
    place.current?.querySelector('button')?.focus()
  }

  function onKeyDown(event: KeyboardEvent) {
    if (!open) return
    const entries = [...place.current!.querySelectorAll<HTMLElement>('[role="menuitem"]:not(:disabled)')]
    const at = entries.indexOf(document.activeElement as HTMLElement)
    const to = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: -1 }[event.key]
    if (event.key === 'Escape') close()
    else if (to !== undefined) entries.at(to % entries.length)?.focus()
    else return
    event.preventDefault()
    event.stopPropagation()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the entries inside.
    <div
      ref={place}
      className="popup-place"
      onKeyDown={onKeyDown}
      onBlur={event => {
        if (!event.currentTarget.contains(event.relatedTarget)) setOpen(false)
      }}
    >
      <IconButton icon={icon} label={label} aria-haspopup="menu" aria-expanded={open} onClick={() => setOpen(!open)} />
      {open && (
        <div className="menu popup" role="menu" aria-label={label}>
          {items.map((item, at) => (
            <button
              // biome-ignore lint/suspicious/noArrayIndexKey: the entries stay as they are while the menu is open.
              key={at}
              type="button"
              role="menuitem"
              tabIndex={-1}
              disabled={item.disabled}
              onClick={() => {
                close()
                item.onPress()
              }}
            >
              {item.icon && <Icon of={item.icon} />}
              {item.label}
              <Kbd>{item.shortcut}</Kbd>
            </button>
          ))}
        </div>
      )}
    </div>
  )
}
