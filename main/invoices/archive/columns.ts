import { purchaseInvoices } from '../../database/schema/stock'

/** Every column of an invoice but its file's text: megabytes for a page of a list. */
export const invoiceColumns = Object.keys(purchaseInvoices.columns)
  .filter(column => column !== 'xml_content')
  .map(column => `i.${column}`)
  .join(', ')

/** When it came in; what was typed has no import. The index of the list holds these texts as they stand here. */
export const broughtIn = "COALESCE(NULLIF(i.imported_at,''),i.created_at)"
export const issued = "COALESCE(NULLIF(i.issue_date,''),i.created_at)"
