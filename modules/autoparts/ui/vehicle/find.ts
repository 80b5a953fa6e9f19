import type { Page } from '../../../../main/frame/paging'
import { rendererApi } from '../../../../ui/shell/client'
import type { ListedVehicle } from '../../main/records'
import type { VehicleFilters } from '../../main/vehicles/list'

/** The catalog's vehicles for a short list under a field. */
export async function findVehicles(filters: Omit<VehicleFilters, 'page' | 'pageSize'>): Promise<ListedVehicle[]> {
  const answer = await rendererApi.invoke('autoparts:vehicles:list', filters)
  return Array.isArray(answer) ? answer : answer.rows
}

/** One page of them. */
export const vehiclePage = (filters: VehicleFilters & { page: number }): Promise<Page<ListedVehicle>> =>
  rendererApi.invoke('autoparts:vehicles:list', filters) as Promise<Page<ListedVehicle>>

/** A model of the price table, of which the years are other rows. */
export const isBaseModel = ({ source, source_year_id }: Pick<ListedVehicle, 'source' | 'source_year_id'>): boolean =>
  source === 'fipe' && !source_year_id
