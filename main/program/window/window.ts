/*
 * Opens the main window and ties its events to the rules for closing, locking, placing and
 * recovering. Every load gets a number and a watchdog; crashes, hangs, failed loads and a page
 * that stays silent all go to one recovery, which loads again or ends in the failure page. From
 * then on the page's events are ignored. This state lives in the closure of createWindow, one set
 * per window, while the page's confirmation and a postponed reveal belong to the module.
 */
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { storedRecord } from '../../../common/json'
import { escapeHtml } from '../../../common/text'
import type { Window } from '../../../desktop/types'
import { stopForGood } from '../../frame/closing'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { developmentPage, page, rendererTrustOptions, trustedRendererUrl } from '../../frame/trusted-page'
import { identifyPlayer } from '../../support/tutorials/player'
import { bridgeScript } from './bridge'
import { safeWindowGeometry } from './geometry'
import { applyKioskMode, leavesKiosk } from './kiosk'
import { mayCloseWindow } from './quit'
import { createRendererRecovery } from './renderer-recovery'

/** The page said since its last load that it stands. */
let pageStarted = false
/** Somebody started the program again before there was a window to show them. */
let revealWhenLoaded = false

/**
 * The page has to say this after every load, because loading clears the flag. A visible window
 * without it after 20 seconds is handed to the recovery.
 */
export function confirmPageStart(): { ok: true } {
  pageStarted = true
  return { ok: true }
}

/** Whether there is somebody to ask something. */
export const hasPageStarted = (): boolean => pageStarted

/** The answer to a second start: the window that is already there. */
export function showRunningProgram(): void {
  if (state.mainWindow && !state.mainWindow.destroyed()) bringToFront(state.mainWindow)
  else revealWhenLoaded = true
}

function bringToFront(window: Window): void {
  window.show()
  if (process.platform === 'win32') window.flash()
}

export function createWindow(): void {
  const { minWidth, minHeight, ...area } = safeWindowGeometry(storedRecord(getSetting('window_bounds')))
  const icon = windowIcon()
  const window = state.desktop.open({
    area,
    minimum: { width: minWidth, height: minHeight },
    title: 'QuorvoOnline — PDV e gestão do seu comércio',
    icon,
    show: false,
    bridge: bridgeScript,
    mayNavigate: address => trustedRendererUrl(address, rendererTrustOptions()),
    onNewWindow: address => {
      // Any other address is dropped silently; a new window is not opened in either case.
      if (/^https:\/\//i.test(address))
        state.desktop.openAddress(address).catch(error => appendRuntimeLog(`Link externo: ${messageOf(error)}`))
    },
  })
  state.mainWindow = window
  identifyPlayer(window)
  // Values left by an earlier window must not count for this one: with allowWindowClose still
  // true, closing would skip the check for an open cash session. If the till is to be locked, the
  // reveal does it.
  state.kioskLocked = false
  state.allowWindowClose = false

  let failed = false
  // Number of the latest load. The watchdog and the rejection of an earlier load compare theirs
  // with it and do nothing when they come late.
  let generation = 0
  // The hash of the last navigation, with its '#', so that a reload returns to the same screen.
  let route = ''
  let watchdog: NodeJS.Timeout | undefined
  let boundsTimer: NodeJS.Timeout | undefined
  // True as well once the failure page is chosen: its own events must not start another recovery
  // or lock the window again.
  const gone = () => failed || window.destroyed()

  const recovery = createRendererRecovery({
    reload: load,
    fail: showFailure,
    enabled: () => getSetting('crash_recovery_enabled') === '1',
    log: reason => appendRuntimeLog(`Recuperação da interface: ${reason}`),
  })

  function load(): void {
    if (gone()) return
    const mine = ++generation
    pageStarted = false
    clearTimeout(watchdog)
    watchdog = setTimeout(() => {
      // Where there is no screen, the page waits for as long as it takes somebody to open it in a browser.
      if (!gone() && mine === generation && !pageStarted && window.state().visible)
        recovery.request('A interface local não confirmou a inicialização.')
    }, 20_000)

    const address = developmentPage()
    window
      .load(address ? { address: address + route } : { file: page.entryFile, fragment: route.slice(1) })
      .catch(error => {
        if (gone() || mine !== generation) return
        // The name may stand in the error's code or in its message, so both are searched. A
        // cancelled load is no failure and uses up no attempt.
        if (/ERR_ABORTED/.test(`${(error as { code?: unknown }).code} ${messageOf(error)}`))
          appendRuntimeLog('Carregamento da interface cancelado; aguardando a navegação atual.')
        else recovery.request(`Falha ao carregar os arquivos locais: ${messageOf(error)}`)
      })
  }

  /** The end of the road for this window. Nobody can sell or close a cash session in it, so it can always be left. */
  function showFailure(reason: string): void {
    if (gone()) return
    // Set before the failure page is loaded, so that the events of that page already find the
    // window given up.
    failed = true
    generation++
    clearTimeout(watchdog)
    recovery.dispose()
    appendRuntimeLog(`Falha definitiva da interface: ${reason}`)
    applyKioskMode(false)
    state.allowWindowClose = true
    const address = `data:text/html;charset=utf-8,${encodeURIComponent(failurePage(reason, icon))}`
    window.load({ address }).catch(error => appendRuntimeLog(`Página de falha: ${messageOf(error)}`))
    window.show()
  }

  window.on('closed', () => {
    recovery.dispose()
    clearTimeout(watchdog)
    clearTimeout(boundsTimer)
    // Declared further down, which holds as long as the window does not close before createWindow
    // has got there.
    clearTimeout(fallback)
  })
  window.on('close', refuse => {
    if (!mayCloseWindow(window)) refuse()
  })
  window.on('key', (key, swallow) => {
    if (state.kioskLocked && leavesKiosk(key)) swallow()
  })
  window.on('moved', () => {
    // Maximised, minimised and locked windows have no place worth keeping. The timer below starts
    // anew with each move, so a drag is stored once, 350 ms after it ends.
    if (!restsFreely(window)) return
    clearTimeout(boundsTimer)
    boundsTimer = setTimeout(() => saveBounds(window), 350)
  })
  window.on('navigated', address => {
    if (!failed) route = hashOf(address)
  })

  window.on('loadFailed', ({ code, text, address }) => {
    // -3 is the code of a cancelled load, left out here for the same reason as in the catch of the
    // load.
    if (!gone() && code !== -3) recovery.request(`${text} (${code}) em ${address}`)
  })
  window.on('pageGone', reason => {
    if (!gone()) recovery.request(`Processo da interface encerrado: ${reason}`)
  })
  window.on('hung', () => {
    // Sent when the hang begins: the second argument makes the recovery wait the 8 seconds that
    // the text speaks of, and a responsive event within them calls it off.
    if (!gone()) recovery.request('A interface permaneceu sem responder por 8 segundos.', true)
  })
  window.on('responsive', () => recovery.responsive())

  // The page of the last failure is shown as it is: locked into it, nobody could get out.
  window.on('ready', () => {
    if (!gone()) reveal(window, 'ready-to-show')
  })
  window.on('loaded', () => {
    if (gone()) return
    recovery.loaded()
    reveal(window, 'did-finish-load')
    // After the reveal, which maximises or locks the window before it is brought to the front.
    if (revealWhenLoaded) bringToFront(window)
    revealWhenLoaded = false
  })
  // For a page that has reported neither ready nor loaded: the window appears after six seconds
  // all the same, and only a visible one is watched by the watchdog.
  const fallback = setTimeout(() => {
    if (!gone() && !window.state().visible) reveal(window, 'fallback-6s')
  }, 6000)

  followSystemSession(window)
  // Comes last, when all listeners are in place for the events of the first load.
  load()
}

/**
 * Windows that were shown once. A reload reveals the window again, and without this memory it
 * would maximise one that the person had made smaller. Weak, so that a closed window is not kept
 * in memory.
 */
const revealed = new WeakSet<Window>()

function reveal(window: Window, reason: string): void {
  const kiosk = getSetting('kiosk_default') === '1'
  if (!revealed.has(window)) {
    revealed.add(window)
    appendRuntimeLog(`Janela principal exibida por ${reason}.`)
    if (!kiosk) window.maximise()
  }
  window.show()
  // Runs after reloads too, so with kiosk_default set a till that was opened by PIN is locked
  // again when its page is loaded anew.
  if (kiosk && !state.kioskLocked) applyKioskMode(true)
}

/**
 * The system only asks before it ends the session, and says nothing when the person changes their mind. So its question
 * opens the way for a moment; the end itself opens it for good. An open cash session waits in the database.
 */
function followSystemSession(window: Window): void {
  let changedMind: NodeJS.Timeout | undefined
  const letGo = (on: boolean) => {
    state.systemSessionEnding = on
    state.allowWindowClose = on
  }
  window.on('sessionAsked', () => {
    // An open way without a running timer was opened by something else, such as the failure page,
    // and the timer must not close it after 30 seconds. With a timer running, a repeated question
    // starts the 30 seconds again.
    if (state.allowWindowClose && !changedMind) return
    appendRuntimeLog('Windows solicitou encerramento: sessão do caixa preservada para recuperação.')
    letGo(true)
    clearTimeout(changedMind)
    changedMind = setTimeout(() => {
      changedMind = undefined
      letGo(false)
    }, 30_000)
  })
  window.on('sessionEnds', () => {
    // Otherwise the timer of the question could take the permission back while the session ends.
    clearTimeout(changedMind)
    letGo(true)
    stopForGood()
  })
}

const restsFreely = (window: Window): boolean => {
  if (state.kioskLocked || window.destroyed()) return false
  const { maximised, minimised } = window.state()
  return !maximised && !minimised
}

function saveBounds(window: Window): void {
  try {
    // Checked again because the window may have been maximised, locked or closed during the 350
    // ms.
    if (restsFreely(window)) setSetting('window_bounds', JSON.stringify(window.state().area))
  } catch {
    // The last good place stays.
  }
}

/** A display was unplugged or changed its size: the window follows onto what is left. */
export function keepWindowInsideVisibleArea(): void {
  const window = state.mainWindow
  if (!window || window.destroyed() || state.kioskLocked) return
  const { area, maximised, fullScreen } = window.state()
  if (maximised || fullScreen) return
  const { minWidth, minHeight, ...safe } = safeWindowGeometry(area)
  // A change of displays that does not touch this window leaves it unmoved.
  if (safe.x !== area.x || safe.y !== area.y || safe.width !== area.width || safe.height !== area.height)
    window.place(safe, { width: minWidth, height: minHeight })
}

function hashOf(address: string): string {
  const at = address.indexOf('#')
  return at < 0 ? '' : address.slice(at)
}

function windowIcon(): string | undefined {
  const windows = process.platform === 'win32'
  const resources = state.desktop.folder('resources')
  const build = dirname(dirname(page.entryFile))
  const candidates = [
    windows && join(resources, 'app-icon.ico'),
    join(resources, 'app-icon.png'),
    windows && join(build, 'icon.ico'),
    join(build, 'icon.png'),
    join(dirname(page.entryFile), 'icon.png'),
  ]
  // The first file that exists wins, so on Windows an .ico goes before the .png of the same
  // folder. Elsewhere the .ico entries are false and are skipped.
  return candidates.find((file): file is string => !!file && existsSync(file))
}

/** Needs no file of the interface: those may be what is broken. */
function failurePage(reason: string, icon: string | undefined): string {
  // Embedded in the page itself, which is loaded from a data address. An .ico gives no picture.
  const picture = icon?.endsWith('.png')
    ? `<img alt="" width="72" height="72" src="data:image/png;base64,${readFileSync(icon).toString('base64')}">`
    : ''
  return `<!doctype html><html lang="pt-BR"><meta charset="utf-8"><meta name="google" content="notranslate"><title>QuorvoOnline</title>
<style>
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: #f4f7f5; color: #14231c;
    font: 18px/1.5 "Segoe UI", system-ui, sans-serif }
  main { max-width: 640px; padding: 40px; background: #fff; border-radius: 16px; box-shadow: 0 8px 40px #14231c1f }
  h1 { font-size: 28px; margin: 16px 0 }
  pre { white-space: pre-wrap; overflow-wrap: anywhere; padding: 16px; border-radius: 8px; background: #f4f7f5; font-size: 14px }
</style>
<main>${picture}<h1>QuorvoOnline protegeu seus dados</h1>
<p>A interface tentou se recuperar automaticamente três vezes. Feche e abra o aplicativo. O caixa aberto e a última tela permanecem gravados no banco local.</p>
<pre>${escapeHtml(reason || 'Falha desconhecida')}</pre></main></html>`
}
