import './dashboard.css'
import { ChevronDown } from 'lucide-react'
import { TeamGoalsPanel } from '../access/team/goals/TeamGoalsPanel'
import { FeaturedTutorialsPanel } from '../help/tutorials/FeaturedTutorialsPanel'
import { Icon } from '../shell/kit/buttons/Icon'
import { OpenTill } from '../shell/layout/OpenTill'
import { useShell } from '../shell/layout/shell'
import { DashboardAttentionPanel } from './attention/DashboardAttentionPanel'
import { Indicators } from './Indicators'
import { Insights } from './Insights'
import { PeriodPanel } from './period/PeriodPanel'
import { QuickStart } from './QuickStart'
import { Deadlines } from './stock/Deadlines'
import { RestockPanel } from './stock/RestockPanel'
import { ManagementPanel } from './team/ManagementPanel'
import { useDashboard } from './use-dashboard'

/** What whoever runs the shop looks at during the day. What cannot wait comes first, how to begin last. */
export function DashboardWorkspace() {
  const { operator, notify } = useShell('operator', 'notify')
  const dashboard = useDashboard()
  const { data } = dashboard
  // Where nothing was ever sold there is nothing to compare: how to begin stands in its place.
  const isNew = data?.management.analytics.bestMonth === null
  return (
    <main className="split dashboard-workspace419">
      <div className="work dashboard">
        <DashboardAttentionPanel of={dashboard} />
        <PeriodPanel of={dashboard} isNew={isNew} />
        {data && (
          <>
            <ManagementPanel of={data} onChanged={dashboard.reload} />
            <details>
              <summary>
                Metas e resultados da equipe
                <Icon of={ChevronDown} />
              </summary>
              <TeamGoalsPanel notify={notify} operatorKey={operator.username} />
            </details>
            <RestockPanel of={data} onChanged={dashboard.reload} />
            <Deadlines of={data} />
            <Insights of={dashboard.insights} />
            {!isNew && <QuickStart of={data} />}
            <FeaturedTutorialsPanel />
          </>
        )}
      </div>
      <Indicators of={dashboard} />
      <OpenTill />
    </main>
  )
}
