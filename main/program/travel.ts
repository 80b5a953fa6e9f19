import { petSources } from '../../modules/petshop/main/travel/sources'
import { petLists } from '../../modules/petshop/main/travel/take-over'
import { operatorSource } from '../access/operators/travel'
import { categoryKind, categorySource } from '../catalog/travel'
import { customerKind, customerSource } from '../customers/travel'
import { entryKind, entrySource } from '../finance/travel'
import { reminderKind, reminderSource } from '../notifications/travel'
import { methodKind, methodSource } from '../payments/travel'
import { shelfCountLists, shelfCountSource } from '../stock/away/travel'
import { purchaseListSource } from '../stock/purchase-list/travel'
import { supplierKind, supplierProductLists, supplierProductSource, supplierSource } from '../stock/suppliers/travel'
import type { MasterKind, OwnLists, Source } from '../sync/people/master/travel'
import { tableSource } from '../tables/travel'
import { vendorKind, vendorSource } from '../team/travel'

/** What the Host's copy carries, for the terminals, the owner's phone and the cloud's panel. */
export const programSources: readonly Source[] = [
  operatorSource,
  categorySource,
  customerSource,
  supplierSource,
  supplierProductSource,
  vendorSource,
  methodSource,
  reminderSource,
  entrySource,
  tableSource,
  purchaseListSource,
  shelfCountSource,
  ...petSources,
]

/** What a terminal takes over of it. In this order each record finds those that it names: a customer the vendor. */
export const programKinds: readonly (MasterKind | OwnLists)[] = [
  categoryKind,
  vendorKind,
  supplierKind,
  supplierProductLists,
  customerKind,
  methodKind,
  reminderKind,
  entryKind,
  shelfCountLists,
  petLists,
]
