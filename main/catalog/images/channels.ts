import { applyImageLibraryToProduct } from '../library/apply'
import { applyImageLibraryInBulk } from '../library/bulk'
import { downloadImageLibrarySelection, imageLibraryAccess, searchImageLibrary } from '../library/search'
import { lookupBarcodeProduct, suggestCentralProduct } from '../lookup/lookup'
import { applyCatalogRefresh, closeCatalogRefresh, nextCatalogRefresh, startCatalogRefresh } from '../lookup/refresh'
import { chooseGalleryImages, chooseProductImage } from './choose'

export const catalogImageChannels = {
  'product:choose-image': chooseProductImage,
  'product:choose-gallery-images': chooseGalleryImages,
  'products:barcode-lookup': lookupBarcodeProduct,
  'products:central-suggest': suggestCentralProduct,
  'products:catalog-refresh:start': startCatalogRefresh,
  'products:catalog-refresh:next': nextCatalogRefresh,
  'products:catalog-refresh:apply': applyCatalogRefresh,
  'products:catalog-refresh:close': closeCatalogRefresh,
  'image-library:access': imageLibraryAccess,
  'image-library:search': searchImageLibrary,
  'image-library:download-selection': downloadImageLibrarySelection,
  'image-library:apply': applyImageLibraryToProduct,
  'image-library:bulk-apply': applyImageLibraryInBulk,
}
