import { useEffect, useState } from 'react'
import { numberOf } from '../../../common/fields'
import { usePageEvent } from '../../shell/page-events'
import { readSettings } from '../../shell/settings/read-settings'

/** Seats of a new table, and whether this shop's tills send to a kitchen. */
export function useTableSettings() {
  const [known, setKnown] = useState({ capacity: 4, cooks: false })
  const read = () =>
    void readSettings()
      .then(settings =>
        setKnown({
          capacity: Math.max(1, numberOf(settings.tables_default_capacity) || 4),
          cooks: settings.restaurant_kitchen_enabled === '1',
        }),
      )
      .catch(() => {})
  useEffect(read, [])
  usePageEvent('quorvo:settings-changed', read)
  return known
}
