import type { Fields } from '../../../../common/fields'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { notify } from '../../../shell/kit/notices/notify'
import { CustomerPetsTab, CustomerVehiclesTab } from '../../later'
import { isStored } from '../customer'

export type AssetModule = 'autoparts' | 'petshop'

/** Brought by the shop's line of business; undefined while there is none for it. */
const panels = { autoparts: CustomerVehiclesTab, petshop: CustomerPetsTab }

export const hasAssets = (module: AssetModule | undefined): module is AssetModule => !!module && !!panels[module]

/** What belongs to the customer beside the sales: vehicles, or animals. */
export function CustomerModuleAssets({ businessModule, customer }: { businessModule: AssetModule; customer: Fields }) {
  const Panel = panels[businessModule]
  if (!isStored(customer))
    return (
      <EmptyState
        title="Salve primeiro os dados do cliente"
        text="Depois o sistema libera o vínculo de veículo, moto ou animal sem duplicar o cadastro."
      />
    )
  return Panel && <Panel customer={customer} notify={notify} />
}
