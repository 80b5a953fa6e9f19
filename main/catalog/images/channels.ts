/*
 * Binds the channels for product photos, barcode lookup, mass catalog refresh and the shared image
 * library to their handlers. The wrappers below stack access rules around a handler, and the table
 * at the end decides which stack a channel gets. Each wrapper returns the handler's own type, so a
 * channel keeps its payload and result.
 */
import { byOperator, byOwner, byRight, byRule, fromHost, onHost } from '../../access/guards'
import { catalogEdit } from '../guard'
import { applyImageLibraryToProduct } from '../library/apply'
import { applyImageLibraryInBulk } from '../library/bulk'
import { downloadImageLibrarySelection, imageLibraryAccess, searchImageLibrary } from '../library/search'
import { lookupBarcodeProduct, suggestCentralProduct } from '../lookup/lookup'
import { applyCatalogRefresh, closeCatalogRefresh, nextCatalogRefresh, startCatalogRefresh } from '../lookup/refresh'
import { chooseGalleryImages, chooseProductImage } from './choose'

/**
 * A payload of `never` lets handlers with differently typed parameters all pass as H.
 */
type Handler = (payload: never) => unknown

/**
 * Puts the PIN rule around the catalog rule, whose right stays at its default, 'products'.
 */
const lookUp = <H extends Handler>(handler: H): H =>
  byRule(
    operator => operator !== null,
    'Entre com seu PIN antes de consultar produtos.',
    catalogEdit('O cadastro de produtos', handler),
  )

/**
 * Asks for two rights: 'products', the default of catalogEdit, and '*' from the inner rule.
 */
const refresh = <H extends Handler>(handler: H): H =>
  catalogEdit(
    'A atualização de nomes e fotos',
    // Owners and administrators hold every right.
    byRight('*', handler, 'Somente o proprietário ou administrador pode atualizar o catálogo em massa.'),
  )

/**
 * Begins the sentence of both Host rules below, so it must read as their subject.
 */
const library = 'A Biblioteca Compartilhada de Imagens'
const inLibrary = <H extends Handler>(action: string, handler: H): H =>
  byOwner(action, onHost(library, fromHost(`${library} só pode ser alterada pelo computador Host.`, handler)))

export const catalogImageChannels = byOperator({
  'product:choose-image': chooseProductImage,
  'product:choose-gallery-images': chooseGalleryImages,
  'products:barcode-lookup': lookUp(lookupBarcodeProduct),
  'products:central-suggest': lookUp(suggestCentralProduct),
  'products:catalog-refresh:start': refresh(startCatalogRefresh),
  'products:catalog-refresh:next': refresh(nextCatalogRefresh),
  'products:catalog-refresh:apply': refresh(applyCatalogRefresh),
  'products:catalog-refresh:close': closeCatalogRefresh,
  'image-library:access': inLibrary('consultar a Biblioteca Compartilhada de Imagens', imageLibraryAccess),
  'image-library:search': inLibrary('pesquisar na Biblioteca Compartilhada de Imagens', searchImageLibrary),
  'image-library:download-selection': inLibrary(
    'usar uma imagem da Biblioteca Compartilhada no cadastro',
    downloadImageLibrarySelection,
  ),
  'image-library:apply': inLibrary('aplicar imagens da Biblioteca Compartilhada', applyImageLibraryToProduct),
  'image-library:bulk-apply': inLibrary(
    'atualizar imagens em massa pela Biblioteca Compartilhada',
    applyImageLibraryInBulk,
  ),
})
