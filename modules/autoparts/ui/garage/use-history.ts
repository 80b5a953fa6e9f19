import { useEffect, useState } from 'react'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useAction } from '../../../../ui/shell/request'
import type { CustomerVehicleHistory } from '../../main/counter/garage/history'

/** The history of one car, asked for when somebody wants to read it. */
export function useHistory() {
  const [of, show] = useState<CustomerVehicleHistory>()
  const open = useAction('autoparts:customer-vehicles:history', show)
  useEffect(() => {
    if (open.error) notify(open.error, 'error')
  }, [open.error])
  return { of, open, busy: open.busy, close: () => show(undefined) }
}
