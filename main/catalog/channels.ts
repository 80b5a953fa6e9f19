import { setProductBulkFraction } from './bulk/fraction'
import { listProductIds, productSelection } from './bulk/list'
import { setProductBulkStatus } from './bulk/status'
import { bulkUpdateProducts } from './bulk/update'
import { bulkUpdateCategories, deleteCategories, saveCategory } from './categories'
import { productCodeSheet } from './code-sheet/code-sheet'
import { generateInternalCode } from './codes/internal-codes'
import { archiveProducts } from './product/archive'
import { setComponentStock } from './product/component-stock'
import { duplicateProducts } from './product/duplicate'
import { productHistory } from './product/history'
import { getProduct, previewProductRecipe, recipeOptions } from './product/read'
import { saveProduct } from './product/save'

export const catalogChannels = {
  'products:get': getProduct,
  'products:save': saveProduct,
  'products:recipe-preview': previewProductRecipe,
  'products:recipe-options': recipeOptions,
  'products:component-stock-set': setComponentStock,
  'products:generate-internal-code': generateInternalCode,
  'products:code-sheet': productCodeSheet,
  'products:duplicate': duplicateProducts,
  'products:delete': archiveProducts,
  'products:transactions': productHistory,
  'products:bulk-status': setProductBulkStatus,
  'products:bulk-fraction': setProductBulkFraction,
  'products:bulk-update': bulkUpdateProducts,
  'products:list-ids': listProductIds,
  'products:selection-list': productSelection,
  'categories:save': saveCategory,
  'categories:bulk-update': bulkUpdateCategories,
  'categories:delete': deleteCategories,
}
