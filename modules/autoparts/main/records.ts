import type {
  customerVehicles,
  partFitments,
  partLocations,
  partRelations,
  partVehicles,
  partWarranties,
  saleVehicles,
  vehicleCatalogs,
  workshopOrders,
} from '../../../main/database/schema/autoparts'
import type { products } from '../../../main/database/schema/catalog'
import type { RowOf } from '../../../main/database/schema/table'
import type { RelationType } from '../common/relation'

export type ProductRow = RowOf<typeof products>

export type VehicleRow = RowOf<typeof partVehicles>
/** A vehicle of the catalog as lists show it. */
export type ListedVehicle = VehicleRow & { label: string; fitment_count: number }

export type Compatibility = 'confirmed' | 'check' | 'incompatible'
export type FitmentRow = RowOf<typeof partFitments>

export type RelationRow = Omit<RowOf<typeof partRelations>, 'relation_type'> & { relation_type: RelationType }

export type LocationRow = RowOf<typeof partLocations>
export type CatalogState = RowOf<typeof vehicleCatalogs>

/** A product as the shop's searches find it. */
export type FoundPart = ProductRow & {
  application_count: number
  kit_component_count: number
  /** Of a kit, how many its parts are enough for. */
  autoparts_available_stock: number
}

export type CustomerVehicleRow = RowOf<typeof customerVehicles>
export type ListedCustomerVehicle = CustomerVehicleRow & {
  customer_name: string
  customer_phone: string
  customer_document: string
  work_order_count: number
  warranty_count: number
}

/** The vehicle that a sale or a quote is for. */
export type SoldVehicle = Omit<RowOf<typeof saleVehicles>, 'sale_id'> & { label: string }

export type WorkshopOrderRow = RowOf<typeof workshopOrders>
export type WarrantyRow = RowOf<typeof partWarranties>
