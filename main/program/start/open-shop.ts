import { noteRecovery, untoldRecovery } from '../../database/files/last-recovery'
import { opening } from '../../database/open'
import { messageOf } from '../../frame/failure'
import { serveProductImages } from '../../frame/images/store'
import { interactionPerformance } from '../../frame/performance'
import { quietly } from '../../frame/quietly'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { takeOverOlderRestore } from '../../legacy/backups/restore'
import { followPendingLink, handleMaintenanceLink } from '../../support/technician/consent'
import { linkScheme, maintenanceLinkFromArgs, normalizeMaintenanceLink } from '../../support/technician/link'
import { resumeTechnicianSession } from '../../support/technician/session'
import { openFirstDatabase } from '../../support/technician/way-home'
import { finalizePendingUpdateState } from '../../updates/state/startup'
import { registerProgram } from '../register'
import { timers } from '../timers'
import '../database'
import { installQuitRules } from '../window/quit'
import { createWindow, hasPageStarted, keepWindowInsideVisibleArea, showRunningProgram } from '../window/window'
import { recoveryDetail } from './recovery-detail'

/** Everything from the open database to the window. Only the run that holds the program's lock comes here. */
export function openShop(): void {
  const { desktop } = state
  desktop.on('secondStart', args => {
    const link = maintenanceLinkFromArgs(args)
    if (link) handleMaintenanceLink(link)
    showRunningProgram()
  })
  installQuitRules()
  desktop.on('activate', () => {
    if (!desktop.windows().length) createWindow()
  })
  desktop.on('displays', () => setTimeout(keepWindowInsideVisibleArea, 120))

  serveProductImages()
  if (process.platform === 'win32') claimMaintenanceLinks()
  quietly('Restauração antiga', takeOverOlderRestore)
  openFirstDatabase()
  resumeTechnicianSession()
  registerProgram()
  quietly('Atualização pendente', finalizePendingUpdateState)
  createWindow()
  setTimeout(followFirstLink, 900)
  interactionPerformance.start()
  tellAboutRecovery()
  armTimers()
}

/** The one that this start was for, or what came before there was a window. */
function followFirstLink(): void {
  if (!hasPageStarted()) return void setTimeout(followFirstLink, 300).unref()
  const link = maintenanceLinkFromArgs(process.argv)
  // A program that starts itself again does so with the same arguments, and the link is good for one time.
  process.argv = process.argv.filter(arg => !normalizeMaintenanceLink(arg))
  if (link) handleMaintenanceLink(link)
  else followPendingLink()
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
