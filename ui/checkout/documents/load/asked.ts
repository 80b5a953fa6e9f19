import { textOf } from '../../../../common/fields'
import type { LoadedSource } from '../../../pos/types'

/** The document that an address of the till names. */
export type AskedDocument = {
  type: LoadedSource['type']
  id: string
  /** Marks its tab, so that opening it again finds that one. */
  key: string
  action: 'add' | 'pay' | ''
  tableName: string
}

const parameters = [
  ['serviceOrder', 'technical'],
  ['quote', 'quote'],
  ['order', 'online'],
  ['ticket', 'ticket'],
  ['table', 'table'],
] as const

const keyNames: Record<LoadedSource['type'], string> = {
  technical: 'technical',
  quote: 'quote',
  online: 'order',
  ticket: 'ticket',
  table: 'table',
}

export function askedDocument(search: string): AskedDocument | null {
  const named = new URLSearchParams(search)
  const found = parameters.find(([name]) => textOf(named.get(name)))
  if (!found) return null
  const [name, type] = found
  const id = textOf(named.get(name))
  const action = textOf(named.get('action')).toLowerCase()
  return {
    type,
    id,
    key: `${keyNames[type]}:${id}`,
    action: action === 'add' || action === 'pay' ? action : '',
    tableName: textOf(named.get('tableName')),
  }
}

/** The same quote asked for again to be paid is another wish, and so is a table whose bill changed elsewhere. */
export function handledKey({ type, key, action }: AskedDocument, tableReloads = 0): string {
  if (type === 'table') return `${key}:${tableReloads}`
  return (type === 'quote' || type === 'technical') && action ? `${key}:${action}` : key
}
