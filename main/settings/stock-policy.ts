import { deviceRoleState } from '../computer/role'
import { saleAllowsNegativeStock } from '../sale/stock/stock-policy'

/** Whether the shop sells what its stock lacks, and on which computer that is decided. */
export function readStockPolicy() {
  const { role, hostName } = deviceRoleState()
  return {
    ...{ ok: true, allowNegative: saleAllowsNegativeStock() },
    ...{ managedBy: 'host', canEdit: role !== 'terminal', hostName },
  }
}
