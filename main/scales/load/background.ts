import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { emitPdvNotification } from '../../notifications/notify'
import { configurationOf, hasCompany, isStillOpen, openCompany } from './configuration'
import { forgetLoadRun, isLoadRunning, run } from './load'

/** What was told last. It isn't stored: a file that stays old for weeks is told of each morning. */
let told = ''

/** The file follows the catalog while its company is open. */
export async function refreshScaleLoad(): Promise<void> {
  if (isLoadRunning() || !hasCompany()) return
  const company = openCompany()
  if (!configurationOf(company).automatic) return
  try {
    await run({ automatic: true })
    told = ''
  } catch (error) {
    const message = messageOf(error)
    if (!isStillOpen(company) || message === told) return
    told = message
    appendRuntimeLog(`Carga da balança: ${message}`)
    emitPdvNotification({
      title: 'Carga da balança pendente',
      body: message,
      route: '/equipamentos?section=scale',
      type: 'error',
    })
  }
}

export function forgetScaleLoad(): void {
  told = ''
  forgetLoadRun()
}
