import { autopartsSalePart } from '../../modules/autoparts/main/vehicles/sale-part'
import { gasSalePart } from '../../modules/gas/main/sale-part'
import { petshopSalePart } from '../../modules/petshop/main/sale/sale-part'
import { repairsSalePart } from '../../modules/repairs/main/sale-part'
import { debtSalePart } from '../credit/owner/sale-part'
import { kitchenSalePart } from '../kitchen/sale-part'
import { onlineOrderSalePart } from '../online-orders/till/sale-part'
import { quoteSalePart } from '../quotes/sale-part'
import type { SalePart } from '../sale/parts'
import { countedShelfSalePart } from '../stock/away/counted'
import { tableSalePart } from '../tables/sale-part'

/** In the order in which they are asked and told: a vehicle that the till names takes the place of its quote's. */
export const programSaleParts: SalePart[] = [
  quoteSalePart,
  repairsSalePart,
  tableSalePart,
  onlineOrderSalePart,
  kitchenSalePart,
  autopartsSalePart,
  petshopSalePart,
  gasSalePart,
  // After all that a sale can charge.
  countedShelfSalePart,
  debtSalePart,
]
