/*
 * Moves the stock of internal consumptions, out when goods are used and back when a consumption is
 * undone. Taking a line answers with notes of what left which product; create.ts stores them on
 * the item row, and giving back reads them instead of today's recipe. A line draws on the product
 * itself, on one of its sizes, or on the components of a recipe. Taking relies on the caller's
 * transaction, because a refusal can come after stock has already moved.
 */
import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import type { ConsumptionItem } from '../../../common/finance/consumption'
import { storedList } from '../../../common/json'
import {
  availableBase,
  consumeRecipeComponentBalance,
  restoreRecipeComponentBalance,
} from '../../../common/pricing/package'
import type { RecipeComponent } from '../../../common/pricing/recipe'
import { moveStock } from '../../catalog/price-and-stock/stock'
import { productById } from '../../catalog/product-rows'
import { moveGoods } from '../../stock/movement'
import { moveContents } from '../../stock/opened'
import { shortOf, type UsedGoods } from './goods'

/** Whose record it is, who allowed it, and when. */
export type Booking = { reference: string; userId: number; stamp: string }

/** One product that a line took from the shelf, as it is noted on that line: by it the goods come back. */
type Taken = { type: 'direct' | 'variant_direct' | 'recipe_component'; productId: number; [figure: string]: unknown }

/**
 * Judged on the balance after a movement. A remainder of -0.000000001 is arithmetic residue and
 * does not count as short.
 */
const isShort = (stock: number) => stock < -0.00000001

/** Takes a line's goods from the stock. Runs in the record's transaction: what falls short undoes all of it. */
export function takeGoods({ product, size, quantity, recipe }: UsedGoods, booking: Booking): Taken[] {
  const { reference, userId, stamp } = booking
  const begin = `Consumo interno ${reference}`
  // Moves first and checks the resulting balance afterwards; the throw then undoes the movement
  // with the rest of the transaction.
  const direct = (reason: string, refusal: string): Taken => {
    const moved = moveGoods(product.id, -quantity, { reason, userId, stamp })?.product
    if (!moved || isShort(moved.stock)) throw new Error(refusal)
    return {
      type: 'direct',
      productId: product.id,
      stockQuantity: quantity,
      stockBefore: moved.before,
      stockAfter: moved.stock,
    }
  }
  if (recipe) {
    // Taken one after another, each reading its product afresh, so two parts that share a product
    // can't both claim the same stock.
    const parts = recipe.components.map(part => takeComponent(part, product.name, booking))
    // Only in manual mode does the combo's own stock go down as well, after its components.
    if (recipe.stockMode !== 'manual') return parts
    return [...parts, direct(`${begin} • combo ${product.name}`, `Saldo manual insuficiente para ${product.name}.`)]
  }
  // The row is read again so that the message shows the present stock, which an earlier line may
  // have lowered since the first check.
  if (!size) return [direct(`${begin} • produto`, shortOf(productById(product.id) ?? product))]

  const reason = `${begin} • variação ${size.name}`
  const moved = moveGoods(product.id, -quantity, { variantId: size.id, reason, userId, stamp })
  // Both balances must hold: 3 of a size that has 5 are still refused if the product as a whole
  // has only 2.
  if (!moved || isShort(moved.after) || isShort(moved.product.stock))
    throw new Error(`Estoque insuficiente na variação ${size.name}.`)
  return [
    {
      type: 'variant_direct',
      productId: product.id,
      variantId: size.id,
      variantName: size.name,
      stockQuantity: quantity,
      stockBefore: moved.product.before,
      stockAfter: moved.product.stock,
      variantStockBefore: moved.before,
      variantStockAfter: moved.after,
    },
  ]
}

function takeComponent(part: RecipeComponent, combo: string, { reference, userId, stamp }: Booking): Taken {
  const product = productById(part.componentProductId)
  if (!product) throw new Error(`Componente ${part.name} não encontrado.`)
  // Another line may have opened the same package.
  if (availableBase(product) + 0.000001 < part.requiredBase) throw new Error(`Estoque insuficiente de ${part.name}.`)
  // packageInfo is kept out of the note except for its capacity, stored as packageQuantityBase,
  // which is the name that giveBack reads.
  const { packageInfo, ...balance } = consumeRecipeComponentBalance(product, part.requiredBase)
  moveOpened(product.id, -balance.stockQuantity, balance.stockInUseAfter, {
    reason: `Consumo interno ${reference} • ingrediente de ${combo}`,
    userId,
    stamp,
  })
  return {
    type: 'recipe_component',
    productId: product.id,
    requiredBase: part.requiredBase,
    packageQuantityBase: packageInfo.capacityBase,
    ...balance,
  }
}

type Move = { reason: string; userId: number; stamp: string }

/** What comes out of an opened package moves no stock, so there is nothing to tell the other computers. */
function moveOpened(productId: number, by: number, inUse: number, move: Move): void {
  // The two figures work differently: by is a change in stock, while inUse is the new opened
  // amount and is passed on in either case.
  if (Math.abs(by) > 0.000001) moveGoods(productId, by, { ...move, inUse })
  else moveStock(productId, 0, { stamp: move.stamp, inUse })
}

/** Puts a line's goods back as they were taken, whatever the recipe says today. Answers whose stock it was. */
export function giveBackGoods(item: ConsumptionItem, booking: Booking): number[] {
  // Notes are worked through backwards, so what was taken last returns first. Without notes the
  // item row itself supplies a single entry.
  const noted = storedList<Fields>(item.stock_detail_json)
  // Older records kept no notes.
  const taken = noted.length
    ? noted.reverse()
    : [{ type: 'direct', productId: item.product_id, variantId: item.variant_id, stockQuantity: item.quantity }]
  return taken.flatMap(entry => giveBack(entry, item, booking))
}

function giveBack(entry: Fields, item: ConsumptionItem, { reference, userId, stamp }: Booking): number[] {
  const product = productById(idOf(entry.productId))
  // A product that can't be found is passed over, so the other entries of the line still go back.
  if (!product) return []
  const reason = `Estorno do consumo ${reference}`
  if (entry.type === 'recipe_component') {
    // Uses the need and the package capacity noted when the goods were taken, applied to the
    // product's present balance.
    const back = restoreRecipeComponentBalance(
      product,
      numberOf(entry.requiredBase),
      numberOf(entry.packageQuantityBase),
    )
    // The restored balance is a target, so the present stock is subtracted: 5 now and 6 afterwards
    // makes a movement of 1.
    moveOpened(product.id, back.stockAfter - product.stock, back.stockInUseAfter, {
      reason: `${reason} • ingrediente`,
      userId,
      stamp,
    })
    return [product.id]
  }
  const ofSize = entry.type === 'variant_direct'
  const by = numberOf(entry.stockQuantity)
  // An entry made from an item row without notes is typed direct yet may carry a size, so its
  // variantId is tried whatever the type.
  moveGoods(product.id, by, {
    variantId: idOf(entry.variantId) || (ofSize ? item.variant_id : null),
    reason: ofSize ? `${reason} • variação ${textOf(entry.variantName) || textOf(item.variant_name)}`.trim() : reason,
    userId,
    stamp,
  })
  // Recipe components have returned by now, so only direct and size entries get here.
  const taken = { productId: product.id, by, mover: 'consumption', lineId: item.id } as const
  moveContents(taken, { reason, userId, stamp })
  return [product.id]
}
