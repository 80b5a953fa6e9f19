import { neighbours } from '../checkout/sale/neighbours'
import { checkoutPort } from '../pos/checkout-port'
import { fillTablePartials } from './partial/pay'
import { keepPartialWithPayment } from './partial/state'
import { noticeLaterDishes, sendCartToPreparation } from './till/kitchen'
import { rereadTable } from './till/read'
import { keepTablesSaved, saveTableTab } from './till/save'
import { markTableSettledAfterSale } from './till/settle'
import { TableHead } from './till/TableHead'
import { openTablesBoard, TablesButton } from './till/TablesButton'

/** Brings a restaurant's tables and its kitchen to the till. */
export function bringTablesToTill(): void {
  neighbours.tables = {
    save: saveTableTab,
    reread: rereadTable,
    settled: markTableSettledAfterSale,
    openBoard: openTablesBoard,
  }
  neighbours.kitchen = { send: sendCartToPreparation }
  Object.assign(checkoutPort, {
    Tables: TablesButton,
    TableHead,
    rereadTable,
  } satisfies Partial<typeof checkoutPort>)
  fillTablePartials()
  keepPartialWithPayment()
  keepTablesSaved()
  noticeLaterDishes()
}
