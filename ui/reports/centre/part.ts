import type { ComponentType, ReactNode } from 'react'
import type { StudioOverview } from '../../../common/reports/studio'
import type { NextStepProps } from '../../shell/kit/buttons/NextStep'
import type { ReportsTab } from '../store'

/** The one figure that a part is about, and how good that is. */
export type Answer = {
  amount: number
  /** Says in a word whether that is good, or what it is that the figure tells of. */
  change?: { words: string; good?: boolean }
  /** What it is compared with, or what it consists of. */
  words: string
  small?: string
}

/** A screen that the step in the corner leads to. */
export type Go = { tab(tab: ReportsTab): void; route(route: string): void; leads(route: string): boolean }

/** One part of the shop: a question, the figure that answers it, and what that is made of. */
export type CentrePart = {
  question: string
  answer(of: StudioOverview): Answer
  /** Below the answer. */
  Work: ComponentType<{ of: StudioOverview; go: Go }>
  /** The column beside it: what matters most in it. */
  Aside: ComponentType<{ of: StudioOverview; go: Go }>
  next(
    go: Go,
    of: StudioOverview | null,
  ): (Pick<NextStepProps, 'onClick' | 'disabled'> & { words: ReactNode }) | undefined
}
