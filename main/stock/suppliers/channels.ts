/*
 * Maps the supplier channels to their handlers. The whole table goes through byOperator, and the
 * four channels that change suppliers or their prices are also wrapped in byOwnerOnHost. A new
 * channel that writes needs the same wrapping.
 */
import { byOperator, byOwnerOnHost } from '../../access/guards'
import { archiveSuppliers, type SupplierDeletion } from './archive'
import { chooseCatalogFile, openCatalog } from './catalog-file'
import { supplierDetail, supplierOverview } from './overview'
import { searchSupplierPicker } from './picker'
import { removeSupplierPrice, saveSupplierPrice, supplierPrices } from './price-catalog'

const suppliers = 'Os fornecedores'
const prices = 'O catálogo dos fornecedores'

/**
 * The single deletion shares the bulk code: a filled ids list wins, otherwise id 7 becomes the
 * list [7].
 */
export const supplierChannels = byOperator({
  'suppliers:picker-search': searchSupplierPicker,
  'suppliers:overview': supplierOverview,
  'supplier:detail': supplierDetail,
  'suppliers:delete': byOwnerOnHost(suppliers, ({ id, ids, pin, reason }: SupplierDeletion & { id?: unknown }) =>
    archiveSuppliers({ ids: Array.isArray(ids) && ids.length ? ids : [id], pin, reason }),
  ),
  'suppliers:bulk-delete': byOwnerOnHost(suppliers, archiveSuppliers),
  'supplier-products:list': supplierPrices,
  'supplier-products:save': byOwnerOnHost(prices, saveSupplierPrice),
  'supplier-products:delete': byOwnerOnHost(prices, removeSupplierPrice),
  'supplier:choose-catalog': chooseCatalogFile,
  'supplier:open-catalog': openCatalog,
})
