import type { Fields } from '../../../../common/fields'
import { CustomerVehiclesTab } from '../../../../modules/autoparts/ui/garage/CustomerVehiclesTab'
import { CustomerPetsTab } from '../../../../modules/petshop/ui/customer/CustomerPetsTab'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { notify } from '../../../shell/kit/notices/notify'
import { isStored } from '../customer'

export type AssetModule = 'autoparts' | 'petshop'

/** Brought by the shop's line of business. */
const panels = { autoparts: CustomerVehiclesTab, petshop: CustomerPetsTab }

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
  return <Panel customer={customer} notify={notify} />
}
