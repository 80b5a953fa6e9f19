/*
 * Carries out the page's small requests to the computer: keyboard focus, links, clipboard, signs
 * of activity and error reports. What the page sends is taken as unknown and turned into text
 * before use, and a missing payload counts as an empty one.
 */
import { assertCurrentOperatorOwnerAdmin } from '../../access/rights'
import { interactionPerformance } from '../../frame/performance'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'

/** The page asks for the keyboard when somebody presses on a field and another program holds it. */
export function restoreInputFocus(): boolean {
  const window = state.mainWindow
  if (!window || window.destroyed()) return false
  const { visible, minimised } = window.state()
  // Focus is given only to a window that somebody can see; false tells the page that nothing was
  // done.
  if (!visible || minimised) return false
  window.focusPage()
  return true
}

export function noteActivity(): true {
  interactionPerformance.touch()
  return true
}

export function performanceSummary() {
  assertCurrentOperatorOwnerAdmin('consultar o desempenho')
  return interactionPerformance.snapshot()
}

export async function openExternal({ url }: { url?: string } = {}): Promise<{ ok: true }> {
  const address = String(url ?? '').trim()
  if (!/^(https?:\/\/|tel:|mailto:)/i.test(address)) throw new Error('Link externo inválido.')
  await state.desktop.openAddress(address)
  return { ok: true }
}

export function writeClipboard({ text }: { text?: unknown } = {}): { ok: true } {
  state.desktop.copyText(String(text || ''))
  return { ok: true }
}

type PageError = { route?: unknown; message?: unknown; stack?: unknown; componentStack?: unknown }

export function reportPageError({ route, message, stack, componentStack }: PageError = {}): { ok: true } {
  // Folds line breaks and runs of spaces, so a whole stack stays on one line of the log: 'a\n  b'
  // becomes 'a b'. The cut comes after the folding, and a blank value gives the substitute text.
  const line = (value: unknown, length: number, absent: string) =>
    String(value ?? '')
      .replace(/\s+/g, ' ')
      .trim()
      .slice(0, length) || absent
  appendRuntimeLog(
    `Renderer: rota=${line(route, 180, 'desconhecida')}; mensagem=${line(message, 900, 'sem mensagem')}; ` +
      `stack=${line(stack, 2200, 'sem stack')}; componente=${line(componentStack, 1200, 'sem componente')}`,
  )
  return { ok: true }
}
