import { textOf } from '../../../common/fields'
import { messageOf } from '../../frame/failure'
import { quietly } from '../../frame/quietly'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { emitPdvNotification } from '../../notifications/notify'
import { saveCreditBookletPdf } from '../documents/booklet/hand-over'
import { isOwed, openBalance } from '../open-balance'
import { companyGuard, joined } from '../tracking/runs'
import { bookletInstallment, creditBookletInstallments, creditBookletRow } from './booklet'
import { createCreditBookletCharge } from './charge'
import { endCharge, isOutdated } from './outdated'
import type { BookletInstallment, BookletRow } from './types'

/**
 * Ends the codes of these debts that should be paid no more and, in a booklet, makes new ones. It runs behind the till, which
 * is told of the end, and says at once how many they are.
 */
export function scheduleCodeRenewal(creditSaleIds: Iterable<number>): number {
  const debts = [...new Set(creditSaleIds)].map(id => ({
    id,
    count: creditBookletInstallments(id).filter(isOutdated).length,
  }))
  const run = async () => {
    for (const { id, count } of debts) if (count) await joined(`codes ${id}`, () => renewCodes(id))
  }
  run().catch(error => appendRuntimeLog(`Renovação dos códigos do carnê: ${messageOf(error)}`))
  return debts.reduce((sum, { count }) => sum + count, 0)
}

/** What became of the codes: there is a new one, there is none, or the old one may still be paid. */
type Counts = Record<'renewed' | 'missing' | 'standing', number>

async function renewCodes(creditSaleId: number): Promise<void> {
  const guard = companyGuard()
  const booklet = creditBookletRow(creditSaleId)
  const counts: Counts = { renewed: 0, missing: 0, standing: 0 }
  const isStillOwed = (id: number) => {
    const current = bookletInstallment(id)
    return current !== undefined && isOwed(current)
  }
  // Whoever changes another installment meanwhile joins this run. Each has one try for each amount.
  const tried = new Set<string>()
  const amountOf = (installment: BookletInstallment) => `${installment.id} ${openBalance(installment)}`
  const next = () => creditBookletInstallments(creditSaleId).find(one => isOutdated(one) && !tried.has(amountOf(one)))
  for (let installment = next(); installment; installment = next()) {
    tried.add(amountOf(installment))
    const { id: installmentId } = installment
    const isEnded = await endCharge(installment, guard)
    guard()
    if (!isEnded) counts.standing++
    else if (booklet.booklet_enabled && isStillOwed(installmentId)) {
      const provider = textOf(installment.booklet_payment_provider)
      const request = { creditSaleId, installmentId, provider, chargeType: 'pix' }
      const { ok } = await createCreditBookletCharge(request).catch(() => ({ ok: false }))
      guard()
      if (ok) counts.renewed++
      else if (isStillOwed(installmentId)) counts.missing++
    }
    if (!counts.renewed || next()) continue
    // They join this run while the booklet is saved, too.
    await saveCreditBookletPdf(creditSaleId).catch(error =>
      appendRuntimeLog(`PDF do carnê ${creditSaleId}: ${messageOf(error)}`),
    )
    guard()
  }
  tell(booklet, counts)
}

const notice = (customerId: number, type: 'info' | 'warning' | 'error', title: string, body: string) =>
  quietly('Aviso dos códigos do carnê', () =>
    emitPdvNotification({ title, body, route: `/fiados?customer=${customerId}`, type }),
  )

function tell({ customer_name: name, customer_id: id }: BookletRow, { renewed, standing, missing }: Counts): void {
  if (standing)
    notice(
      id,
      'warning',
      'Cobrança ainda ativa',
      `${name}: ${standing} código(s) ou boleto(s) que não valem mais não puderam ser encerrados. Avise o cliente para não pagar por eles e cancele-os no provedor.`,
    )
  else if (missing)
    notice(
      id,
      'warning',
      'Carnê sem código PIX',
      `${name}: ${missing} parcela(s) estão sem código. Gere o carnê de novo.`,
    )
  else if (renewed)
    notice(
      id,
      'info',
      'Carnê renovado',
      `${name}: ${renewed} parcela(s) têm um novo código PIX. Entregue o carnê atualizado.`,
    )
}
