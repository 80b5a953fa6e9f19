const inLowerCase = (alias: string) => {
  const name = alias.replace(/\W/g, '')
  return (field: string) => `LOWER(COALESCE(${name && `${name}.`}${field}, ''))`
}

/** Goods were ordered. Receipts of a debt, and a table's partial payments, are stored among the sales as well. */
export function orderSql(alias = 's'): string {
  const column = inLowerCase(alias)
  return `(${column('sale_type')} NOT IN ('credit_receipt', 'debt_payment', 'table_partial')
    AND ${column('sale_origin')} <> 'credit_receipt')`
}

/** The states in which a sale's money counts. */
export const countsSql = (alias = 's'): string =>
  `${inLowerCase(alias)('status')} IN ('completed', 'credit_receivable')`

/**
 * Which sales count as revenue. A sale on credit counts when it is made, so the receipts of its debt, and a table's
 * partial payments, do not count again.
 */
export const reportSaleRecognitionSql = (alias = 's'): string => `(${countsSql(alias)} AND ${orderSql(alias)})`
