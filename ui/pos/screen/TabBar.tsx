import { ChevronLeft, ChevronRight, Plus, QrCode, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { currency } from '../../../common/money'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { totalOfTab } from '../figures'
import { pressFromSearch } from '../focus-search'
import { kindOf } from '../payments/parked-kind'
import { usePos } from '../state'
import { activeTabLabel, closeSaleTab, openNewSaleTab, pickSaleTab, tabsPerPage } from '../tabs'
import type { SaleTab } from '../types'
import { useFigures } from '../use-figures'

/** The sales that are open, each with its sum. */
export function TabBar({ shortcut }: { shortcut?: string }) {
  const tabs = usePos(state => state.tabs)
  const activeId = usePos(state => state.activeTabId)
  const perPage = useTabsPerPage()
  const activeAt = Math.max(
    0,
    tabs.findIndex(({ id }) => id === activeId),
  )
  const [page, setPage] = useState(0)
  useEffect(() => setPage(Math.floor(activeAt / perPage)), [activeAt, perPage])
  const pages = Math.ceil(tabs.length / perPage)
  const first = Math.min(page, pages - 1) * perPage

  return (
    <>
      {pages > 1 && (
        <IconButton
          icon={ChevronLeft}
          label="Vendas anteriores"
          disabled={!first}
          onMouseDown={pressFromSearch}
          onClick={() => setPage(page - 1)}
        />
      )}
      <div className="tabs" role="tablist" aria-label="Vendas abertas">
        {tabs
          .slice(first, first + perPage)
          .map(tab => (tab.id === activeId ? <ActiveTab key={tab.id} /> : <OtherTab key={tab.id} tab={tab} />))}
      </div>
      {pages > 1 && (
        <IconButton
          icon={ChevronRight}
          label="Próximas vendas"
          disabled={first + perPage >= tabs.length}
          onMouseDown={pressFromSearch}
          onClick={() => setPage(page + 1)}
        />
      )}
      <Button look="ghost" icon={Plus} shortcut={shortcut} onClick={openNewSaleTab}>
        Nova venda
      </Button>
    </>
  )
}

function useTabsPerPage(): number {
  const [count, setCount] = useState(() => tabsPerPage(window.innerWidth))
  useEffect(() => {
    const measure = () => setCount(tabsPerPage(window.innerWidth))
    window.addEventListener('resize', measure)
    return () => window.removeEventListener('resize', measure)
  }, [])
  return count
}

function ActiveTab() {
  const label = usePos(activeTabLabel)
  const { checkoutTotal } = useFigures()
  return (
    <div role="tab" aria-selected="true" tabIndex={0}>
      <span className="two">
        <span>{label}</span>
        <small>{currency(checkoutTotal)}</small>
      </span>
      {/* The second click of a double one would meet the next sale. */}
      <IconButton icon={X} label={`Fechar ${label}`} onClick={event => event.detail < 2 && closeSaleTab()} />
    </div>
  )
}

function OtherTab({ tab }: { tab: SaleTab }) {
  const parked = usePos(state => state.parkedCharges.find(({ tabId }) => tabId === tab.id))
  const profile = usePos(state => state.businessProfile)
  const amount = parked ? parked.payments[parked.index]?.amount : totalOfTab(tab, profile)
  return (
    <button type="button" role="tab" className={parked ? 'waiting' : undefined} onClick={() => pickSaleTab(tab.id)}>
      {parked && <Icon of={QrCode} />}
      <span className="two">
        <span>{tab.label}</span>
        <small>
          {parked && `${kindOf(parked)} aguardando • `}
          {currency(amount)}
        </small>
      </span>
    </button>
  )
}
