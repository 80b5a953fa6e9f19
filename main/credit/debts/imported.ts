/** What a row of a sheet says that a customer owes, and what was agreed about it. */
export type ImportedDebt = {
  /** Who the row is about: the same from one import to the next. */
  importKey: string
  debtAmount: number
  externalReference: string
  nextDueDate: string
  totalInstallments: number
  paidInstallments: number
  installmentAmount: number
  note: string
}

export type ImportedDebtResult = { created: boolean; updated: boolean; closed: boolean; creditSaleId: number | '' }

/** Brings the debt that a customer has from another program up to date. Part of the import's transaction. */
export function upsertImportedCustomerDebt(
  _customerId: number,
  { debtAmount }: ImportedDebt,
  _stamp: string,
): ImportedDebtResult {
  // TODO(credit): debts of a sheet have no place yet. Left out, they would be forgotten, and nobody would know.
  if (debtAmount)
    throw new Error(
      'Esta planilha traz dívidas de clientes, que ainda não podem ser importadas. Nada foi gravado: deixe as dívidas fora da planilha e importe novamente.',
    )
  return { created: false, updated: false, closed: false, creditSaleId: '' }
}
