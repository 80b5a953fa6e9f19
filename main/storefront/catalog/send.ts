import type { Fields } from '../../../common/fields'
import { activeBusinessProfile } from '../../business/profile'
import { Failure, messageOf } from '../../frame/failure'
import { jsonInPieces } from '../../frame/json-in-turns'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { deviceFingerprint } from '../../frame/settings'
import { assertTenantRequestContext, type TenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import { emitPdvNotification } from '../../notifications/notify'
import { chargedOrderIds } from '../../online-orders/sale-of-order'
import { confirmed, isRefused } from '../../server/outcome'
import { type CloudRecord, serverRequest } from '../../server/request'
import { type Goods, noteTold } from './told'

/** A store that refuses so often in a row refuses everything, not some of the goods. */
const mostRefusals = 60

/** Fewer goods, or a smaller photo, may pass. */
const isTooLong = (error: unknown): boolean => error instanceof Failure && 'status' in error && error.status === 413

/** One delivery of goods to the store, in as many requests as it takes. */
export class Delivery {
  /** What the store said last. */
  answer: CloudRecord = {}
  count = 0
  sizes = 0
  imageCount = 0
  imageFailures: unknown[] = []
  /** Some of it didn't arrive, and goes again. */
  partial = false
  #accepted = false
  #refusals = 0
  #refused: { goods: Goods; error: unknown }[] = []

  constructor(private readonly company: TenantRequestContext) {}

  /** Sends these products. Where they are refused together, it is found out which ones are meant: the others go. */
  async tell(goods: readonly Goods[]): Promise<void> {
    try {
      this.answer = await this.#post('items', 120_000, {
        items: goods.map(({ item }) => item),
        businessVertical: activeBusinessProfile().key,
        fingerprint: deviceFingerprint(),
        // Texts, as sales name them: the store compares letter by letter, and takes the goods of all others itself.
        stockOrderIds: chargedOrderIds().map(String),
      })
    } catch (error) {
      if (!(isRefused(error) || isTooLong(error)) || ++this.#refusals > mostRefusals) throw error
      if (goods.length === 1) return void this.#refused.push({ goods: goods[0]!, error })
      const half = Math.ceil(goods.length / 2)
      await this.tell(goods.slice(0, half))
      return this.tell(goods.slice(half))
    }
    this.#refusals = 0
    this.#accepted = true
    const { count, imageCount, imageFailures } = this.answer
    this.count += Number(count ?? goods.length) || 0
    this.imageCount += Number(imageCount) || 0
    if (Array.isArray(imageFailures)) this.imageFailures.push(...imageFailures)
    const hasSizes = await this.#tellSizes(goods.flatMap(({ sizes }) => sizes))
    noteTold(hasSizes ? goods : goods.filter(({ sizes }) => !sizes.length))
  }

  async #tellSizes(variations: readonly Fields[]): Promise<boolean> {
    if (!variations.length) return true
    try {
      const { count } = await this.#post('variations', 120_000, { variations })
      this.sizes += Number(count ?? variations.length) || 0
      return true
    } catch (error) {
      assertTenantRequestContext(this.company)
      this.partial = true
      appendRuntimeLog(`Variações online pendentes: ${messageOf(error)}`)
      return false
    }
  }

  async #post(what: string, timeout: number, body: Fields): Promise<CloudRecord> {
    const text = await inTurns(jsonInPieces(body))
    assertTenantRequestContext(this.company)
    return confirmed(await serverRequest(`/api/storefront/${what}/sync`, { method: 'POST', text, timeout, retries: 0 }))
  }

  /**
   * What the store refuses while it takes other goods stays out of it until somebody changes it. Where it took none, the
   * store itself may be the reason: that is a failure, and all of it is tried again.
   */
  end(): void {
    const [first] = this.#refused
    if (!first) return
    if (!this.#accepted) throw first.error
    noteTold(this.#refused.map(({ goods }) => goods))
    const others = this.#refused.length > 1 ? ` (e mais ${this.#refused.length - 1})` : ''
    emitPdvNotification({
      title: 'Produto recusado pela loja online',
      body: `${first.goods.item.name}${others}: ${messageOf(first.error)}`,
      type: 'error',
    })
  }
}
