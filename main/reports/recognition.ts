/**
 * Which sales count as revenue. A sale on credit counts when it is made, so the receipts of its debt, and a table's
 * partial payments, do not count again.
 */
export function reportSaleRecognitionSql(alias = 's'): string {
  const name = alias.replace(/\W/g, '')
  const column = (field: string) => `LOWER(COALESCE(${name && `${name}.`}${field}, ''))`
  return `(${column('status')} IN ('completed', 'credit_receivable')
    AND ${column('sale_type')} NOT IN ('credit_receipt', 'debt_payment', 'table_partial')
    AND ${column('sale_origin')} <> 'credit_receipt')`
}
