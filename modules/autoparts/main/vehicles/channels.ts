/*
 * Maps channel names to their handlers and puts a guard before each. What lists or reports goes
 * through `byOperator` as one group; what saves, deletes or downloads is wrapped one by one in
 * `byOwnerOnHost`, with a phrase that names the thing guarded. Where a handler wants a bare id, an
 * arrow takes the field out of the payload and runs it through `idOf`; its default `{}` lets a
 * call without a payload get that far instead of failing at the destructuring.
 */
import { idOf } from '../../../../common/fields'
import { byOperator, byOwnerOnHost } from '../../../../main/access/guards'
import { answerBeside } from '../../../../main/reports/reading/beside'
import { catalogPreferences, saveCatalogPreferences } from './agreed-preferences'
import { downloadYears } from './download/batch'
import { downloadModels } from './download/models'
import { catalogRun, startCatalogRun } from './download/whole'
import { syncYearsForBase } from './download/years'
import { listVehicles } from './list'
import { deleteVehicle, saveVehicle } from './save'
import { saleVehicle } from './sold-vehicle'
import { catalogFacets } from './summary'

/**
 * Given to the guards of both saving and deleting, so that the two name the catalog alike.
 */
const catalog = 'O catálogo de veículos Autopeças'

/** The catalog of vehicles and the vehicle of a sale. */
export const vehicleChannels = {
  ...byOperator({
    'autoparts:catalog-preferences:get': catalogPreferences,
    'autoparts:summary': () => answerBeside('catalogSummary', {}),
    'autoparts:facets': catalogFacets,
    'autoparts:vehicles:list': listVehicles,
    'autoparts:catalog:progress': catalogRun,
    'autoparts:sale-context:get': ({ saleId }: { saleId?: unknown } = {}) => saleVehicle(idOf(saleId)),
  }),
  'autoparts:catalog-preferences:save': byOwnerOnHost('A seleção de catálogos Autopeças', saveCatalogPreferences),
  'autoparts:vehicles:save': byOwnerOnHost(catalog, saveVehicle),
  'autoparts:vehicles:delete': byOwnerOnHost(catalog, deleteVehicle),
  'autoparts:catalog:sync': byOwnerOnHost('A sincronização do catálogo FIPE', downloadModels),
  'autoparts:catalog:sync-years': byOwnerOnHost(
    'Os anos do catálogo FIPE',
    ({ vehicleId }: { vehicleId?: unknown } = {}) => syncYearsForBase(idOf(vehicleId)),
  ),
  'autoparts:catalog:sync-years-batch': byOwnerOnHost('A sincronização completa dos anos FIPE', downloadYears),
  'autoparts:catalog:download': byOwnerOnHost('A sincronização completa do catálogo FIPE', startCatalogRun),
}
