import type { KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import { Kbd } from '../../shell/kit/buttons/Kbd'
import type { Tab, TabId } from './tabs'

/** The parts of the editor. The arrow keys go round, Ctrl with a number goes straight there. */
export function EditorTabs({
  tabs,
  value,
  onChange,
}: {
  tabs: readonly Tab[]
  value: TabId
  onChange(tab: TabId): void
}) {
  function move(event: KeyboardEvent<HTMLDivElement>) {
    const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')]
    const at = buttons.indexOf(document.activeElement as HTMLElement)
    const to = { ArrowRight: at + 1, ArrowLeft: at - 1, Home: 0, End: -1 }[event.key]
    if (at < 0 || to === undefined) return
    event.preventDefault()
    const next = buttons.at(to % buttons.length)
    // The part that it opens may take the focus for its first field.
    flushSync(() => next?.click())
    next?.focus({ preventScroll: true })
    next?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }

  return (
    <div className="tabs editor-tabs" role="tablist" aria-label="Etapas do cadastro" onKeyDown={move}>
      {tabs.map(({ id, title, small }, at) => (
        <button
          key={id}
          type="button"
          role="tab"
          aria-selected={id === value}
          aria-controls="product-part"
          tabIndex={id === value ? 0 : -1}
          onClick={() => onChange(id)}
        >
          <Kbd>{String(at + 1)}</Kbd>
          <span className="two">
            {title}
            <small>{small}</small>
          </span>
        </button>
      ))}
    </div>
  )
}
