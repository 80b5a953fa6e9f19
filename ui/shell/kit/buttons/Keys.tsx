import type { LucideIcon } from 'lucide-react'
import { Icon } from './Icon'
import { Kbd } from './Kbd'

export type KeyChoice = {
  id: string
  label: string
  icon?: LucideIcon
  shortcut?: string
  disabled?: boolean
  /** What it needs, or does in full. */
  title?: string
}

/** Things of one kind side by side, each with its key: the ways of paying. */
export function Keys({
  label,
  keys,
  chosen,
  onPress,
}: {
  label: string
  keys: readonly KeyChoice[]
  chosen?: string
  onPress(id: string): void
}) {
  return (
    <fieldset className="keys" aria-label={label}>
      {keys.map(key => (
        <button
          key={key.id}
          type="button"
          disabled={key.disabled}
          title={key.title}
          aria-pressed={chosen === undefined ? undefined : chosen === key.id}
          onClick={() => onPress(key.id)}
        >
          <span>
            {key.icon && <Icon of={key.icon} />}
            <Kbd>{key.shortcut}</Kbd>
          </span>
          {key.label}
        </button>
      ))}
    </fieldset>
  )
}
