/*
 * Throws away the current sale, or cancels the table's order, after a PIN has been authorized. The
 * window supplies the explanation and hands the PIN to clearSaleWithAuthorization, which asks for
 * permission, cancels the table if there is one, resets the tab and only then reports success.
 */
import { checkoutFigures } from '../../../pos/figures'
import { resetSaleTab } from '../../../pos/reset-tab'
import { pos, usePos } from '../../../pos/state'
import { cancelTable } from '../../../pos/tabs'
import { closeWindow } from '../../../pos/windows'
import { rendererApi } from '../../../shell/client'
import { PinAuthorizationDialog } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../../shell/kit/notices/notify'
import { paidPartsToGiveBack } from '../../charge/give-back'

/** An owner or administrator allows that the sale on the screen is thrown away; the other tabs keep theirs. */
export async function clearSaleWithAuthorization({ pin }: { pin: string }): Promise<void> {
  // Taken once before the first await, so the reset later hits the tab for which the PIN was
  // given, even if another has become active meanwhile.
  const { activeTabId, draft, paymentRows } = pos()
  const { tableId } = draft
  // Worked out before the reset, while the paid rows are at hand, for the message at the end.
  const back = paidPartsToGiveBack(paymentRows)
  const total = checkoutFigures(pos()).checkoutTotal
  // A rejected call throws here, before anything is cancelled or reset.
  await rendererApi.invoke('pos:clear-sale-authorize', { pin, itemCount: draft.cart.length, total })
  const reason = 'Comanda cancelada com autorização no frente de caixa'
  // If the table could not be cancelled, the window closes but the sale stays in its tab.
  if (tableId && !(await cancelTable(draft, reason))) return closeWindow()
  resetSaleTab(activeTabId)
  closeWindow()
  const done = tableId
    ? 'Comanda cancelada, cliente removido e nome padrão restaurado.'
    : 'Venda atual limpa com autorização administrativa. As outras abas continuam salvas.'
  if (back) notify(`${done} ${back}`, 'warning', 15_000)
  else notify(done, 'warning')
}

export function ClearSaleWindow() {
  const { cart, tableId, tableName } = usePos(state => state.draft)
  const back = paidPartsToGiveBack(usePos(state => state.paymentRows))
  return (
    <PinAuthorizationDialog
      danger
      title={tableId ? 'Cancelar e liberar comanda' : 'Limpar venda atual'}
      description={
        (back && `${back} `) +
        (tableId
          ? `A comanda ${tableName || tableId} será cancelada, os itens serão arquivados e o nome do cliente será removido. A identificação padrão da comanda volta automaticamente.`
          : `Serão removidos ${cart.length} item(ns), cliente, desconto e dados fiscais somente desta aba. As outras vendas continuam salvas.`)
      }
      confirmLabel={tableId ? 'Cancelar e liberar comanda' : 'Limpar venda agora'}
      onConfirm={clearSaleWithAuthorization}
      onClose={closeWindow}
    />
  )
}
