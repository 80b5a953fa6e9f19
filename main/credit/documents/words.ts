import { textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'

/* What the papers of store credit and the messages about it say in the same words. */

export const companyName = (): string => getSetting('company_name').trim() || 'Minha Empresa'

const statusNames: Record<string, string> = { paid: 'PAGA', overdue: 'VENCIDA' }
export const statusName = ({ status }: { status: string }): string => statusNames[status] ?? 'EM ABERTO'

export const debtKind = (isBooklet: unknown): string => (isBooklet ? 'Carnê' : 'Fiado')

export type Sold = { description: string; quantity: number; unit: string; unit_price: number; total: number }

/** What was bought on credit; nothing for a debt that no sale here made. */
export const goodsOf = (saleId: number): Sold[] =>
  statement<Sold>(
    state.db,
    'SELECT description, quantity, unit, unit_price, total FROM sale_items WHERE sale_id = ? ORDER BY id',
  ).all(saleId)

const quantityOf = ({ quantity }: Sold): string => quantity.toLocaleString('pt-BR', { maximumFractionDigits: 3 })

/** "2,5 KG × Café". */
export const soldText = (item: Sold): string =>
  `${quantityOf(item)} ${textOf(item.unit) || 'UN'} × ${textOf(item.description) || 'Produto'}`
