import { X } from 'lucide-react'
import { Icon } from '../buttons/Icon'

/** The filters that are set, in words. Pressing one takes it away. */
export const SetFilters = <Change,>({
  of: filters,
  onChange,
}: {
  of: readonly { words: string; without: Change }[]
  onChange(without: Change): void
}) =>
  filters.map(({ words, without }) => (
    <button key={words} type="button" aria-pressed title="Tirar este filtro" onClick={() => onChange(without)}>
      {words}
      <Icon of={X} />
    </button>
  ))
