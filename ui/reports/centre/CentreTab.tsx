/*
 * Lays out one tab of the reports screen from a table of parts, where an entry brings a question,
 * a function for the answer, the Work and Aside components and a function for the next step. The
 * figures come from one overview in the reports store, so another tab picks another entry but
 * reads the same overview. While that overview is null, a placeholder stands for the answer, and
 * the work, the side figures and the scope notes stay out.
 */
import { formatTime } from '../../shell/words/dates'
import './centre.css'
import { RefreshCw } from 'lucide-react'
import { type ReactNode, useRef } from 'react'
import { useNavigate } from 'react-router'
import type { StudioOverview } from '../../../common/reports/studio'
import { useLeads } from '../../dashboard/Way'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Total } from '../../shell/kit/figures/Total'
import { Skeleton } from '../../shell/kit/lists/Skeleton'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { Notice } from '../../shell/kit/notices/Notice'
import { isFormer, loadOverview } from '../frame/overview'
import { Question } from '../frame/Question'
import { type ReportsTab, setReports, useReports } from '../store'
import { ExecutiveKeys } from './executive/ExecutiveKeys'
import type { Answer, CentrePart, Go } from './part'
import { cash } from './tabs/cash'
import { credit } from './tabs/credit'
import { finance } from './tabs/finance'
import { fiscal } from './tabs/fiscal'
import { goals } from './tabs/goals'
import { overview } from './tabs/overview'
import { products } from './tabs/products'
import { sales } from './tabs/sales'
import { ownFiguresOf } from './words'

/**
 * The type wants an entry for every tab but 'library', which the screen sends to AskPage. A new
 * tab name therefore does not compile until it has a part here.
 */
const parts: Record<Exclude<ReportsTab, 'library'>, CentrePart> = {
  overview,
  sales,
  goals,
  products,
  finance,
  cash,
  fiscal,
  credit,
}

/** One part of the shop at a glance. It fills the screen: its work, the column beside it and the step in the corner. */
export function CentreTab({ tab, tabs }: { tab: Exclude<ReportsTab, 'library'>; tabs: ReactNode }) {
  // Work and Aside need their capitals, since JSX takes a lowercase name for an HTML element.
  // Where another tab brings another component, React mounts it afresh and the local state of the
  // former one is gone.
  const { question, answer, Work, Aside, next } = parts[tab]
  const of = useReports(state => state.overview)
  const former = useReports(isFormer)
  const go = useGo()
  // Shared by the list keys and the button in the corner. It holds null as long as the part offers
  // no next step.
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ next: corner })
  // Unlike the answer, the next step is asked for before the overview has come, so it must cope
  // with null. When it gives nothing, the empty object leaves words undefined and no button is
  // drawn.
  const { words, ...step } = next(go, of) ?? {}
  return (
    <>
      <div className="work centre">
        {tabs}
        <Question words={question}>
          <Refresh />
        </Question>
        <TheAnswer of={of && answer(of)} former={former} />
        {of && <Scope of={of} tab={tab} />}
        {of && <Work of={of} go={go} />}
      </div>
      <section className="aside centre-aside" aria-label="Resumo">
        {of && <Aside of={of} go={go} />}
        <ExecutiveKeys />
      </section>
      {words && (
        <NextStep ref={corner} shortcut="Ctrl+Enter" {...step}>
          {words}
        </NextStep>
      )}
    </>
  )
}

function useGo(): Go {
  const navigate = useNavigate()
  const leads = useLeads()
  return { tab: tab => setReports({ tab }), route: route => navigate(route), leads }
}

/**
 * The time appears once the store has one. The click is wrapped so that loadOverview does not
 * receive the mouse event as an argument.
 */
function Refresh() {
  const loading = useReports(state => state.overviewLoading)
  const at = useReports(state => state.overviewAt)
  return (
    <>
      {at && <small className="quiet">Atualizado às {formatTime(at)}</small>}
      <IconButton icon={RefreshCw} label="Atualizar dados" busy={loading} onClick={() => loadOverview()} />
    </>
  )
}

/**
 * Three outcomes, not two: a change that is neither good nor bad has good undefined and gets no
 * colour, which a plain test for truth would show as a loss.
 */
const toneOf = ({ good }: { good?: boolean }) => (good === undefined ? undefined : good ? 'gain' : 'loss')

/**
 * Null means that no overview is there yet. With former set, the figures stay readable and are
 * only marked busy; the undefined takes the attribute away altogether.
 */
function TheAnswer({ of: answer, former }: { of: Answer | null; former: boolean }) {
  if (!answer)
    return (
      <div className="answer" aria-busy="true">
        <b className="total">
          <Skeleton>0.000,00</Skeleton>
        </b>
      </div>
    )
  const { amount, change, words, small } = answer
  return (
    <div className="answer" aria-busy={former || undefined}>
      <span className={amount < 0 ? 'loss' : undefined}>
        <Total of={amount} />
      </span>
      <p>
        {change && <b className={toneOf(change)}>{change.words}</b>}
        <span>{words}</span>
        {small && <small className="quiet">{small}</small>}
      </p>
    </div>
  )
}

/** Whose figures these are, where that is not simply the whole shop. */
function Scope({ of, tab }: { of: StudioOverview; tab: ReportsTab }) {
  // An empty text from ownFiguresOf draws nothing. The cloud warning concerns no single part, so
  // it is kept to the overview tab instead of following the reader through all of them.
  const { cloudWarning, summary } = of
  const own = ownFiguresOf(tab, of)
  return (
    <>
      {summary.unallocatedCostsHidden && (
        <Notice>
          Com funcionário, turno ou caixa escolhido, despesas, perdas, contas e compras da loja não entram: elas não
          pertencem a ninguém em particular.
        </Notice>
      )}
      {own && <small className="quiet">{own}</small>}
      {cloudWarning && tab === 'overview' && <small className="quiet">{cloudWarning}</small>}
    </>
  )
}
