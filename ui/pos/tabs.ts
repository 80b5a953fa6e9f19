import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { notify } from '../shell/kit/notices/notify'
import { firePageEvent } from '../shell/page-events'
import { store } from '../shell/stored'
import { checkoutPort } from './checkout-port'
import { createSaleTab, MAX_SALE_TABS, normalizeSaleDraft, normalizeSaleTabs, saleTabLabel } from './drafts'
import { focusSearch } from './focus-search'
import { isPaying } from './payments/paying'
import { refreshCart } from './products'
import { forgetRequestId } from './request-ids'
import { noCheckout, type PosState, pos, setPos, usePos } from './state'
import { storedLine } from './stored-line'
import type { ParkedCharge, SaleDraft, SaleTab } from './types'

const scoped = (name: string) => {
  const { companyScope, operator } = pos()
  // A technician stands in the owner's place, and leaves the owner's sales alone.
  const owner = operator?.maintenance ? operator.username : operator?.id
  return `quorvoonline:${name}:v1:${companyScope}:${owner ?? 'default'}`
}

export const saleTabsKey = (): string => scoped('pdv-tabs')
/** An operator's own payments, which an earlier version kept apart from the others'. */
export const pendingChargesKey = (): string => scoped('pdv-pending-payments')

/** The tabs as they are now: the active one with the sale that is on the screen. */
export function currentTabs({ tabs, activeTabId, draft, source }: PosState = pos()): SaleTab[] {
  return tabs.map(tab => {
    if (tab.id !== activeTabId) return tab
    const current = { ...tab, draft, source }
    return { ...current, label: saleTabLabel(current) }
  })
}

/** What the sale on the screen is called. */
export function activeTabLabel({ tabs, activeTabId, draft }: PosState): string {
  const tab = tabs.find(({ id }) => id === activeTabId)
  return tab ? saleTabLabel({ ...tab, draft }) : 'Venda'
}

/** A tab that is not on the screen does not change, so its text is made once. */
const texts = new WeakMap<SaleTab, string>()

function textOf(tab: SaleTab): string {
  const known = texts.get(tab)
  if (known) return known
  const text = JSON.stringify({ ...tab, draft: { ...tab.draft, cart: tab.draft.cart.map(storedLine) } })
  texts.set(tab, text)
  return text
}

let refused = false

/** Writes all tabs to the page's storage. A full storage stops nobody from selling, but they know of it. */
export function saveSaleTabs(): void {
  clearTimeout(saving)
  saving = undefined
  const { activeTabId } = pos()
  const tabs = currentTabs().map(textOf).join(',')
  try {
    localStorage.setItem(
      saleTabsKey(),
      `{"tabs":[${tabs}],"activeId":${JSON.stringify(activeTabId)},"updatedAt":${JSON.stringify(new Date().toISOString())}}`,
    )
    refused = false
  } catch {
    if (!refused) notify('As vendas abertas não cabem mais na memória deste caixa. Conclua-as antes de sair.', 'error')
    refused = true
  }
}

let saving: ReturnType<typeof setTimeout> | undefined

/**
 * Keeps the stored tabs as they are on the screen: right after the frame that shows a change, so that a page that
 * crashes loses no item. The answer ends it.
 */
export function keepTabsStored(): () => void {
  const stop = usePos.subscribe((now, before) => {
    const fields = ['draft', 'source', 'tabs', 'activeTabId'] as const
    const changed = fields.some(field => now[field] !== before[field])
    if (changed && saving === undefined) saving = setTimeout(saveSaleTabs, 30)
  })
  const leave = () => saving !== undefined && saveSaleTabs()
  const hide = () => document.visibilityState === 'hidden' && leave()
  window.addEventListener('pagehide', leave)
  document.addEventListener('visibilitychange', hide)
  return () => {
    stop()
    leave()
    window.removeEventListener('pagehide', leave)
    document.removeEventListener('visibilitychange', hide)
  }
}

function readTabs(key = saleTabsKey()): { tabs: SaleTab[]; activeId: string } {
  try {
    const stored = JSON.parse(localStorage.getItem(key) || '{}')
    const tabs = (Array.isArray(stored.tabs) ? stored.tabs : [])
      .filter((tab: SaleTab | null) => tab?.id)
      .map((tab: SaleTab) => ({ ...createSaleTab(1), ...tab, draft: normalizeSaleDraft(tab.draft) }))
    return { tabs: normalizeSaleTabs(tabs), activeId: String(stored.activeId ?? '') }
  } catch {
    return { tabs: [], activeId: '' }
  }
}

/** An operator's own sales, as they were left. */
export function openStoredTabs(): void {
  const { tabs, activeId } = readTabs()
  if (!tabs.length) tabs.push(createSaleTab(1))
  const active = tabs.find(tab => tab.id === activeId) ?? tabs[0]!
  setPos({ tabs, activeTabId: active.id })
  applySaleDraft(active.draft, active.source)
  // What the till holds already need not be looked up; the rest follows with the catalog.
  refreshCart()
}

/** Sales that wait to be paid stay with the till: their tabs leave whoever began them, by the key of that person's tabs. */
export function takeOverTabs(ids: readonly string[], from: string): void {
  const { tabs: theirs, activeId } = readTabs(from)
  const waits = ({ id }: SaleTab) => ids.includes(id)
  const mine = currentTabs()
  const taken = theirs.filter(tab => waits(tab) && !mine.some(({ id }) => id === tab.id))
  if (from === saleTabsKey() || !theirs.some(waits)) return
  setPos({ tabs: normalizeSaleTabs([...mine, ...taken]) })
  saveSaleTabs()
  store(from, { tabs: theirs.filter(tab => !waits(tab)), activeId })
}

/** Puts a sale on the screen, with no payment begun, and what the document asks for that it was loaded from. */
export function applySaleDraft(draft: SaleDraft, source: PosState['source'] = null): void {
  setPos({ ...noCheckout, draft, source: source && { ...source, autoOpen: false } })
}

const parkedChargeOf = (tabId: string): ParkedCharge | undefined =>
  pos().parkedCharges.find(charge => charge.tabId === tabId)

/** Nobody misses it when something else takes its place. */
export const isEmptyTab = (tab: SaleTab): boolean =>
  !tab.draft.tableId && !tab.sourceKey && !tab.draft.cart.length && !parkedChargeOf(tab.id)

/** Brings a tab to the front; the sale that was there stays in its own. */
export function showSaleTab(tabs: SaleTab[], id: string): void {
  const numbered = normalizeSaleTabs(tabs)
  const active = numbered.find(tab => tab.id === id) ?? numbered[0]!
  setPos({ tabs: numbered.map(tab => (tab === active ? { ...tab, minimized: false } : tab)), activeTabId: active.id })
  applySaleDraft(active.draft, active.source)
  saveSaleTabs()
  // What was looked for belongs to the other customer.
  focusSearch(35, true)
}

/** A product that was read for this sale would find another one on the screen. */
function awaitsProduct(): boolean {
  const waits = pos().lookups > 0
  if (waits) notify('Aguarde a entrada do produto lido no carrinho antes de mudar de venda.', 'warning')
  return waits
}

export function openNewSaleTab(): void {
  if (isPaying() || awaitsProduct()) return
  const tabs = currentTabs()
  if (tabs.length < MAX_SALE_TABS) {
    const added = createSaleTab(tabs.length + 1)
    showSaleTab([...tabs, added], added.id)
    notify('Nova venda aberta. Os outros atendimentos continuam nas abas.')
    return
  }
  const free = tabs.find(isEmptyTab)
  if (free) showSaleTab(tabs, free.id)
  else notify(`Há ${MAX_SALE_TABS} atendimentos preservados. Finalize um atendimento para abrir outro.`, 'warning')
}

export function switchSaleTab(id: string): void {
  if (id === pos().activeTabId || isPaying() || awaitsProduct()) return
  const tabs = currentTabs()
  if (!tabs.some(tab => tab.id === id)) return
  showSaleTab(tabs, id)
  if (pos().draft.tableId) checkoutPort.rereadTable?.()
}

/** A press on a tab: one that waits for a PIX shows the charge instead of the sale. */
export function pickSaleTab(id: string): void {
  const parked = parkedChargeOf(id)
  if (parked && checkoutPort.openParkedCharge) checkoutPort.openParkedCharge(parked.id)
  else switchSaleTab(id)
}

/** The X of the sale on the screen. Goods are thrown away only by who may clear a sale. */
export function closeSaleTab(): void {
  const { activeTabId, draft } = pos()
  const asks = draft.cart.length > 0 && !parkedChargeOf(activeTabId)
  if (!asks || !checkoutPort.runAction?.('clear_sale')) cancelComanda(activeTabId)
}

/**
 * True when the table's bill is cancelled. Others serve it too: what they brought since is seen before it is thrown away,
 * and guests who came after these keep theirs.
 */
export async function cancelTable(
  { tableId: id, tableRevision, tableName }: SaleDraft,
  reason = 'Comanda cancelada no frente de caixa',
): Promise<boolean> {
  const table = await rendererApi.invoke('delivery:table:get', { id })
  if (!table || table.status === 'available') return true
  if (Number(table.content_revision) !== tableRevision) {
    checkoutPort.rereadTable?.()
    notify(`A conta de ${tableName || `Mesa ${id}`} mudou. Confira os itens antes de cancelar.`, 'warning')
    return false
  }
  const { operator } = pos()
  await rendererApi.invoke('delivery:table:cancel', { id, operatorName: operator?.name || operator?.username, reason })
  firePageEvent('quorvo:tables-changed', { source: 'till' })
  return true
}

/** Throws a sale away. A table's bill is cancelled first, and stays when that fails. */
export async function cancelComanda(id: string): Promise<void> {
  if (id === pos().activeTabId && isPaying()) return
  const tab = currentTabs().find(known => known.id === id)
  if (!tab) return
  const parked = parkedChargeOf(id)
  if (parked) {
    checkoutPort.openParkedCharge?.(parked.id)
    notify('Esta aba está aguardando um PIX. Abra o aviso para acompanhar ou concluir o pagamento.', 'warning')
    return
  }
  if (tab.draft.tableId) {
    try {
      if (!(await cancelTable(tab.draft))) return
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível cancelar a comanda.'), 'error')
      return
    }
  }
  forgetRequestId(id)
  const tabs = currentTabs()
  const at = tabs.findIndex(known => known.id === id)
  const left = tabs.filter(known => known.id !== id)
  if (!left.length) left.push(createSaleTab(1))
  const { activeTabId } = pos()
  if (id !== activeTabId) {
    setPos({ tabs: normalizeSaleTabs(left) })
    saveSaleTabs()
  } else showSaleTab(left, left[Math.min(at, left.length - 1)]!.id)
}

/** Leaves a table's bill in its tab and goes on with an ordinary sale. */
export function minimizeTableTab(): void {
  const { draft, activeTabId } = pos()
  if (isPaying() || !draft.tableId || awaitsProduct()) return
  const tabs = currentTabs().map(tab => (tab.id === activeTabId ? { ...tab, minimized: true } : tab))
  const free = tabs.find(isEmptyTab) ?? tabs.find(tab => !tab.draft.tableId && !parkedChargeOf(tab.id))
  if (!free && tabs.length >= MAX_SALE_TABS) {
    notify('A mesa continua nesta aba. Feche uma aba vazia para abrir uma venda normal.', 'warning')
    return
  }
  const name = draft.tableName || `Mesa ${draft.tableId}`
  const normal = free ?? createSaleTab(tabs.length + 1)
  showSaleTab(free ? tabs : [...tabs, normal], normal.id)
  if (draft.tableSavePending)
    notify('Venda normal aberta. O rascunho da mesa continua na aba; o salvamento ainda não foi confirmado.', 'warning')
  else notify(`${name} ficou salva. Venda normal aberta.`)
}

/** How many tabs fit beside each other. */
export function tabsPerPage(width: number): number {
  const limits = [
    [1760, 8],
    [1500, 7],
    [1280, 6],
    [1040, 5],
    [760, 4],
  ] as const
  return limits.find(([least]) => width >= least)?.[1] ?? 3
}
