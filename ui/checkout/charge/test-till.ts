/*
 * Builds a till for tests: page state and stubbed browser globals in front of a shop with a
 * database and a cloud of its own. Calls of the page pass through till.onTheWay, where a test can
 * delay or refuse them, while the helpers that play the guest, the waiter or the provider go to
 * the shop directly. openTill comes first, because the other helpers read what it puts into till
 * and pos. A test that needs charges to move on calls follow itself, and closeTill ends that
 * again.
 */
import { vi } from 'vitest'
import type { OperatorView } from '../../../common/people/operator'
import type { CartLine, SalePayload } from '../../../common/selling/sale'
import { julianaPin, openShop, type Shop } from '../../../tests/shop'
import { createSaleTab } from '../../pos/drafts'
import { noCheckout, pos, setPos, updateDraft } from '../../pos/state'
import { applySaleDraft, openStoredTabs } from '../../pos/tabs'
import type { PosPaymentMethod } from '../../pos/types'
import { confirmCheckout } from '../sale/confirm'
import { startReceiving } from '../sale/receiving'
import { followCurrentCharge } from './follow'
import { followParkedCharges } from './parked/follow'

/**
 * Gets the channel and the real call as go. Leaving go uncalled keeps the request from the shop;
 * throwing after it loses only the answer.
 */
type Way = (channel: string, go: () => Promise<unknown>) => Promise<unknown>

const open: Way = (_, go) => go()

/** A till with two packs of rice in its cart, before a real shop whose PIX a provider collects. */
export const till = {
  shop: null as unknown as Shop,
  line: null as unknown as CartLine,
  /** The road to the main process; a test may stand in its way. */
  onTheWay: open,
  /** What the page keeps on the computer. */
  stored: new Map<string, string>(),
}

/**
 * Raised by each openTill, so that every till has a company scope of its own.
 */
let company = 0
/**
 * Filled by follow and emptied by closeTill.
 */
let stops: (() => void)[] = []

/**
 * Looks in the page's state, not in the database, so a method changed only in the database still
 * shows its old values here.
 */
export const method = (code: string): PosPaymentMethod => pos().paymentMethods.find(known => known.code === code)!
export const sales = () => till.shop.db.prepare<[], { total: number; request_id: string }>('SELECT * FROM sales').all()
export const payments = () =>
  till.shop.db
    .prepare<[], { method_code: string; amount: number; external_payment_id: string }>('SELECT * FROM sale_payments')
    .all()
export const charges = () => till.shop.cloud.state.companies[0]!.charges
/**
 * Sets the status of the newest charge, and needs one to exist. The page learns of it only when it
 * asks.
 */
export const pay = (status = 'approved') => till.shop.cloud.setCharge(charges().at(-1)!.paymentId, status)
/**
 * Repeats the check every 20 ms until it no longer throws, and gives up after 5 seconds.
 */
export const until = (check: () => void) => vi.waitFor(check, { timeout: 5000, interval: 20 })
export const follow = () => stops.push(followCurrentCharge(), followParkedCharges())
export const clearWay = () => Object.assign(till, { onTheWay: open })

/** The page is opened: nothing is known but what the computer kept. */
export function openPage(): void {
  // Only memory is emptied. till.stored stays, which lets a test open the page again in the middle
  // of a charge.
  setPos({ ...noCheckout, operator: null, parkedCharges: [] })
  enter(till.shop.login(julianaPin))
}

/** Somebody stands at the till from now on. */
export function enter(operator: OperatorView): void {
  // Operator and company are set first, because openStoredTabs takes no arguments and has to find
  // them in the state.
  setPos({ operator, companyScope: `empresa-${company}` })
  openStoredTabs()
}

/** Debit cards go through the terminal that the provider knows. */
export function connectTerminal(): void {
  const provider = 'mercado_pago_point'
  // Changed in the database and in the page, since the page has already loaded its methods.
  // Without pointConfigured, refuseMethod would turn the card away.
  till.shop.db.prepare("UPDATE payment_methods SET provider = ? WHERE code = 'debit_manual'").run(provider)
  setPos(({ paymentMethods, paymentConfig }) => ({
    paymentMethods: paymentMethods.map(known => (known.code === 'debit_manual' ? { ...known, provider } : known)),
    paymentConfig: { ...paymentConfig, pointConfigured: true },
  }))
}

export async function openTill(): Promise<void> {
  const shop = await openShop({ login: julianaPin, cloud: true })
  const { stored } = till
  shop.cloud.state.companies[0]!.connectedProviders = ['mercadopago']
  const { lastInsertRowid } = shop.db
    .prepare("INSERT INTO products (name, price, stock, created_at, updated_at) VALUES ('Arroz', 25, 99, '', '')")
    .run()
  // Two packs at 25, so the sale comes to 50 before any discount.
  const line: CartLine = { id: Number(lastInsertRowid), line_key: 'arroz', name: 'Arroz', price: 25, quantity: 2 }
  Object.assign(till, { shop, line, onTheWay: open })
  await shop.invoke('cash:open', { openingAmount: 0 } as never)
  await shop.invoke('payment-config:status')

  // onTheWay is looked up at each call, so a test can replace it at any time after the till is
  // open.
  const invoke = (channel: string, payload: unknown) =>
    till.onTheWay(channel, () => shop.invoke(channel as 'sales:create', payload as SalePayload))
  // A real EventTarget, so that code under test can add listeners and tests can dispatch events.
  vi.stubGlobal('window', Object.assign(new EventTarget(), { quorvo: { invoke, on: () => () => {} } }))
  const page = {
    visibilityState: 'visible',
    getElementById: () => null,
    querySelector: () => null,
    activeElement: null,
  }
  vi.stubGlobal('document', Object.assign(new EventTarget(), page))
  vi.stubGlobal('location', { hash: '#/pdv' })
  // Emptied and not replaced, because the storage stub below holds on to this same map.
  stored.clear()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  })

  company++
  // Asked after cash:open, so that the answer carries the open cash session.
  const { paymentMethods, cashStatus } = (await shop.invoke('pos:bootstrap', {})) as never
  const tab = createSaleTab(1)
  setPos({
    paymentMethods,
    cashSession: (cashStatus as { session: never }).session,
    catalogLoading: false,
    display: { ...pos().display, receiptPrintMode: 'never' },
  })
  openPage()
  // Set after openPage, so that this tab is the active one whatever openStoredTabs did before.
  setPos({ tabs: [tab], activeTabId: tab.id })
  applySaleDraft({ ...tab.draft, cart: [line] })
}

/** The same till in a restaurant, with rice for 40 on table 5, where these ways of paying take so many percent off. */
export async function openTillWithTable(discounts: Record<string, number>): Promise<void> {
  await openTill()
  const { shop, line } = till
  for (const [code, percent] of Object.entries(discounts))
    shop.db.prepare('UPDATE payment_methods SET discount_percent = ? WHERE code = ?').run(percent, code)
  shop.db.exec(`UPDATE users SET permissions_json = '["sell","cash","tables","table_partial_payment"]' WHERE username = 'juliana';
    INSERT INTO restaurant_tables (id, code, name, status, created_at, updated_at)
      VALUES (5, '5', 'Mesa 5', 'occupied', '', '')`)
  bringToTable(40)
  // Loaded again because openTill fetched the methods before the discounts were written.
  const { paymentMethods } = (await shop.invoke('pos:bootstrap', {})) as never
  setPos({ paymentMethods, tables: true, cashKnown: true })
  // Logs in once more, now with the permissions written above.
  openPage()
  updateDraft({ cart: [line] })
  Object.assign(document, { getElementById: () => ({}) })
}

/** What a waiter's phone enters. */
export const bringToTable = (price: number) =>
  till.shop.db.exec(`INSERT INTO restaurant_table_items
      (table_id, product_id, item_name, unit_price, total, created_at, updated_at)
      VALUES (5, ${till.line.id}, 'Arroz', ${price}, ${price}, '${new Date().toISOString()}', '');
    UPDATE restaurant_tables SET content_revision = content_revision + 1 WHERE id = 5`)

/**
 * Received and owed are the same amount, so there is no change to give.
 */
export const guestPaysAhead = (amount: number) =>
  till.shop.invoke('delivery:table:partial-pay', {
    ...{ tableId: 5, methodId: method('cash').id, amount, receivedAmount: amount },
  })

export async function closeTill(): Promise<void> {
  // The followers stop before the shop closes, so that they do not go on asking a closed one.
  for (const stop of stops) stop()
  stops = []
  await till.shop.close()
}

export async function receive(code: string): Promise<void> {
  await startReceiving(method(code).id)
  await confirmCheckout()
}
