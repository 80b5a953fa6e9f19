import type { KeyboardEvent } from 'react'
import { MenuEntry } from '../../../shell/kit/choices/MenuEntry'
import { useShell } from '../../../shell/layout/shell'
import { shortcutFromEvent } from '../../../shell/shortcuts/key-text'
import type { ReceiptMethod } from './methods'

type Methods = {
  methods: readonly ReceiptMethod[]
  busy: boolean
  onChoose(name: string): void
}

/** The ways in which money changes hands, each with the key that it has at the till. */
export function MethodMenu({ methods, chosen, busy, onChoose }: Methods & { chosen: string }) {
  const { shortcuts } = useShell('shortcuts')
  return (
    <div className="menu">
      {methods.map(({ name, icon, action }) => (
        <MenuEntry
          key={name}
          icon={icon}
          shortcut={action && shortcuts[action]}
          aria-pressed={name === chosen}
          disabled={busy}
          onClick={() => onChoose(name)}
        >
          {name}
        </MenuEntry>
      ))}
    </div>
  )
}

/** For the dialog around the menu: these keys choose from any of its fields. */
export function useMethodKeys({ methods, busy, onChoose }: Methods) {
  const { shortcuts } = useShell('shortcuts')
  return (event: KeyboardEvent) => {
    const pressed = shortcutFromEvent(event.nativeEvent)
    const method = methods.find(({ action }) => action && shortcuts[action] === pressed)
    if (!method || !pressed) return
    event.preventDefault()
    if (!event.repeat && !busy) onChoose(method.name)
  }
}
