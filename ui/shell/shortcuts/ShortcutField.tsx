import { type KeyboardEvent, useState } from 'react'
import { shortcutFromEvent } from './key-text'

/** Takes the next key that is pressed in it. */
export function ShortcutField({
  label,
  shortcut,
  disabled,
  onStart,
  onCapture,
  onClear,
}: {
  label: string
  shortcut: string
  disabled?: boolean
  onStart(): void
  onCapture(shortcut: string): void
  onClear(): void
}) {
  const [capturing, setCapturing] = useState(false)

  function take(event: KeyboardEvent<HTMLInputElement>) {
    // Tab goes on to the next field, as everywhere: as a shortcut it would lock out everybody without a mouse.
    if (event.key === 'Tab') return
    event.preventDefault()
    event.stopPropagation()
    const key = shortcutFromEvent(event.nativeEvent)
    if (!key) return
    if (key === 'Backspace') onClear()
    else if (key !== 'Escape') onCapture(key)
    event.currentTarget.blur()
  }

  return (
    <input
      className="input"
      data-shortcut-capture
      readOnly
      disabled={disabled}
      aria-label={`Atalho de ${label}`}
      placeholder="Sem atalho"
      value={capturing ? 'Pressione a tecla...' : shortcut}
      onFocus={() => {
        setCapturing(true)
        onStart()
      }}
      onBlur={() => setCapturing(false)}
      onKeyDown={take}
    />
  )
}
