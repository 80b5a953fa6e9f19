import { showPageToast } from '../polish/page-toast'
import { rawFailure } from '../polish/polish-page'

const textOf = (failure: unknown): string =>
  String((failure as { message?: unknown } | null | undefined)?.message ?? failure ?? '')

/** Failures on the road to the main process that no screen caught. A screen's own failures stay where they are. */
export function tellCommunicationFailures(): void {
  window.addEventListener('unhandledrejection', ({ reason }) => {
    if (!rawFailure.test(textOf(reason))) return
    console.error('[QuorvoOnline falha não tratada]', reason)
    showPageToast('A comunicação falhou, mas a tela e os dados foram preservados. Tente novamente.', 'error')
  })
  window.addEventListener('error', event => {
    if (!rawFailure.test(textOf(event.error ?? event.message))) return
    console.error('[QuorvoOnline erro de interface]', event.error ?? event.message)
    showPageToast('Ocorreu uma falha de comunicação. A tela continuará disponível.', 'error')
  })
}
