/** Accounts that bear only a name belong to the customer of that name. Whoever counts debts has them linked first. */
export function unifiedFinance(): void {
  // TODO(finance): no account without a customer can be made yet.
}
