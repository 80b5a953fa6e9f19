import { vi } from 'vitest'
import type { ChannelName, PayloadOf } from '../../main/program/channels'
import type { Company, Computer } from '../company'
import { julianaPin, ritaPin } from '../shop'
import { actionsAt } from './actions'
import { listen, takeTurn } from './background'
import { Books, type Place, type Sold } from './books'
import { openAt } from './debts'
import { type Draw, drawOf } from './draw'
import { combos, type Good, goods, kit, kitGood, stocked } from './goods'
import { sellPlan } from './plan'
import { exchange } from './troubles'

/** The parts of the program that a day looks into. */
export const modules = async () => ({
  ...(await import('../../main/sync/push/pending')),
  ...(await import('../../main/sync/catalog/photos/repair')),
  ...(await import('../../main/database/companies/active-account')),
  ...(await import('../../main/sync/cycle/run')),
  ...(await import('../../main/changes/schedule')),
  ...(await import('../../main/sync/people/priority')),
  ...(await import('../../main/sync/people/host-master')),
  ...(await import('../../main/sync/push/local-data')),
  ...(await import('../../main/sync/device/heartbeat')),
  ...(await import('../../main/sync/history/recovery')),
  ...(await import('../../main/cash/summary')),
  ...(await import('../../main/backup/local-backup')),
  ...(await import('../../main/frame/performance')),
  ...(await import('../../main/frame/settings')),
})

type Modules = Awaited<ReturnType<typeof modules>>
export type Till = Computer<Modules>

/** By its own timers, by "Sincronizar agora", or with everything compared once more. */
type Exchange = 'itself' | 'hand' | 'force'

/** Who works where: Juliana can be at one computer only. */
const pins = [ritaPin, julianaPin, ritaPin]
const names = ['Caixa 1', 'Caixa 2', 'Caixa 3']

/** One day of a shop with three computers. */
export class Day {
  readonly draw: Draw
  /** Else the cloud hears of the goods alone, not who sold what to whom. */
  readonly sharesSales: boolean
  readonly books = new Books()
  readonly goods: Good[] = [...goods]
  /** What happened, for whoever looks for the reason of a difference. */
  readonly diary: string[] = []
  #last = 0
  #surely = false

  constructor(
    readonly number: number,
    readonly company: Company<Modules>,
  ) {
    this.draw = drawOf(number)
    this.sharesSales = this.draw.chance(0.9)
    company.account.businessModule = 'fashion'
  }

  get tills(): readonly Till[] {
    return this.company.computers
  }

  till = (at: Place): Till => this.tills[at]!

  get host(): Till {
    return this.till(this.books.host)
  }

  isOwnerAt = (at: Place): boolean => pins[at] === ritaPin

  /** A number that nothing else has today. */
  next = (): number => ++this.#last

  fingerprint = (at: Place): string => this.company.account.devices[at]!.fingerprint

  tell(at: Place, what: string): void {
    this.diary.push(`${new Date().toISOString().slice(11, 19)} ${names[at]}: ${what}`)
  }

  /** The shelves are filled, every computer knows them, and each register is open. */
  async open(): Promise<void> {
    for (const till of this.tills) {
      listen(till)
      till.modules.setSetting('operational_sync_enabled', this.sharesSales ? '1' : '0')
    }
    this.#login(0)
    const ids = new Map<string, number>()
    const save = async (code: string, { name, price, ...data }: { name: string; price: number }) => {
      const saved = await this.host.invoke('products:save', { data: { sku: code, name, price, ...data } })
      ids.set(code, saved.id)
      return { name, price }
    }
    for (const { code, data, stock, plain } of stocked) {
      const label = await save(code, data)
      if (plain) this.books.labels.set(code, label)
      for (const [place, amount] of Object.entries(stock)) this.books.put(place, amount)
    }
    for (const { code, parts, name, price } of combos) {
      const recipe = parts.map(([part, quantity, unit]) => ({ productId: ids.get(part), quantity, unit }))
      const combo = { name, price, recipe_enabled: 1, recipe_items_json: JSON.stringify(recipe) }
      this.books.labels.set(code, await save(code, combo))
    }
    // Where nobody tells the Host who sold what, it never hears of a kit, nor of a bath.
    if (this.sharesSales) {
      await sellPlan(this)
      this.books.labels.set(kit.code, await save(kit.code, { name: kit.name, price: kit.price }))
      this.books.put(kit.code, 0)
      this.goods.push(kitGood)
      await this.host.invoke('autoparts:relations:save', {
        productId: ids.get(kit.code)!,
        relationType: 'kit_component',
        relations: Object.entries(kit.takes).map(([part, quantity]) => ({
          relatedProductId: ids.get(part)!,
          quantity,
        })),
        mode: 'replace',
      })
    }
    for (const [at, till] of this.tills.entries()) {
      this.#login(at)
      await till.exchange()
      this.#login(at)
      await this.#openRegister(at)
    }
    // The first exchange brings rules of the company's account, which the Host then shares.
    await this.host.exchange()
  }

  async #openRegister(at: Place): Promise<void> {
    await this.till(at).invoke('cash:open', { openingAmount: 1000 })
    this.books.pay(at, 1000)
  }

  /** The Host may have closed it. */
  async openAgain(at: Place): Promise<void> {
    const isOpen = this.till(at).db.prepare("SELECT 1 FROM cash_sessions WHERE status = 'open'").get()
    if (!isOpen) await this.#openRegister(at)
  }

  /** What people do, one thing after the other, and now and then a computer meets the cloud. */
  async work(): Promise<void> {
    for (let left = 15 + this.draw.below(25); left > 0; left--) {
      this.pass(1 + this.draw.below(10))
      await this.act(this.draw.below(this.tills.length))
      if (!this.draw.chance(0.4)) continue
      const at = this.draw.below(this.tills.length)
      this.tell(at, await exchange(this, at))
    }
  }

  /** Somebody does something there; `surely` without the program ending in the middle of it. */
  async act(at: Place, { surely = false } = {}): Promise<void> {
    await this.openAgain(at)
    const action = this.draw.one(actionsAt(this, at))
    this.#surely = surely
    try {
      const did = await action.act(this, at)
      if (did) this.tell(at, did)
    } catch (error) {
      this.tell(at, `${action.name}: ${(error as Error).message}`)
      throw error
    } finally {
      this.#surely = false
    }
  }

  /** Sends and receives, by itself or because somebody asked for it; a failure is told, not thrown. */
  async exchange(at: Place, by: Exchange = this.draw.one(['itself', 'itself', 'hand'])): Promise<string> {
    const till = this.till(at)
    const how = await this.#meetCloud(till, by).then(
      () => 'tudo certo',
      (error: Error) => error.message,
    )
    // It may have logged somebody out.
    if (!till.state.currentOperator) this.#login(at)
    return how
  }

  async #meetCloud(till: Till, by: Exchange): Promise<void> {
    // Twice a minute the Host looks by itself at what the others sold; what it misses comes with the next look.
    await till.modules.syncHostHistory544().catch(() => {})
    if (by === 'itself') await takeTurn(till)
    else await till.exchange({ forceFull: by === 'force' })
  }

  async restart(at: Place): Promise<void> {
    await this.till(at).kill()
    listen(this.till(at))
    this.#login(at)
  }

  /** Asks again under the same name when the program ended meanwhile, as the page does. */
  async askSurely<C extends ChannelName>(at: Place, channel: C, payload: PayloadOf<C>): Promise<void> {
    const till = this.till(at) as { invoke(channel: C, payload: PayloadOf<C>): Promise<unknown> }
    if (!this.#surely && this.draw.chance(0.04)) {
      void till.invoke(channel, payload).catch(() => {})
      for (let step = this.draw.below(10); step > 0; step--) await new Promise(setImmediate)
      await this.restart(at)
      this.tell(at, `cai durante ${channel}`)
    }
    await till.invoke(channel, payload)
  }

  /** Somebody whom nobody knows yet, by a number to call. */
  newCustomer(at: Place): string {
    const mark = `119876${10_000 + this.next()}`
    this.books.customers.push({ at, mark })
    return mark
  }

  customerId = (at: Place, mark: string): number | undefined =>
    this.till(at)
      .db.prepare<[string], number>('SELECT id FROM customers WHERE phone = ? AND active = 1')
      .pluck()
      .get(mark)

  #login(at: Place): void {
    this.till(at).login(pins[at]!)
  }

  /** Where a sale's debt is paid at another computer, this one may not have heard yet how it stands. */
  knowsDebt(at: Place, sale: Sold): boolean {
    const debt = this.books.debtElsewhere(sale)
    return !debt || openAt(this.till(at), debt) === debt.open
  }

  /** Nobody waits for the clock. */
  pass(minutes: number): void {
    vi.setSystemTime(Date.now() + minutes * 60_000)
  }
}
