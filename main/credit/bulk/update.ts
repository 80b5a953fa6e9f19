/*
 * Applies one set of changes to many open installments and then to the debts they belong to. The
 * request is first reduced to values where null means untouched, and everything is checked before
 * the first write. Inside one transaction the installments are changed first and each debt is
 * recalculated once from them. Refreshing the statuses, scheduling the sync and renewing codes
 * follow the commit.
 */
import { calendarDay, shiftDate } from '../../../common/dates'
import { textOf } from '../../../common/fields'
import { authorizeAdminPin } from '../../access/authorize'
import { scheduleOperationalSync } from '../../changes/schedule'
import { creditSales } from '../../database/schema/credit'
import { updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { businessDate, now } from '../../frame/clock'
import { quietly } from '../../frame/quietly'
import { state } from '../../frame/state'
import { scheduleCodeRenewal } from '../booklet/renew'
import { moveInstallment, resizeInstallment } from '../installment'
import { recalculateCreditSaleState } from '../recalculate'
import { askedAmount, askedDay } from '../receive/asked'
import { addAccountNote } from '../receive/carry'
import { creditSale } from '../status/credit-sale'
import { creditStatusRefresh } from '../status-refresh'
import { creditSummaryData } from '../summary/summary'
import { debtsOf, isUnpaid, type Selected, type SelectedInstallment, selectedInstallments } from './selected'

export type CreditBulkChanges = {
  dueDate?: string
  /** Whole days, backwards too; a due date that is given wins over it. */
  shiftDays?: number | string
  amount?: number | string
  note?: string
  reminderEnabled?: boolean
}

/** Only the fields that are there are changed. */
export type CreditBulkUpdate = Selected & { changes: CreditBulkChanges }

/** What is written where it is given; `null` is not. */
type Changes = {
  dueDate: string | null
  shiftDays: number | null
  amount: number | null
  note: string | null
  reminderEnabled: boolean | null
}

/** Changes any number of open installments in one step, of one customer or of many: all of them or none. */
export function creditBulkUpdate(request: CreditBulkUpdate) {
  const approver = authorizeAdminPin(request.pin, 'finance')
  // Must come before the selection is read, since the checks below rely on the stored statuses.
  creditStatusRefresh()
  const installments = selectedInstallments(request, {
    none: 'Selecione ao menos uma parcela para editar.',
    gone: 'Uma ou mais parcelas não foram encontradas. Atualize a tela e selecione novamente.',
  })
  // Requests that carry the fields at the top level, without `changes`, are taken as well.
  const changes = changesOf(request.changes ?? request)
  // Filters on null and not on truth, so an empty note, a shift of 0 and a reminder turned off
  // still count as given.
  const given = Object.fromEntries(Object.entries(changes).filter(([, value]) => value !== null))
  if (!Object.keys(given).length) throw new Error('Informe vencimento, valor, observação ou lembrete para atualizar.')
  if (!installments.every(isUnpaid)) throw new Error('Somente parcelas em aberto podem ser editadas em massa.')
  // Payments block a new amount only; the date, note and reminder of a partly paid installment may
  // still change.
  if (changes.amount !== null && installments.some(({ paid_amount, payments }) => paid_amount > 0 || payments))
    throw new Error('Uma parcela com recebimento parcial ou recibo emitido não pode ter o valor alterado.')

  const installmentIds = installments.map(({ id }) => id)
  state.db.transaction(() => {
    const stamp = now()
    for (const installment of installments) change(installment, changes, stamp)
    // After the loop, so that a debt with several chosen installments is recalculated once, with
    // all of them changed.
    for (const id of debtsOf(installments)) changeDebt(id, changes, stamp)
    audit(approver.id, 'credit.bulk_update', {
      installmentIds,
      changes: given,
      operatorId: state.currentOperator?.id ?? null,
    })
  })()
  quietly('Fiados após a edição', creditStatusRefresh)
  scheduleOperationalSync('da edição em massa do fiado')
  return {
    ok: true as const,
    count: installmentIds.length,
    installmentIds,
    outdatedCodes: changes.amount === null ? 0 : scheduleCodeRenewal(debtsOf(installments)),
    summary: creditSummaryData(),
  }
}

function changesOf(changes: CreditBulkChanges): Changes {
  const { shiftDays, note, reminderEnabled } = changes
  // Blank text means no shift. Fractions are cut towards zero, so 1.9 moves by one day and -1.9 by
  // one day back.
  const shift = textOf(shiftDays) ? Math.trunc(Number(shiftDays)) : null
  // Written as a negation because every comparison with NaN is false: letters are refused along
  // with 3651, while 3650 passes.
  if (shift !== null && !(Math.abs(shift) <= 3650)) throw new Error('O deslocamento do vencimento é inválido.')
  // A blank due date becomes null and lets the shift apply, whereas a blank note stays an empty
  // text that clears the old one.
  return {
    dueDate: askedDay(changes.dueDate, 'Informe uma data de vencimento válida.') || null,
    shiftDays: shift,
    amount: askedAmount(changes.amount, 'O novo valor da parcela deve ser maior que zero.'),
    note: note === undefined ? null : textOf(note),
    reminderEnabled: reminderEnabled === undefined ? null : !['false', '0'].includes(textOf(reminderEnabled)),
  }
}

function change(installment: SelectedInstallment, changes: Changes, stamp: string): void {
  if (changes.amount !== null) resizeInstallment(installment.id, { amount: changes.amount }, stamp)
  // Called for every installment; without a new date or shift it passes on the stored due date.
  moveInstallment(installment.id, dueDateOf(installment, changes), stamp)
  // An empty note adds nothing to the account, though it does clear the note of the debt.
  if (changes.note && installment.account_id)
    addAccountNote(installment.account_id, `[EDIÇÃO EM MASSA] ${changes.note}`)
}

/**
 * A given date wins, then the shift: 2026-08-30 with -31 gives 2026-07-30. Where the stored date
 * yields no calendar day, the shift counts from the business date.
 */
const dueDateOf = ({ due_date }: SelectedInstallment, { dueDate, shiftDays }: Changes): string =>
  dueDate ?? (shiftDays === null ? due_date : shiftDate(calendarDay(due_date) || businessDate(), shiftDays))

function changeDebt(id: number, { note, reminderEnabled }: Changes, stamp: string): void {
  // Spreading `false` adds no key, so fields that were not given stay out of the update.
  const wanted = {
    ...(note !== null && { note: note.slice(0, 1000) }),
    ...(reminderEnabled !== null && { reminder_enabled: Number(reminderEnabled) }),
  }
  if (Object.keys(wanted).length) updateRow(state.db, creditSales, id, wanted)
  // Needed even when the debt's own fields stay the same, because its installments may have new
  // amounts or dates.
  recalculateCreditSaleState(id, creditSale(id)!.customer_id, stamp)
}
