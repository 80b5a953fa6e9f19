/*
 * Ties the remote commands for products and stock to the functions that carry them out, and
 * announces most changes once they are stored.
 */
import { afterCatalogChange } from '../../../catalog/after-change'
import type { CommandHandlers, CommandResult } from '../command'
import { changeProduct, createProduct, deleteProduct, toggleProduct } from './product'
import { changeStock, changeVariants } from './stock'

/**
 * The void drops whatever the call returns, so nothing is added to the command's result and
 * nothing is waited for.
 */
const told = ({ productId }: CommandResult): undefined =>
  void afterCatalogChange({
    ids: [Number(productId)],
    reason: 'da edição remota do produto',
    source: 'product-remote',
    images: false,
  })

/** Products and stocks that were changed in the cloud. */
export const catalogCommands: CommandHandlers = {
  'product.create': { run: createProduct, afterwards: told },
  'product.update': { run: changeProduct, afterwards: told },
  'product.toggle': { run: toggleProduct },
  'product.delete': { run: deleteProduct },
  'product.variants_update': { run: changeVariants, afterwards: told },
  'stock.update': { run: changeStock, afterwards: told },
}
