import { ChevronDown } from 'lucide-react'
import { type ReactNode, useEffect, useRef } from 'react'
import { Button } from '../buttons/Button'
import { Icon } from '../buttons/Icon'

/** Fields behind one button. What they decide shows at once, while the panel is open; Escape or a press beside it shuts it. */
export function PopupPanel({
  label,
  name,
  open,
  onOpen,
  className = '',
  children,
}: {
  label: ReactNode
  /** What the fields are for, read out. */
  name: string
  open: boolean
  onOpen(open: boolean): void
  className?: string
  children: ReactNode
}) {
  const place = useRef<HTMLDivElement>(null)
  const shut = useRef(() => {})
  shut.current = () => onOpen(false)

  useEffect(() => {
    if (!open) return
    place.current?.querySelector<HTMLElement>('.popup :is(input, select, .popup-place > button)')?.focus()
    const press = (event: PointerEvent) => {
      if (!place.current?.contains(event.target as Node)) shut.current()
    }
    document.addEventListener('pointerdown', press)
    return () => document.removeEventListener('pointerdown', press)
  }, [open])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape belongs to what is open inside.
    <div
      ref={place}
      className="popup-place"
      onKeyDown={event => {
        if (!open || event.key !== 'Escape' || event.defaultPrevented) return
        event.preventDefault()
        event.stopPropagation()
        onOpen(false)
        place.current?.querySelector('button')?.focus()
      }}
      onBlur={event => {
        if (event.relatedTarget && !event.currentTarget.contains(event.relatedTarget)) onOpen(false)
      }}
    >
      <Button look="ghost" aria-haspopup="dialog" aria-expanded={open} onClick={() => onOpen(!open)}>
        {label}
        <Icon of={ChevronDown} />
      </Button>
      {open && (
        // A press on the words beside a box gives the focus to what lies around them: here, not to the dialog behind.
        // biome-ignore lint/a11y/useSemanticElements: a group of fields, with others inside.
        <div tabIndex={-1} className={`popup ${className}`.trim()} role="group" aria-label={name}>
          {children}
        </div>
      )}
    </div>
  )
}
