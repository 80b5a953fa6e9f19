import type { LucideIcon } from 'lucide-react'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { IconButton } from '../buttons/IconButton'
import { MenuEntry, type MenuEntryProps } from './MenuEntry'

export type MenuItem = Pick<MenuEntryProps, 'icon' | 'small' | 'shortcut' | 'disabled'> & {
  label: string
  onPress(): void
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
          {items.map(({ label, onPress, ...entry }, at) => (
            <MenuEntry
              // biome-ignore lint/suspicious/noArrayIndexKey: the entries stay as they are while the menu is open.
              key={at}
              {...entry}
              role="menuitem"
              tabIndex={-1}
              onClick={() => {
                close()
                onPress()
              }}
            >
              {label}
            </MenuEntry>
          ))}
        </div>
      )}
    </div>
  )
}
