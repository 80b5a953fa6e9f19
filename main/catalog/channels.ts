/*
 * Ties the channel names of products and categories to the functions that answer them. The whole
 * table passes through byOperator, and the entries that edit the catalog are also wrapped in
 * catalogEdit with a Portuguese phrase for what is being edited. Reading, listing and the code
 * sheet are handed over without that second wrapper.
 */
import { byOperator } from '../access/guards'
import { namingFields } from '../frame/field-refusal'
import { setProductBulkFraction } from './bulk/fraction'
import { listProductIds, productSelection } from './bulk/list'
import { setProductBulkStatus } from './bulk/status'
import { bulkUpdateProducts } from './bulk/update'
import { bulkUpdateCategories, deleteCategories, saveCategory } from './categories'
import { productCodeSheet } from './code-sheet/code-sheet'
import { generateInternalCode } from './codes/internal-codes'
import { catalogEdit } from './guard'
import { archiveProducts } from './product/archive'
import { setComponentStock } from './product/component-stock'
import { duplicateProducts } from './product/duplicate'
import { productHistory } from './product/history/history'
import { getProduct, previewProductRecipe, recipeOptions } from './product/read'
import { saveProduct } from './product/save'

/**
 * A new channel that changes catalog data belongs inside catalogEdit like its neighbours, because
 * byOperator alone does not set it apart from a reading one. The stock entry passes 'adjust_stock'
 * as a third argument, which the others leave out. What namingFields returns is spread into the
 * table, so it has to stay keyed by channel name.
 */
export const catalogChannels = byOperator({
  'products:get': getProduct,
  ...namingFields({ 'products:save': catalogEdit('Os produtos e o estoque mestre', saveProduct) }),
  'products:recipe-preview': previewProductRecipe,
  'products:recipe-options': recipeOptions,
  'products:component-stock-set': catalogEdit('A edição manual do estoque', setComponentStock, 'adjust_stock'),
  'products:generate-internal-code': catalogEdit('O cadastro de produtos', generateInternalCode),
  'products:code-sheet': productCodeSheet,
  'products:duplicate': catalogEdit('Os produtos', duplicateProducts),
  'products:delete': catalogEdit('Os produtos', archiveProducts),
  'products:transactions': productHistory,
  'products:bulk-status': catalogEdit('Os produtos', setProductBulkStatus),
  'products:bulk-fraction': catalogEdit('O fracionamento dos produtos', setProductBulkFraction),
  'products:bulk-update': catalogEdit('A edição em massa de produtos', bulkUpdateProducts),
  'products:list-ids': listProductIds,
  'products:selection-list': productSelection,
  'categories:save': catalogEdit('As categorias e os produtos', saveCategory),
  'categories:bulk-update': catalogEdit('As categorias e os produtos', bulkUpdateCategories),
  'categories:delete': catalogEdit('As categorias e os produtos', deleteCategories),
})
