/*
 * Ties the types of remote commands to the functions that carry them out. Those that alter a
 * product's data or stock also name `told`, which announces the product afterwards.
 */
import type { CommandHandlers, CommandResult } from '../sync/commands/command'
import { afterCatalogChange } from './after-change'
import { upsertCategory } from './remote/category'
import { changeProduct, createProduct, deleteProduct, toggleProduct } from './remote/product'
import { changeStock, changeVariants } from './remote/stock'

/**
 * Takes the product from the handler's own result, so a `run` listed with it has to return
 * `productId`; otherwise the id would be NaN.
 */
const told = ({ productId }: CommandResult): undefined =>
  void afterCatalogChange({
    ids: [Number(productId)],
    reason: 'da edição remota do produto',
    source: 'product-remote',
    images: false,
  })

/** Products, stocks and categories that were changed in the cloud or on the phone. */
export const catalogCommands: CommandHandlers = {
  'product.create': { run: createProduct, afterwards: told },
  'product.update': { run: changeProduct, afterwards: told },
  'product.toggle': { run: toggleProduct },
  'product.delete': { run: deleteProduct },
  'product.variants_update': { run: changeVariants, afterwards: told },
  'stock.update': { run: changeStock, afterwards: told },
  'category.upsert': { run: upsertCategory, exchange: 'phone' },
}
