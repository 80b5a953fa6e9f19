import { withFullStop } from '../../error-message'
import { notify } from '../../kit/notices/notify'
import { firePageEvent } from '../../page-events'
import { usePush } from './use-push'

/** Turns what the main process tells into events that any screen can hear. */
export function usePushBridge(): void {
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
  usePush('printer:background-state', print => {
    const sale = print?.saleNumber || print?.saleId
    if (print?.status === 'printed')
      notify(
        `Cupom da venda ${sale} enviado para ${print.result?.printerName || print.printerName || 'impressora padrão'}.`,
      )
    if (print?.status === 'error')
      notify(
        `Venda ${sale} salva, mas a impressão em segundo plano falhou: ${withFullStop(print.error || 'verifique a impressora')} Use Reimprimir em Vendas.`,
        'error',
      )
  })
  usePush('kiosk:blocked', ({ message }) => notify(message, 'warning'))
  usePush('maintenance:activated', () => location.reload())
  usePush('maintenance:ended', () => location.reload())
}
