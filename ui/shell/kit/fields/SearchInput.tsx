import { Search, X } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Icon } from '../buttons/Icon'
import { IconButton } from '../buttons/IconButton'
import { Kbd } from '../buttons/Kbd'

export type SearchInputProps = Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> & {
  /** What is looked for, read out. */
  label: string
  value: string
  onChange(value: string): void
  shortcut?: string
  clearLabel?: string
}

export function SearchInput({
  label,
  value,
  onChange,
  shortcut,
  clearLabel = 'Limpar busca',
  ...field
}: SearchInputProps) {
  return (
    <label className="input">
      <Icon of={Search} />
      <input
        autoComplete="off"
        spellCheck={false}
        enterKeyHint="search"
        {...field}
        type="text"
        aria-label={label}
        value={value}
        onChange={event => onChange(event.target.value)}
      />
      {/* Tab leads on to what was found: pressed there, it would be gone. */}
      {value ? (
        <IconButton icon={X} label={clearLabel} tabIndex={-1} onClick={() => onChange('')} />
      ) : (
        <Kbd>{shortcut}</Kbd>
      )}
    </label>
  )
}
