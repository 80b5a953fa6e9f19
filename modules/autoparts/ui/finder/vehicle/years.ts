import { type Fields, idOf } from '../../../../../common/fields'
import { rendererApi } from '../../../../../ui/shell/client'
import { notify } from '../../../../../ui/shell/kit/notices/notify'
import { withClientTimeout } from '../../../../../ui/shell/with-timeout'
import type { ListedVehicle } from '../../../main/records'
import { findVehicles } from '../../vehicle/find'

/** Longer nobody at the counter waits for the price table. */
const patienceMs = 4000

const single = (rows: readonly ListedVehicle[]) => rows.filter(row => row.year_start > 0)

/** The years of a model that this computer has, else those of the price table; none without a network. */
export async function yearsOf({ id, make, model, vehicle_type: vehicleType }: Fields): Promise<ListedVehicle[]> {
  const here = single(await findVehicles({ make, model, vehicleType }).catch(() => []))
  if (here.length) return here
  try {
    const asked = rendererApi.invoke('autoparts:catalog:sync-years', { vehicleId: idOf(id) })
    const { count, vehicles } = await withClientTimeout(asked, patienceMs)
    notify(`${idOf(count)} anos FIPE carregados. Escolha o ano exato do veículo.`)
    return single(vehicles)
  } catch {
    return []
  }
}
