/*
 * Puts a stored consumption and its items into words for display, with fallbacks for a kind that
 * isn't in the table and for an item without a unit.
 */
import type { Consumption, ConsumptionItem, ConsumptionSubject } from '../../../common/finance/consumption'
import { formatQuantity3 } from '../../shell/words/formats'

const kinds: Record<ConsumptionSubject, string> = { employee: 'Funcionário', customer: 'Cliente', other: 'Avulso' }

export const kindText = ({ subject_type }: Pick<Consumption, 'subject_type'>): string => kinds[subject_type] ?? 'Avulso'

/**
 * An empty variant name is filtered out, so that no separator is left dangling after the product
 * name.
 */
export const itemName = ({ product_name, variant_name }: ConsumptionItem): string =>
  [product_name, variant_name].filter(Boolean).join(' • ')

export const itemQuantity = ({ quantity, unit }: ConsumptionItem): string =>
  `${formatQuantity3(quantity)} ${unit || 'UN'}`
