import { type Fields, textOf } from '../fields'
import { digitsOf } from '../text'
import { bareAccessKey, isAccessKey } from './access-key'

export type FiscalDocumentType = 'nfe' | 'nfce'
const models: Record<string, FiscalDocumentType> = { '55': 'nfe', '65': 'nfce' }

/** An access key names the document's model in its middle. */
const modelOfKey = (key: string): string => {
  const bare = bareAccessKey(key)
  return isAccessKey(bare) ? bare.slice(20, 22) : ''
}

/** A document names its fields in one way, a sale that carries one in another. */
const either = (row: Fields, field: string): string => textOf(row[field]) || textOf(row[`fiscal_${field}`])

/** What a stored row is. Its own word may be wrong or missing; then model and key tell. */
export function inferFiscalDocumentType(row: Fields): FiscalDocumentType | 'non_fiscal' | '' {
  const type = either(row, 'document_type').toLowerCase()
  if (type === 'nfe' || type === 'nfce') return type
  const found = models[digitsOf(either(row, 'model'))] ?? models[modelOfKey(either(row, 'access_key'))]
  return found ?? (type === 'non_fiscal' ? type : '')
}
