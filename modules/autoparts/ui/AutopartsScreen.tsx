import '../../../assets/styles/office.css'
import './autoparts.css'
import { ShoppingCart } from 'lucide-react'
import { type ComponentType, useEffect, useRef, useState } from 'react'
import { Link } from 'react-router'
import { Icon } from '../../../ui/shell/kit/buttons/Icon'
import { Tabs } from '../../../ui/shell/kit/choices/Tabs'
import { useShell } from '../../../ui/shell/layout/shell'
import { CatalogSetupDialog } from './catalogs/CatalogSetupDialog'
import { loadCatalogs } from './catalogs/store'
import { VehicleCatalogScreen } from './catalogs/VehicleCatalogScreen'
import { CustomerGaragePanel } from './garage/CustomerGaragePanel'
import { OperationsTab } from './management/OperationsTab'
import { OverviewTab } from './management/OverviewTab'
import { openPartsTab, type PartsTab, usePartsPage } from './management/page'
import { QuotesTab } from './management/QuotesTab'
import { PartsReportsTab } from './management/reports/PartsReportsTab'
import { AutoPartsFitmentsPanel } from './parts/AutoPartsFitmentsPanel'
import { AutoPartsWarrantiesPanel } from './warranties/AutoPartsWarrantiesPanel'
import { AutoPartsWorkOrdersPanel } from './workshop/AutoPartsWorkOrdersPanel'

/** Each is a whole screen of its own: a `main` with its work, its column and its corner. */
const tabs: readonly [PartsTab, label: string, Tab: ComponentType][] = [
  ['overview', 'Visão geral', OverviewTab],
  ['management', 'Operação', OperationsTab],
  ['vehicles', 'Catálogo de veículos', VehicleCatalogScreen],
  ['fitments', 'Aplicações', AutoPartsFitmentsPanel],
  ['customers', 'Clientes e veículos', CustomerGaragePanel],
  ['quotes', 'Orçamentos', QuotesTab],
  ['workshop', 'Oficina', AutoPartsWorkOrdersPanel],
  ['warranties', 'Garantias', AutoPartsWarrantiesPanel],
  ['reports', 'Relatórios', PartsReportsTab],
]

/** What a former Host still has to end; all the rest is the new one's. */
const tabsToEnd = tabs.filter(([key]) => key === 'workshop' || key === 'warranties')

/** From where a shop for car parts is run: its vehicles and what fits them, its customers' cars and its workshop. */
export function AutopartsScreen() {
  const { managedTerminal } = useShell('managedTerminal')
  const open = managedTerminal ? tabsToEnd : tabs
  const asked = usePartsPage(page => page.tab)
  const [tab, , Tab] = open.find(([key]) => key === asked) ?? open[0]!
  const strip = useRef<HTMLElement>(null)
  const byKey = useRef(false)
  const [isNew, setNew] = useState(false)
  // Without its catalogs nothing here has anything to show.
  useEffect(() => {
    loadCatalogs().then(preferences => setNew(preferences?.configured === false))
  }, [])
  useEffect(() => () => openPartsTab('overview'), [])
  // A tab takes the focus when it opens; who goes through them with the arrow keys stays on them.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab has other fields.
  useEffect(() => {
    if (byKey.current) strip.current?.querySelector<HTMLElement>('[aria-selected="true"]')?.focus()
    byKey.current = false
  }, [tab])
  return (
    <div className="parts-page">
      <nav ref={strip} className="parts-tabs" aria-label="Autopeças">
        <Tabs
          label="Áreas da Autopeças"
          value={tab}
          onChange={next => {
            byKey.current = !!document.activeElement?.matches('[role="tab"]:focus-visible')
            openPartsTab(next)
          }}
          tabs={open.map(([value, label]) => ({ value, label }))}
        />
        <Link className="btn ghost" to="/pdv-autopecas">
          <Icon of={ShoppingCart} />
          Frente de caixa
        </Link>
      </nav>
      <Tab />
      {isNew && !managedTerminal && <CatalogSetupDialog required onClose={() => setNew(false)} />}
    </div>
  )
}
