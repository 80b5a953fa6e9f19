import type { RefObject } from 'react'
import { useFirstFocus } from '../../words/use-search-focus'
import { SearchInput, type SearchInputProps } from '../fields/SearchInput'
import { useLeadOn } from './use-lead-on'

/**
 * The search above a long list, while one types. Enter and the arrow lead on to the first line found, or to what can be
 * done where there is none; Escape begins anew.
 */
export function ListSearch({
  field,
  answered,
  onGo,
  onChange,
  ...search
}: Omit<SearchInputProps, 'ref' | 'shortcut' | 'autoFocus' | 'onKeyDown'> & {
  field: RefObject<HTMLInputElement | null>
  /** The list shows what was looked for last. */
  answered: boolean
  /** Somebody waits for it: there is no need to see whether more is typed. */
  onGo?(): void
}) {
  const leadOn = useLeadOn(field, answered)
  useFirstFocus(field)

  return (
    <SearchInput
      {...search}
      ref={field}
      shortcut="Ctrl+F"
      onChange={text => {
        leadOn(false)
        onChange(text)
        if (!text) field.current?.focus()
      }}
      onKeyDown={event => {
        if (event.ctrlKey || event.altKey) return
        if (event.key === 'Enter' || event.key === 'ArrowDown') {
          leadOn()
          if (!answered) onGo?.()
        } else if (event.key === 'Escape' && search.value) {
          event.stopPropagation()
          onChange('')
        } else return
        event.preventDefault()
      }}
    />
  )
}
