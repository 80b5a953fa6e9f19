import type { GoodsDestination } from '../../../common/selling/returns'
import type { SaleToReturn } from '../../../main/returns/goods/types'

export type SoldItem = SaleToReturn['items'][number]
export type Choice = { selected: boolean; quantity: number; destination: GoodsDestination }
/** What comes back of each line of the sale, by its id. */
export type Selection = { readonly [saleItemId: number]: Choice }

/** Whether anything of a line can come back: some is left, and it is nothing that only its order can settle. */
export const comesBack = ({ remaining, refusal }: SoldItem): boolean => remaining > 0 && !refusal

/** Everything that is still with the customer comes back, or nothing yet. */
export const selectionOf = (items: readonly SoldItem[], selected = true): Selection =>
  Object.fromEntries(
    items.map(item => [
      item.id,
      { selected: selected && comesBack(item), quantity: item.remaining || 0, destination: 'restock' },
    ]),
  )

/** The same choice for the sale as it is now: somebody else may have taken a part of it back meanwhile. */
export const selectionLeft = (items: readonly SoldItem[], before: Selection): Selection =>
  Object.fromEntries(
    items.map(item => {
      const choice = before[item.id!]!
      const quantity = Math.min(choice.quantity, item.remaining)
      return [item.id, { ...choice, selected: choice.selected && comesBack(item), quantity }]
    }),
  )

export const chosenOf = (items: readonly SoldItem[], selection: Selection) =>
  items.flatMap(({ id }) => {
    const choice = selection[id!]
    return choice?.selected ? [{ saleItemId: id!, quantity: choice.quantity, destination: choice.destination }] : []
  })
