/*
 * Runs the window code against a shop with an in-memory desktop. The tests raise window events or
 * call channels, move a fake clock and then read loads, pushes, dialogs, settings and database
 * rows. Those that need the program's own window first swap it for the shop's simple one through a
 * helper. As time moves only when a test advances it, the amounts they advance by mirror the
 * delays in the window, recovery and quit code, and have to change together with them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { MemoryWindow } from '../../../desktop/memory/window'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'
import { deviceFingerprint, getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { safeWindowGeometry } from './geometry'
import { installQuitRules } from './quit'
import { createWindow, keepWindowInsideVisibleArea, showRunningProgram } from './window'

let shop: Shop
beforeEach(async () => {
  shop = await openShop({ login: julianaPin })
  // Comes after the shop is open, so that its asynchronous start still runs on the real clock.
  vi.useFakeTimers()
})
afterEach(() => shop.close())

/** The program's real window in place of the shop's simple one. */
async function mainWindow(): Promise<MemoryWindow> {
  createWindow()
  shop.window.destroy()
  // Moves the clock by nothing, but lets the promises and zero-delay timers of the first load run.
  await vi.advanceTimersByTimeAsync(0)
  return state.mainWindow as MemoryWindow
}

/**
 * Writes the row straight into the table, without the channels of the cash register. Somebody has
 * to be logged in, because the operator's id is read from the state.
 */
function openCash(): void {
  shop.db
    .prepare(
      `INSERT INTO cash_sessions (operator_id, operator_name, status, device_fingerprint, opened_at)
       VALUES (?, 'Juliana', 'open', ?, '2026-03-10T11:00:00.000Z')`,
    )
    .run(state.currentOperator!.id, deviceFingerprint())
}

// For the window half outside, the primary display shows 466 × 550 of it and the second 334 × 550,
// so the primary wins and x is held at 1366 − 800 = 566. For the display that is gone nothing
// overlaps, which also leads to the primary: x = 1366 − 900 = 466 and y = 728 − 600 = 128.
test.each([
  ['nothing saved', {}, { x: 0, y: 0, width: 1366, height: 728 }],
  ['a window half outside', { x: 900, y: -50, width: 800, height: 600 }, { x: 566, y: 0, width: 800, height: 600 }],
  ['the other display', { x: 1500, y: 10, width: 900, height: 600 }, { x: 1500, y: 10, width: 900, height: 600 }],
  [
    'a display that is gone',
    { x: 9000, y: 9000, width: 900, height: 600 },
    { x: 466, y: 128, width: 900, height: 600 },
  ],
  ['a size and no place', { width: 1000, height: 100 }, { x: 183, y: 94, width: 1000, height: 540 }],
  ['rubbish', { x: 'a', width: Number.NaN, height: null }, { x: 0, y: 0, width: 1366, height: 728 }],
])('puts the window where all of it is seen: %s', (_, saved, area) => {
  shop.desktop.changeDisplays([
    { primary: true, workArea: { x: 0, y: 0, width: 1366, height: 728 } },
    { primary: false, workArea: { x: 1366, y: 0, width: 1920, height: 1040 } },
  ])
  expect(safeWindowGeometry(saved)).toEqual({ ...area, minWidth: 720, minHeight: 540 })
})

test('remembers where the window was and follows a display that goes away', async () => {
  const window = await mainWindow()
  expect(window.state()).toMatchObject({ visible: true, maximised: true })
  // Has to leave the maximised state first: a maximised window is neither saved nor moved to
  // another place.
  window.change({ maximised: false, area: { x: 1100, y: 20, width: 800, height: 600 } })
  await vi.advanceTimersByTimeAsync(350)
  expect(JSON.parse(getSetting('window_bounds'))).toEqual({ x: 1100, y: 20, width: 800, height: 600 })

  shop.desktop.changeDisplays([{ primary: true, workArea: { x: 0, y: 0, width: 1024, height: 700 } }])
  // At x 1100 the window lies wholly outside the remaining 1024, so the primary display is used
  // and x becomes 1024 − 800 = 224. The y of 20 is within 700 − 600 = 100 and stays.
  keepWindowInsideVisibleArea()
  expect(window.state().area).toEqual({ x: 224, y: 20, width: 800, height: 600 })
})

test('a crashing page comes back at its route three times, then says so and can be left', async () => {
  openCash()
  setSetting('kiosk_default', '1')
  const window = await mainWindow()
  expect(window.state().kiosk).toBe(true)
  await shop.invoke('renderer:startup-ready')
  window.navigate('#/pdv')
  const loads = window.loads.length
  for (let crash = 1; crash <= 3; crash++) {
    window.happens('pageGone', 'crashed')
    // A second report of the same crash. It finds a recovery pending and is ignored, which is why
    // one crash adds one load.
    window.happens('loadFailed', { code: -6, text: 'ERR_FILE_NOT_FOUND', address: 'x' })
    await vi.advanceTimersByTimeAsync(800)
    expect(window.loads).toHaveLength(loads + crash)
    expect(window.address).toMatch(/index\.html#\/pdv$/)
  }
  // The page is back, so the open cash session still holds the window.
  expect(window.close()).toBe(false)

  // The fourth failure within the half minute exceeds the three reloads and leads to the failure
  // page. The tags in the reason show that it is escaped there.
  window.happens('pageGone', '<b>crashed</b>')
  await vi.advanceTimersByTimeAsync(800)
  const shown = decodeURIComponent(window.address)
  expect(shown).toContain('QuorvoOnline protegeu seus dados')
  expect(shown).toContain('&lt;b&gt;crashed')
  expect(window.state()).toMatchObject({ kiosk: false, visible: true })
  // The failure page lets the window close in spite of the open cash session, whose row stays open
  // in the database.
  expect(window.close()).toBe(true)
  expect(shop.db.prepare("SELECT COUNT(*) FROM cash_sessions WHERE status = 'open'").pluck().get()).toBe(1)
})

test('a page that never opened leaves a window that can be left, however often it is shown', async () => {
  setSetting('kiosk_default', '1')
  const load = vi.spyOn(MemoryWindow.prototype, 'load')
  // Four rejections use up the first load and the three reloads, 800 ms apart. The fifth call
  // loads the failure page and goes through.
  for (let tries = 0; tries < 4; tries++) load.mockRejectedValueOnce(new Error('ERR_FILE_NOT_FOUND'))
  const window = await mainWindow()
  await vi.advanceTimersByTimeAsync(4 * 800)
  expect(decodeURIComponent(window.address)).toContain('Falha ao carregar os arquivos locais: ERR_FILE_NOT_FOUND')
  showRunningProgram()
  // Passes the six-second fallback, which would otherwise reveal the window and lock it, as
  // kiosk_default is set.
  await vi.advanceTimersByTimeAsync(6000)
  expect([window.state().visible, window.state().kiosk, state.kioskLocked]).toEqual([true, false, false])
})

test.each([
  ['a hang that ends in time', 1, (window: MemoryWindow) => [window.happens('hung'), window.happens('responsive')]],
  [
    'a cancelled load',
    1,
    (window: MemoryWindow) => [window.happens('loadFailed', { code: -3, text: '', address: '' })],
  ],
  ['a hang that does not end', 2, (window: MemoryWindow) => [window.happens('hung')]],
])('%s leaves %i load(s)', async (_, loads, happen) => {
  const window = await mainWindow()
  await shop.invoke('renderer:startup-ready')
  happen(window)
  // Exactly the time a hang is given, and well below the 20 seconds of the startup watchdog, so a
  // second load can come only from the event under test.
  await vi.advanceTimersByTimeAsync(8000)
  expect(window.loads).toHaveLength(loads)
})

test('a page that loads and never says that it stands is loaded again; one that stood for long starts anew', async () => {
  const window = await mainWindow()
  // 20,000 ms until the watchdog gives up on the silent page, and 800 ms until the reload.
  await vi.advanceTimersByTimeAsync(20_800)
  expect(window.loads).toHaveLength(2)
  // Six crashes are twice what is allowed in a row, but 30 seconds of standing before each one set
  // the count back to 0.
  for (let crash = 0; crash < 6; crash++) {
    // A load clears the earlier confirmation. Without a new one the watchdog would reload the page
    // during the 30 seconds below.
    await shop.invoke('renderer:startup-ready')
    await vi.advanceTimersByTimeAsync(30_000)
    window.happens('pageGone', 'crashed')
    await vi.advanceTimersByTimeAsync(800)
  }
  expect(window.address).toMatch(/index\.html$/)
})

test('without a screen the page waits for whoever opens it', async () => {
  const window = await mainWindow()
  // The watchdog acts only on a visible window, so five minutes of silence neither reload the page
  // nor end in the failure page, which would have set allowWindowClose.
  vi.spyOn(window, 'state').mockReturnValue({ ...window.state(), visible: false })
  await vi.advanceTimersByTimeAsync(5 * 60_000)
  expect([window.loads.length, state.allowWindowClose]).toEqual([1, false])
})

test('an open cash session keeps the window and the program, whoever asks', async () => {
  const window = await mainWindow()
  installQuitRules()
  openCash()
  expect(window.close()).toBe(false)
  expect(shop.desktop.dialogs.at(-1)).toMatchObject({ options: { title: 'Caixa aberto' } })
  shop.desktop.quit()
  await expect(shop.invoke('app:quit')).rejects.toThrow('Feche o caixa antes de sair do QuorvoOnline.')
  // Two pushes for three attempts: the page's own request is answered with an error and pushes
  // nothing.
  expect(window.pushes).toEqual([
    { channel: 'cash:close-required', payload: { message: 'Feche o caixa antes de sair do QuorvoOnline.' } },
    { channel: 'cash:close-required', payload: { message: 'Feche o caixa antes de encerrar.' } },
  ])
  expect(shop.desktop.ended).toBeNull()

  // The system asks, and the person changes their mind.
  window.happens('sessionAsked')
  // The permission given by the system's question runs out after these 30 seconds, and the cash
  // session holds the window again.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(window.close()).toBe(false)
  shop.desktop.endSession()
  expect(window.close()).toBe(true)
  expect(shop.desktop.ended).toEqual({ code: 0, startAgain: false })
})

test('leaving with the cash closed ends the operator’s session', async () => {
  await mainWindow()
  installQuitRules()
  expect(await shop.invoke('app:quit')).toEqual({ ok: true, updating: false })
  // Still running: the end waits 120 ms so that the page gets its answer first.
  expect(shop.desktop.ended).toBeNull()
  await vi.advanceTimersByTimeAsync(120)
  expect(shop.desktop.ended).toEqual({ code: 0, startAgain: false })
  expect(shop.db.prepare('SELECT ended_at FROM operator_sessions').pluck().get()).toBeTruthy()
})

test('the locked till opens only to an owner or administrator', async () => {
  const window = await mainWindow()
  expect(await shop.invoke('window:kiosk-lock')).toEqual({ enabled: true, fullScreen: true, kiosk: true, strict: true })
  expect(window.close()).toBe(false)
  expect(window.pushes.at(-1)?.channel).toBe('kiosk:blocked')
  await expect(shop.invoke('app:quit')).rejects.toThrow('Libere o modo caixa')
  const stays = [
    { key: 'F4', alt: true },
    { key: 'R', control: true },
    { key: 'x', meta: true },
  ]
  expect(stays.map(key => window.press(key))).toEqual([false, false, false])
  // F11 is the way to the question for the PIN; the others are printed on the till's own buttons.
  const [cash, product] = [
    { key: 'C', control: true, shift: true },
    { key: 'N', control: true, alt: true },
  ]
  const used = [{ key: 'F4' }, { key: 'F11' }, { key: 'F12' }, cash, product]
  // A key press gives false when it was swallowed, so an empty list means that all five reached
  // the page.
  expect(used.filter(key => !window.press(key))).toEqual([])

  for (const pin of [julianaPin, '', `${ritaPin} `])
    await expect(shop.invoke('window:kiosk-unlock', { pin })).rejects.toThrow('PIN administrativo inválido.')
  expect(await shop.invoke('window:kiosk-unlock', { pin: ritaPin })).toEqual({ enabled: false })
  expect(window.press({ key: 'F4', alt: true })).toBe(true)
  // The unlocking is noted under the owner of the PIN, not the operator at the till, and the three
  // refused PINs leave no row.
  expect(shop.db.prepare('SELECT user_id, action FROM audit_logs ORDER BY id').raw().all()).toEqual([
    [2, 'kiosk.locked'],
    [1, 'kiosk.unlocked'],
  ])
})

test('a second start shows the window that is there, or the one that is coming', async () => {
  state.mainWindow = null
  // With no window yet the wish is kept in the module, and the first load of the next window uses
  // it up.
  showRunningProgram()
  const window = await mainWindow()
  window.change({ visible: false, minimised: true })
  showRunningProgram()
  expect(window.state()).toMatchObject({ visible: true, minimised: false })
})
