import { noteRecovery, untoldRecovery } from '../../database/files/last-recovery'
import { initDb, opening } from '../../database/open'
import { messageOf } from '../../frame/failure'
import { serveProductImages } from '../../frame/images/store'
import { interactionPerformance } from '../../frame/performance'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { registerProgram } from '../register'
import { timers } from '../timers'
import '../database'
import { installQuitRules } from '../window/quit'
import { createWindow, keepWindowInsideVisibleArea, showRunningProgram } from '../window/window'
import { recoveryDetail } from './recovery-detail'

const linkScheme = 'quorvoonline'

/** Everything from the open database to the window. Only the run that holds the program's lock comes here. */
export function openShop(): void {
  const { desktop } = state
  desktop.on('secondStart', showRunningProgram)
  installQuitRules()
  desktop.on('activate', () => {
    if (!desktop.windows().length) createWindow()
  })
  desktop.on('displays', () => setTimeout(keepWindowInsideVisibleArea, 120))

  serveProductImages()
  if (process.platform === 'win32') claimMaintenanceLinks()
  initDb()
  // TODO(support): a technician's session that is still open goes on here, and links of "quorvoonline:" are followed.
  registerProgram()
  // TODO(updates): the update that was being installed is settled here.
  createWindow()
  interactionPerformance.start()
  tellAboutRecovery()
  armTimers()
}

function claimMaintenanceLinks(): void {
  try {
    state.desktop.claimLinks(linkScheme)
  } catch (error) {
    appendRuntimeLog(`Registro do protocolo de manutenção: ${messageOf(error)}`)
  }
}

/** Every timer counts from the moment at which the shop is open, and works on the company that is open when it fires. */
function armTimers(): void {
  for (const { name, firstMs, everyMs, run } of timers) {
    const round = async () => {
      try {
        await run()
      } catch (error) {
        appendRuntimeLog(`${name}: ${messageOf(error)}`)
      }
    }
    setTimeout(() => {
      round()
      if (everyMs) setInterval(round, everyMs)
    }, firstMs)
  }
}

function tellAboutRecovery(tries = 1): void {
  const home = state.desktop.folder('userData')
  const recovery = opening.recovery ?? untoldRecovery(home)
  const { notice } = opening
  if (!recovery && !notice) return
  setTimeout(() => {
    // On a slow computer the window comes later than this, and nobody would read it.
    if (!state.mainWindow?.state().visible && tries < 6) return tellAboutRecovery(tries + 1)
    const detail = recovery ? recoveryDetail(recovery) : notice
    state.desktop
      .ask({
        type: 'info',
        title: `QuorvoOnline — ${recovery ? 'banco recuperado' : 'dados deste computador'}`,
        message: recovery
          ? 'O banco local foi recuperado e o PDV voltou a abrir.'
          : 'O PDV abriu. Leia o que aconteceu com os dados deste computador.',
        detail: recovery && notice ? `${detail}\n\n${notice}` : detail,
        buttons: ['Continuar'],
      })
      .then(() => recovery && noteRecovery(home, recovery, true))
      .catch(() => {})
  }, 1200)
}
