import { scheduleOperationalSync } from '../../../main/changes/schedule'
import { bumpDataRevision } from '../../../main/frame/data-revision'

/** Tells the screens and the other computers what deliveries changed in the company's records. */
export function deliveriesChanged(): void {
  bumpDataRevision('gas-delivery')
  scheduleOperationalSync('dos clientes e vendas de entregas')
}
