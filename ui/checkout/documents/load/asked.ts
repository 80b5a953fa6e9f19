import { textOf } from '../../../../common/fields'
import type { LoadedSource } from '../../../pos/types'

/** The document that an address of the till names. */
export type AskedDocument = {
  type: LoadedSource['type']
  id: string
  /** Marks its tab, so that opening it again finds that one. */
  key: string
  /** "part": one of a table's guests pays his share. */
  action: 'add' | 'pay' | 'part' | ''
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
  const action = (['add', 'pay', 'part'] as const).find(known => known === textOf(named.get('action')).toLowerCase())
  return {
    type,
    id,
    key: `${keyNames[type]}:${id}`,
    action: action ?? '',
    tableName: textOf(named.get('tableName')),
  }
}

/** The same quote asked for again to be paid is another wish than to be seen, and so is a table. */
export const handledKey = ({ type, key, action }: AskedDocument): string =>
  (type === 'quote' || type === 'technical' || type === 'table') && action ? `${key}:${action}` : key
