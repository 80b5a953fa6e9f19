/** Keeps the reminder of a customer's next installment in step with the debt; closes it with the last one. */
export function syncCreditDebtReminder(_creditSaleId: number, _stamp?: string): void {
  // TODO(credit): debts have no reminders yet.
}
