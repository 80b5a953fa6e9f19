/*
 * Derives the row types of the credit tables from their schema, so both change together.
 */
import type { creditInstallments, creditPayments, creditSales } from '../database/schema/credit'
import type { RowOf } from '../database/schema/table'

export type CreditSaleRow = RowOf<typeof creditSales>
export type CreditInstallmentRow = RowOf<typeof creditInstallments>
export type CreditPaymentRow = RowOf<typeof creditPayments>
