import type { Fields } from '../../../common/fields'
import { currentOperatorIsOwnerAdmin } from '../../access/rights'
import type { AssistantScope } from '../scope'

export type Action = { label: string; path: string }

/** One result beside an answer, with the way to the screen where somebody goes on. */
export type AssistantCard = {
  title: string
  period: { from: string; to: string } | null
  data: unknown
  actions: Action[]
  queriedAt: string
  readOnly: true
}

export type Found = Pick<AssistantCard, 'title' | 'data' | 'actions'> & {
  period?: AssistantCard['period']
  /** It is short already, and goes as it is. */
  whole?: true
}

export type Tool = {
  /** Only for those who may see what the shop earns. */
  management?: true
  find(args: Fields, scope: AssistantScope): Found | Promise<Found>
}

export function recordId(value: unknown): number {
  if (typeof value !== 'number' || !Number.isSafeInteger(value) || value < 1)
    throw new Error('Escolha um cadastro válido.')
  return value
}

export const searchOf = ({ search }: Fields): string =>
  String(search ?? '')
    .trim()
    .slice(0, 160)

export function productActions(row: Fields): Action[] {
  const id = Number(row.product_id ?? row.id)
  if (!Number.isSafeInteger(id) || id < 1) return []
  const name = String(row.name || row.product_name || 'produto').slice(0, 45)
  return [
    { label: `Ver ${name}`, path: `/produtos?detail=${id}` },
    ...(currentOperatorIsOwnerAdmin() ? [{ label: 'Editar produto', path: `/produtos?edit=${id}` }] : []),
  ]
}
