import { MAX_SALE_TABS } from '../../../pos/drafts'
import { isCustomerCredit } from '../../../pos/figures'
import { pos, setPos } from '../../../pos/state'
import { currentTabs, isEmptyTab, openNewSaleTab, switchSaleTab } from '../../../pos/tabs'
import type { ParkedCharge, PendingCharge } from '../../../pos/types'
import { closeWindow } from '../../../pos/windows'
import { notify } from '../../../shell/kit/notices/notify'
import { buildSalePayload } from '../../sale/payload'
import { clearedCheckout } from '../../sale/receiving'
import { paymentMethodForRow, paymentProviderLabel } from '../methods'
import { setCharges } from '../state'

/** More customers than this do not pay in the background at once. */
const MAX_PARKED_CHARGES = 12

const parkId = () => `pix-wait-${Date.now()}-${Math.random().toString(36).slice(2, 7).padEnd(5, '0')}`

/** The charge with everything that finishing its sale needs, wherever the screen is by then. */
export function parkedRecord(charge: PendingCharge): ParkedCharge {
  const context = buildSalePayload()
  return {
    ...charge,
    id: parkId(),
    tabId: context.tabId,
    tabNumber: context.tabNumber,
    tabLabel: context.tabLabel || 'Venda com Pix',
    status: 'waiting',
    agreement: pos().agreement,
    parkedAt: new Date().toISOString(),
    context: { ...context, parked: true },
  }
}

/** The customer's credit is reserved already, so that nothing but the charge is left to be paid. */
const isRest = ({ payments }: PendingCharge) => payments.filter(row => !isCustomerCredit(row)).length === 1

/** Whether the waiting charge may go on in the background. */
export const canPark = (charge: PendingCharge): boolean =>
  ['pix', 'pix-manual'].includes(charge.type) && !charge.approved && !charge.tablePartial && isRest(charge)

const freeTab = () => currentTabs().find(tab => tab.id !== pos().activeTabId && isEmptyTab(tab))

function parkRefusal(charge: PendingCharge): string {
  const { parkedCharges, activeTabId, tabs } = pos()
  if (charge.tablePartial) return 'Conclua ou troque o pagamento parcial antes de sair. A comanda não será fechada.'
  if (!isRest(charge))
    return 'Para abrir outra venda enquanto o Pix aguarda, use somente o PIX nesta venda. Pagamentos divididos precisam ser concluídos na tela atual.'
  if (parkedCharges.filter(({ tabId }) => tabId !== activeTabId).length >= MAX_PARKED_CHARGES)
    return `Já há ${MAX_PARKED_CHARGES} vendas aguardando PIX. Conclua ou cancele uma delas antes de deixar outra em espera.`
  if (!freeTab() && tabs.length >= MAX_SALE_TABS)
    return `O limite de ${MAX_SALE_TABS} atendimentos foi atingido. Conclua ou descarte uma aba antes de continuar.`
  return ''
}

/** The customer pays in their own time: the charge goes on in the background, and the till is free for the next sale. */
export function parkCurrentPix(): void {
  const { paying } = pos()
  if (paying.at !== 'waiting' || !['pix', 'pix-manual'].includes(paying.charge.type)) return
  const { charge } = paying
  const refusal = parkRefusal(charge)
  if (refusal) {
    notify(refusal, 'warning')
    return
  }
  const record = parkedRecord(charge)
  const label = paymentProviderLabel(paymentMethodForRow(charge.payments[charge.index]))
  closeWindow()
  setCharges({ shownId: '' })
  // In one step: at no moment is the payment neither here nor there.
  setPos(({ parkedCharges }) => ({
    ...clearedCheckout,
    parkedCharges: [...parkedCharges.filter(({ tabId }) => tabId !== record.tabId), record],
  }))
  openFreeTab()
  notify(`${label} ficou aguardando no canto. Uma nova venda foi aberta.`)
}

/** An empty tab in front, so that the next sale can begin. */
export function openFreeTab(): void {
  const free = freeTab()
  if (free) switchSaleTab(free.id)
  else openNewSaleTab()
}
