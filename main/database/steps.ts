import { repairScaleCodesAtOpening } from '../catalog/codes/scale-codes'
import { installCodeGuards } from '../catalog/codes/schema'
import { installComboLinks, rebuildComboLinks } from '../catalog/combos'
import { installCatalogSearch } from '../catalog/search'
import { installCustomerSearch } from '../customers/schema'
import { installFinanceHistory } from '../finance/history'
import { installNoticeIndexes } from '../notifications/indexes'
import { syncPixAtOpening } from '../payments/pix-mode'
import { installRecordIndexes } from '../records/indexes'
import { installProductLookup } from '../sale/pos/lookup-schema'
import { refreshLowStockAlerts } from '../stock/alerts'
import { installSyncIndexes } from '../sync/indexes'
import type { Db } from './connection'
import { forgetOpenedPackages } from './repairs/opened-packages'

/** One repeatable piece of schema or repair work. It runs at every opening and changes nothing the second time. */
export type SchemaStep = (db: Db) => void

/** What subsystems add to the schema, in order, after the tables themselves exist. */
export const schemaSteps: SchemaStep[] = [
  installProductLookup,
  installCodeGuards,
  installComboLinks,
  installCatalogSearch,
  installCustomerSearch,
  installFinanceHistory,
  installRecordIndexes,
  installSyncIndexes,
  installNoticeIndexes,
]

/**
 * What subsystems repair or refresh once the settings and first records exist and `state.db` is the open company's.
 * A step costs nothing when there is nothing to do: the shop waits for it at every start.
 */
export const openingSteps: SchemaStep[] = [
  repairScaleCodesAtOpening,
  rebuildComboLinks,
  forgetOpenedPackages,
  syncPixAtOpening,
  refreshLowStockAlerts,
]
