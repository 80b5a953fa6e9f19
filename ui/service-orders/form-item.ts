import type { Fields } from '../../common/fields'

/** A part or work on an order, as its editor holds it. */
export type FormItem = {
  /** Its place in the table; stored items get new ids with every save. */
  key: string
  productId: number | ''
  variantId: number | null
  variantName: string
  itemType: string
  description: string
  quantity: number
  unit: string
  unitCost: number
  unitPrice: number
  stock: number | null
  notes: string
}

export const itemsIn = ({ items }: Fields): readonly FormItem[] => items as FormItem[]
