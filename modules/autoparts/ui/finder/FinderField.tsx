import { ArrowLeftRight, CarFront, Search } from 'lucide-react'
import { pressFromSearch } from '../../../../ui/pos/focus-search'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { openFinder } from './finder'

const ways = {
  part: { icon: ArrowLeftRight, label: 'Buscar a peça e ver veículos' },
  vehicle: { icon: CarFront, label: 'Buscar pelo veículo' },
}

type FieldProps = {
  label: string
  placeholder: string
  value: string
  onChange(text: string): void
  /** The other question that one may want to begin with. */
  other?: keyof typeof ways
}

/** Where the finder is asked. It stands in place of the till's own search, and the next key or scan goes there. */
export const FinderField = ({ label, placeholder, value, onChange, other }: FieldProps) => (
  <div className="input">
    <Icon of={Search} />
    <input
      data-search-place
      placeholder={placeholder}
      aria-label={label}
      autoComplete="off"
      spellCheck={false}
      // biome-ignore lint/a11y/noAutofocus: whoever opens the finder types next.
      autoFocus
      value={value}
      onFocus={event => event.currentTarget.select()}
      onChange={event => onChange(event.target.value)}
    />
    {other && <IconButton {...ways[other]} onMouseDown={pressFromSearch} onClick={() => openFinder(other)} />}
  </div>
)
