/*
 * Turns the ids of a request into stored installments, for bulk editing and bulk removal alike.
 * Empty, overlong, unknown and foreign selections are refused here; whether an installment may be
 * changed is left to the callers.
 */
import { idOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { assertOwnDebts } from '../owner/owner'
import { assertListed } from '../receive/bulk'
import type { StoredInstallment } from '../status/credit-sale'

/** Ids of installments, each counted once. Older requests call them `ids`. */
export type Selected = { pin: string; installmentIds?: readonly number[]; ids?: readonly number[] }

export type SelectedInstallment = StoredInstallment & { credit_status: string; payments: number }

/** The chosen installments as they stand, in the order of their debts. */
export function selectedInstallments(
  request: Selected,
  refusals: { none: string; gone: string },
): SelectedInstallment[] {
  // The outer array with `flat` accepts a lone id as well as a list. Duplicates go after
  // conversion, and ids that convert to zero are dropped.
  const ids = [...new Set([request.installmentIds ?? request.ids ?? []].flat().map(idOf))].filter(Boolean)
  if (!ids.length) throw new Error(refusals.none)
  assertListed(ids.length)
  const found = statement<SelectedInstallment>(
    state.db,
    `SELECT i.*, c.status AS credit_status, EXISTS (SELECT 1 FROM credit_payments WHERE installment_id = i.id) AS payments
     FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
     WHERE i.id IN (SELECT value FROM json_each(?)) ORDER BY i.credit_sale_id, i.installment_number, i.id`,
  ).all(JSON.stringify(ids))
  // Ids are unique by now, so fewer rows mean a missing one: 1 and 9 find one row for two ids.
  if (found.length < ids.length) throw new Error(refusals.gone)
  assertOwnDebts(...debtsOf(found))
  return found
}

/**
 * An installment still marked open does not count when its whole debt was cancelled.
 */
export const isUnpaid = ({ status, credit_status }: SelectedInstallment): boolean =>
  ['open', 'overdue'].includes(status) && credit_status !== 'cancelled'

export const debtsOf = (installments: readonly SelectedInstallment[]): number[] => [
  ...new Set(installments.map(({ credit_sale_id }) => credit_sale_id)),
]
