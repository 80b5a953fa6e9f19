import { withFullStop } from '../../error-message'
import { notify } from '../../kit/notices/notify'
import { firePageEvent } from '../../page-events'
import { usePush } from './use-push'

/** Turns what the main process tells into events that any screen can hear. What failed behind the till stays to be read. */
export function usePushBridge(onFailure: (message: string) => void): void {
  usePush('catalog:updated', change => {
    firePageEvent('quorvo:products-changed', change)
    firePageEvent('quorvo:sync-complete', change)
  })
  usePush('sync:data-updated', change => {
    firePageEvent('quorvo:sync-complete', change)
    const scopes = Array.isArray(change?.scopes) ? change.scopes : []
    if (['tables', 'orders', 'restaurant'].some(scope => scopes.includes(scope)))
      firePageEvent('quorvo:tables-changed', change)
  })
  usePush('settings:host-managed-changed', change => {
    firePageEvent('quorvo:settings-changed', change)
    const { pdv_shortcuts_json: shortcuts, pdv_quick_actions_json: quickActions } = change?.settings ?? {}
    if (shortcuts !== undefined || quickActions !== undefined)
      firePageEvent('quorvo:shortcuts-changed', { shortcuts, quickActions })
    firePageEvent('quorvo:sync-complete', change)
  })
  // How a receipt is getting on stands in the head of the screen. Here it would only take the place of a message, such as
  // the one that a sale was stored for another sum than the customer paid.
  usePush('printer:background-state', print => {
    if (print?.status !== 'error') return
    const reason = withFullStop(print.error || 'verifique a impressora')
    onFailure(
      `Venda ${print.saleNumber || print.saleId} salva, mas a impressão em segundo plano falhou: ${reason} Use Reimprimir em Vendas.`,
    )
  })
  usePush('kiosk:blocked', ({ message }) => notify(message, 'warning'))
  usePush('maintenance:activated', () => location.reload())
  usePush('maintenance:ended', () => location.reload())
}
