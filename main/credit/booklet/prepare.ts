/*
 * Walks through the installments of one debt, requests a charge for each in turn, and condenses
 * the results into counts and one status, which are returned. Provider and kind of charge are
 * settled once before the loop, so the same choice goes into each request. The status and that
 * choice are written to the debt's row after the last installment. An error while charging becomes
 * a result, but a throw from the guard leaves the loop and the row unwritten.
 */
import { textOf } from '../../../common/fields'
import { creditSales } from '../../database/schema/credit'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import type { ManualPixConfig } from '../../payments/manual-pix'
import { creditBookletManualPixConfig } from '../../payments/providers/pix-choice'
import { isCloudSilent } from '../../server/memory'
import { companyGuard } from '../tracking/runs'
import { creditBookletInstallments, creditBookletRow } from './booklet'
import { type ChargeRequest, createCreditBookletCharge } from './charge'
import { chargeTypeOf } from './provider'
import { bookletProvider } from './settings'
import type { BookletPreparation, ChargeResult, ChargeType } from './types'

type Options = { provider?: string; chargeType?: string; force?: boolean }

/**
 * Gives every installment of a debt something to pay it with. What fails for one holds up no other, and the next try goes on
 * from there.
 */
export async function prepareCreditBooklet(creditSaleId: number, options: Options = {}): Promise<BookletPreparation> {
  const guard = companyGuard()
  const booklet = creditBookletRow(creditSaleId)
  const installments = creditBookletInstallments(booklet.id)
  // An unknown or missing name reads as 'auto', which hands the choice to the debt and then to the
  // setting. It can still be 'auto' after that.
  const asked = bookletProvider(options.provider)
  // A plain debt names a provider, too, but nobody chose it.
  const chosen = (booklet.booklet_enabled && booklet.booklet_provider) || getSetting('credit_booklet_provider')
  const provider = asked === 'auto' ? bookletProvider(chosen) : asked
  const chargeType = chargeTypeOf(options.chargeType || booklet.booklet_charge_type)
  let key: Promise<ManualPixConfig> | undefined
  // The promise itself is kept, so the key is looked up at most once in a run, and only when a
  // charge calls for it. A failed lookup is kept as well.
  const manualPix = () => (key ??= creditBookletManualPixConfig())

  const results: ChargeResult[] = []
  for (const { id: installmentId } of installments) {
    const last = results.at(-1)
    // The cloud takes one request after the other. While it is silent, a customer would wait in vain for every page.
    const isSilent = /unavailable|error/.test(last?.status ?? '') && isCloudSilent()
    const request = { creditSaleId: booklet.id, installmentId, provider, chargeType, force: options.force, manualPix }
    // The copy carries the failed status on, so the installments after it are passed over too
    // while the cloud stays silent.
    results.push(isSilent ? { ...last, installmentId } : await chargeOrReason(request))
    guard()
  }

  const count = (is: (result: ChargeResult) => unknown) => results.filter(is).length
  const counts = {
    readyCount: count(({ ok, scheduled, reused, skipped }) => (ok && !scheduled) || reused || skipped),
    scheduledCount: count(({ scheduled }) => scheduled),
    fallbackCount: count(({ fallback }) => fallback),
    total: installments.length,
  }
  const status = statusOf(chargeType, counts)
  const stamp = now()
  // Written even when no charge succeeded. With booklet_enabled set, the provider counts as chosen
  // the next time 'auto' is asked for. The first creation date stays.
  updateRow(state.db, creditSales, booklet.id, {
    booklet_enabled: 1,
    booklet_provider: provider,
    booklet_charge_type: chargeType,
    booklet_status: status,
    booklet_created_at: booklet.booklet_created_at || stamp,
    updated_at: stamp,
  })
  return {
    ok: counts.readyCount + counts.scheduledCount > 0,
    creditSaleId: booklet.id,
    bookletCode: textOf(booklet.booklet_code),
    provider,
    chargeType,
    status,
    ...counts,
    results,
  }
}

/**
 * The status 'error' is one that the loop looks for when it decides whether to go on asking.
 */
async function chargeOrReason(request: ChargeRequest): Promise<ChargeResult> {
  try {
    return await createCreditBookletCharge(request)
  } catch (error) {
    return { installmentId: request.installmentId, ok: false, status: 'error', warning: messageOf(error) }
  }
}

type Counts = Pick<BookletPreparation, 'readyCount' | 'scheduledCount' | 'fallbackCount' | 'total'>

/**
 * The order of the tests matters. Of 6 installments, 2 ready and 4 scheduled give
 * 'ready_with_scheduled', while 2 ready and 3 scheduled fall through to 'partial'.
 */
function statusOf(chargeType: ChargeType, { readyCount, scheduledCount, fallbackCount, total }: Counts): string {
  if (scheduledCount && readyCount + scheduledCount === total) return readyCount ? 'ready_with_scheduled' : 'scheduled'
  if (readyCount === total) return fallbackCount ? 'ready_with_fallback' : 'ready'
  if (readyCount) return 'partial'
  return chargeType === 'boleto' ? 'boleto_unavailable' : 'pix_unconfigured'
}
