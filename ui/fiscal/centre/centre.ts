import { createContext, use } from 'react'
import { useShell } from '../../shell/layout/shell'
import { useRun } from '../../shell/use-run'
import { type ConfigForm, useConfigForm } from './form/use-config-form'
import { useFiscalTest } from './homologation/use-fiscal-test'
import { useLoading } from './load/use-loading'
import type { CentreView } from './views'

/** Everything that the parts of the fiscal centre share. */
export function useCentreState(open: (view: CentreView) => void) {
  const { training: mode } = useShell('training')
  const { busy, run, failure } = useRun()
  // Until somebody has said so, nothing here is for real.
  const production = mode.state?.trainingMode === false
  const form: ConfigForm = useConfigForm(production, run)
  const load = useLoading(form.take)
  const test = useFiscalTest({ form, load, run, production, open })
  return { open, mode, production, busy, run, failure, form, load, test }
}

type Centre = ReturnType<typeof useCentreState>
export const CentreContext = createContext<Centre | null>(null)

export function useCentre(): Centre {
  const centre = use(CentreContext)
  if (!centre) throw new Error('This part belongs into the fiscal centre.')
  return centre
}
