import { cashCommands } from '../cash/commands'
import { catalogCommands } from '../catalog/commands'
import { customerCommands } from '../customers/commands'
import { financeCommands } from '../finance/commands'
import { phoneCommands } from '../sale/commands'
import { saleCommands } from '../sales-history/commands'
import { purchaseListCommands } from '../stock/purchase-list/commands'
import { supplierCommands } from '../stock/suppliers/commands'
import type { CommandHandlers } from '../sync/commands/command'
import { tableCommands } from '../tables/phone/commands'

/** What each subsystem does when the Host, the owner's phone or the cloud's panel ask for it. */
export const programCommands: readonly CommandHandlers[] = [
  cashCommands,
  saleCommands,
  customerCommands,
  supplierCommands,
  financeCommands,
  catalogCommands,
  purchaseListCommands,
  phoneCommands,
  tableCommands,
]
