import type { FinancialReceiptActionsProps } from './props'

export const FinancialReceiptActions = (_: FinancialReceiptActionsProps) => null
