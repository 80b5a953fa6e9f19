import type { ReactNode } from 'react'
import { Question } from '../frame/Question'
import type { ReportsTab } from '../store'

/** One part of the shop at a glance. It fills the screen: its work, the column beside it and the step in the corner. */
export const CentreTab = ({ tabs }: { tab: Exclude<ReportsTab, 'library'>; tabs: ReactNode }) => (
  <div className="work">
    {tabs}
    <Question words="Como está a loja" />
  </div>
)
