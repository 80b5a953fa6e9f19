/*
 * Connects the internal consumption dialog to the till: it receives the cart and customer of the
 * current draft, and once it reports success the tab is reset, the window closed and the change of
 * products announced.
 */
import { useState } from 'react'
import type { Consumption } from '../../../../common/finance/consumption'
import { InternalConsumptionDialog } from '../../../finance/consumption/InternalConsumptionDialog'
import { resetSaleTab } from '../../../pos/reset-tab'
import { pos, setPos, usePos } from '../../../pos/state'
import { closeWindow } from '../../../pos/windows'
import { notify } from '../../../shell/kit/notices/notify'
import { firePageEvent } from '../../../shell/page-events'
import { clearedCheckout } from '../../sale/receiving'

/** The goods on the screen are used up instead of sold. A table or an order that they came from stays open. */
export function ConsumptionWindow() {
  const { cart, customer } = usePos(state => state.draft)
  // The initializer runs only on mount, which pins the tab whose goods are being recorded.
  const [activeTabId] = useState(() => pos().activeTabId)

  function onDone({ reference }: Consumption) {
    // These fields are cleared only if that tab is still active; otherwise they would be wiped for
    // another sale.
    if (pos().activeTabId === activeTabId) setPos({ ...clearedCheckout, returnableDepositMode: '' })
    resetSaleTab(activeTabId)
    closeWindow()
    firePageEvent('quorvo:products-changed', { source: 'internal-consumption' })
    notify(`${reference || 'Consumo'} registrado. Estoque e relatório atualizados.`)
  }

  return <InternalConsumptionDialog cart={cart} customer={customer} onClose={closeWindow} onDone={onDone} />
}
