import { setDefaultResultOrder } from 'node:dns'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Desktop, Machine } from '../../../desktop/types'
import { APP_ID } from '../../frame/app-id'
import { messageOf } from '../../frame/failure'
import { originalFolders } from '../../frame/original-folders'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { page } from '../../frame/trusted-page'
import { repairWindowsInstall } from './install-repair'

export type Start = { desktop: Desktop; machine: Machine; entryFile: string }

/**
 * The program's life begins here. Nothing of the shop is touched before this start holds the lock: a second one only
 * brings the first one's window to the front.
 */
export async function startProgram({ desktop, machine, entryFile }: Start): Promise<void> {
  state.desktop = desktop
  state.machine = machine
  page.entryFile = entryFile

  setDefaultResultOrder('ipv4first')
  installFailureHandlers()
  try {
    pinUserFolder(desktop)
    repairWindowsInstall('before-squirrel-and-database')
    if (!desktop.lock()) {
      desktop.quit()
      return
    }

    // The window's browser is starting already. Most of the program is read from the disk beside it.
    const [{ openShop }] = await Promise.all([import('./open-shop'), desktop.ready()])
    shellReady = true
    openShop()
  } catch (error) {
    await tellWhyNothingOpens(error)
  }
}

/** All companies' data lie under one folder that keeps its name, whatever the program's own name becomes. */
function pinUserFolder(desktop: Desktop): void {
  originalFolders.userData = desktop.folder('userData')
  let userData = join(desktop.folder('appData'), 'QuorvoOnline')
  try {
    mkdirSync(userData, { recursive: true })
  } catch (error) {
    console.error('Não foi possível fixar a pasta de dados:', messageOf(error))
    userData = originalFolders.userData
  }
  desktop.prepare({
    name: 'QuorvoOnline',
    userData,
    windowsId: APP_ID,
    imageScheme: 'quorvo-image',
  })
}

async function tellWhyNothingOpens(error: unknown): Promise<void> {
  const reason = messageOf(error) || 'Falha desconhecida durante a inicialização.'
  appendRuntimeLog(`Falha fatal na inicialização: ${reason}\n${error instanceof Error ? (error.stack ?? '') : ''}`)
  await state.desktop
    .ask({
      type: 'error',
      title: 'QuorvoOnline — não foi possível abrir',
      message: 'O QuorvoOnline encontrou um erro antes de abrir a tela.',
      detail: `${reason}\n\nFeche esta mensagem e abra o aplicativo novamente. Se continuar, envie este texto ao suporte. Seus dados locais não foram apagados.`,
      buttons: ['Fechar'],
    })
    .catch(() => {})
  state.allowWindowClose = true
  state.desktop.quit()
}

let shellReady = false
let asking = false

/** A fault somewhere must not take the till away in the middle of a sale: the person decides when to start again. */
function installFailureHandlers(): void {
  // Once nobody reads the console any more, each report of that would be the next fault.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {})
  process.on('uncaughtException', reportUncaught)
  process.on('unhandledRejection', reason => {
    console.error('QuorvoOnline unhandledRejection:', reason)
    appendRuntimeLog(`Promessa rejeitada: ${traceOf(reason)}`)
  })
}

export async function reportUncaught(error: unknown): Promise<void> {
  console.error('QuorvoOnline uncaughtException:', error)
  appendRuntimeLog(`Erro fatal do processo principal: ${traceOf(error)}`)
  if (asking || !shellReady) return
  asking = true
  try {
    const answer = await state.desktop.ask({
      type: 'error',
      title: 'QuorvoOnline — operação preservada',
      message: 'O PDV encontrou uma falha, mas não será reiniciado sozinho.',
      detail: `${messageOf(error) || 'Falha interna não identificada.'}\n\nSe a tela continuar utilizável, escolha Continuar. Para reabrir de forma controlada, escolha Reabrir agora.`,
      buttons: ['Continuar no PDV', 'Reabrir agora'],
      cancel: 0,
    })
    if (answer === 1) {
      state.allowWindowClose = true
      state.desktop.exit(1, true)
    }
  } catch {
    // Without a dialog the program simply goes on.
  } finally {
    asking = false
  }
}

const traceOf = (error: unknown): string => (error instanceof Error ? (error.stack ?? error.message) : String(error))
