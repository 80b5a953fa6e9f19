/*
 * Holds which page of the fiscal centre is open and shares the centre's state with all that is
 * drawn inside it. The index beside the page changes the view through that shared state, not
 * through a callback of its own. Until the form is loaded, waiting or a failure takes the whole
 * screen.
 */
import '../../../assets/styles/settings.css'
import '../../../assets/styles/fiscal.css'
import { CircleAlert, RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Loading } from '../../shell/kit/lists/Loading'
import { FiscalDocumentsPanel } from '../documents/list/DocumentsPanel'
import { FiscalPurchasesPanel } from '../documents/purchases/PurchasesPanel'
import { FiscalQueuePanel } from '../documents/queue/QueuePanel'
import { CentreContext, useCentreState } from './centre'
import { Index } from './Index'
import { Overview } from './overview/Overview'
import { SetUpPage } from './SetUpPage'
import type { CentreView } from './views'

/** The company's notes: how it stands with them, what waits, and the set-up behind them, a page at a time. */
export function FiscalCentreScreen() {
  const [view, open] = useState<CentreView>('overview')
  const centre = useCentreState(open)
  const { form, load } = centre

  // Only the first load hides the screen. Once the form is there, later loads leave the page
  // standing, and the index tells how they went.
  if (!form.loaded && load.loading)
    return (
      <main className="work">
        <Loading title="Abrindo sua Central Fiscal…" />
      </main>
    )
  if (!form.loaded)
    return (
      <main className="work" role="alert">
        <EmptyState icon={CircleAlert} title="Não foi possível abrir a Central Fiscal" text={load.error}>
          <Button icon={RefreshCw} onClick={load.load}>
            Tentar novamente
          </Button>
        </EmptyState>
      </main>
    )
  return (
    <CentreContext value={centre}>
      <main className="split fiscal-centre">
        <Index view={view} />
        <View of={view} />
      </main>
    </CentreContext>
  )
}

function View({ of: view }: { of: CentreView }) {
  if (view === 'queue') return <FiscalQueuePanel />
  if (view === 'documents') return <FiscalDocumentsPanel />
  if (view === 'purchases') return <FiscalPurchasesPanel />
  // The key builds each set-up page anew, so a failed attempt to save on one is not shown on the
  // next.
  return view === 'overview' ? <Overview /> : <SetUpPage key={view} view={view} />
}
