import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { exchangeToken, readMaintenanceLink } from './exchange'
import { normalizeMaintenanceLink } from './link'
import { loadPageAnew, startTechnicianSession } from './session'

/** The last link that came while it could not be followed yet. */
let pending = ''
let asking = false

/** Follows a technician's link as soon as there is a shop to ask. False where the text holds none. */
export function handleMaintenanceLink(text: string): boolean {
  const link = normalizeMaintenanceLink(text)
  if (!link) {
    appendRuntimeLog('Acesso técnico ignorado: link inválido.')
    return false
  }
  pending = link
  if (!asking && state.databaseOpen && state.mainWindow) {
    asking = true
    pending = ''
    setTimeout(follow, 250, link)
  }
  return true
}

/** What came before there was a window. */
export function followPendingLink(): void {
  if (pending) handleMaintenanceLink(pending)
}

async function follow(link: string): Promise<void> {
  const { tenantRuntimeEpoch, currentOperator } = state
  try {
    await requestMaintenanceConsent(link)
  } catch (error) {
    appendRuntimeLog(`Acesso técnico: ${messageOf(error)}`)
    await state.desktop
      .ask({
        type: 'error',
        title: 'Acesso técnico',
        message: 'Não foi possível entrar no PDV do cliente.',
        detail: messageOf(error),
        buttons: ['OK'],
      })
      .catch(() => {})
    // Another company was open for a moment, and the page asked it for something; or an earlier access ended with this one.
    if (state.tenantRuntimeEpoch !== tenantRuntimeEpoch || (currentOperator && !state.currentOperator)) loadPageAnew()
  } finally {
    asking = false
    const next = pending
    pending = ''
    if (next && next !== link) handleMaintenanceLink(next)
  }
}

/** Nothing changes before the person at this computer agreed and the cloud accepted the link. */
export async function requestMaintenanceConsent(link: string) {
  const window = state.mainWindow
  if (!window || window.destroyed())
    throw new Error('A janela do PDV ainda não está pronta. Abra novamente o link de manutenção.')
  const { server } = readMaintenanceLink(link)
  const { onTop } = window.state()
  window.show()
  window.onTop(true)
  const answer = await state.desktop
    .ask({
      type: 'question',
      title: 'Permitir acesso técnico?',
      message: 'O suporte do QuorvoOnline solicitou acesso temporário a este PDV.',
      detail: `Servidor verificado: ${new URL(server).hostname}\n\nAceite somente se você pediu a manutenção no painel administrativo. O acesso é auditado, termina sozinho e pode ser encerrado a qualquer momento no topo da tela.`,
      buttons: ['Aceitar e entrar agora', 'Recusar'],
      // The question comes over a till that scans: an Enter that nobody meant for it is no consent.
      enter: 1,
      cancel: 1,
    })
    .finally(() => !window.destroyed() && window.onTop(onTop))
  if (answer !== 0) {
    appendRuntimeLog('Acesso técnico recusado pelo usuário deste computador.')
    return { ok: false as const, denied: true as const }
  }
  window.busy(true)
  try {
    return await consumeMaintenanceLink(link)
  } finally {
    if (!window.destroyed()) window.busy(false)
  }
}

export async function consumeMaintenanceLink(link: string) {
  return link && state.databaseOpen ? startTechnicianSession(await exchangeToken(link)) : false
}
