import type { CommandHandlers } from './command'
import { catalogCommands } from './goods/catalog-commands'
import { purchaseListCommands } from './goods/purchase-list'
import { cashCommands } from './host/cash'
import { saleCommands } from './host/sales'
import { masterCommands } from './master/master-commands'
import { mobileCommands } from './mobile/mobile-commands'
import { tableCommands } from './tables/table-commands'

/** Every type of command that this register obeys. */
export const remoteCommandHandlers: CommandHandlers = {
  ...cashCommands,
  ...saleCommands,
  ...masterCommands,
  ...catalogCommands,
  ...purchaseListCommands,
  ...mobileCommands,
  ...tableCommands,
}
