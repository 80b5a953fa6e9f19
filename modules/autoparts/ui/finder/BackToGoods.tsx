import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { pressFromSearch } from '../../../../ui/pos/focus-search'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { closeFinder } from './finder'

/** What the shelves show now, in place of all the goods. */
export const BackToGoods = ({ children }: { children: ReactNode }) => (
  <button
    type="button"
    aria-pressed="true"
    title="Voltar a todos os produtos"
    onMouseDown={pressFromSearch}
    onClick={closeFinder}
  >
    {children}
    <Icon of={X} />
  </button>
)
