import type { Window } from '../../../desktop/types'
import { isCopying } from '../../../modules/branches/main/records/copies'
import { leaveTill } from '../../access/till/sessions'
import { getCurrentOpenCashSession } from '../../cash/sessions'
import { stopForGood } from '../../frame/closing'
import { messageOf } from '../../frame/failure'
import { interactionPerformance } from '../../frame/performance'
import { push } from '../../frame/push'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'

/** The cash session that the person at this till has still to close. */
const ownOpenCashSession = () => (state.databaseOpen ? getCurrentOpenCashSession() : null)

/** An open cash session or a locked till is never left by closing the window. */
export function mayCloseWindow(window: Window): boolean {
  if (state.allowWindowClose) return true
  if (ownOpenCashSession()) {
    window.send('cash:close-required', { message: 'Feche o caixa antes de sair do QuorvoOnline.' })
    state.desktop
      .ask({
        type: 'warning',
        title: 'Caixa aberto',
        message: 'Feche o caixa antes de sair',
        detail:
          'O operador atual possui um caixa aberto. Finalize e feche o caixa para proteger a auditoria e evitar divergências.',
        buttons: ['Entendi'],
      })
      .catch(() => {})
    return false
  }
  if (isCopying()) {
    state.desktop
      .ask({
        type: 'info',
        title: 'Cópia em andamento',
        message: 'Cópia em andamento',
        detail: 'Pare a cópia de cadastros ou espere até que ela termine. O que já foi salvo permanece.',
        buttons: ['Entendi'],
      })
      .catch(() => {})
    return false
  }
  if (state.kioskLocked) {
    window.send('kiosk:blocked', {
      message: 'Saída bloqueada. Use o PIN administrativo dentro do QuorvoOnline.',
    })
    return false
  }
  state.allowWindowClose = true
  return true
}

/** Every way out of the program but two passes here: a restart after a restore and one after a fatal error. */
export function installQuitRules(): void {
  const { desktop } = state
  let ended = false
  desktop.on('quit', refuse => {
    if (!state.allowWindowClose && !state.systemSessionEnding && ownOpenCashSession()) {
      refuse()
      state.mainWindow?.show()
      push('cash:close-required', { message: 'Feche o caixa antes de encerrar.' })
      return
    }
    state.allowWindowClose = true
    if (ended) return
    ended = true
    stopForGood()
    endOperatorSession()
    interactionPerformance.close()
  })
  desktop.on('allClosed', () => {
    const stays = process.platform === 'darwin' || (state.kioskLocked && !state.allowWindowClose)
    if (!stays) desktop.quit()
  })
}

function endOperatorSession(): void {
  try {
    leaveTill()
  } catch (error) {
    appendRuntimeLog(`Sessão do operador: ${messageOf(error)}`)
  }
}

/** The page's own way out: it answers first, then the program ends. */
export function quitFromPage(): { ok: true; updating: false } {
  if (ownOpenCashSession()) throw new Error('Feche o caixa antes de sair do QuorvoOnline.')
  if (state.kioskLocked) throw new Error('Libere o modo caixa com o PIN antes de fechar o aplicativo.')
  state.allowWindowClose = true
  setTimeout(() => state.desktop.quit(), 120)
  return { ok: true, updating: false }
}

/** A restored database is only read by a new start, whatever is open in this one. */
export function scheduleRestoreRelaunch(): void {
  setTimeout(() => {
    state.allowWindowClose = true
    try {
      state.desktop.exit(0, true)
    } catch (error) {
      appendRuntimeLog(`Falha ao reiniciar após restauração: ${messageOf(error)}`)
    }
  }, 900)
}
