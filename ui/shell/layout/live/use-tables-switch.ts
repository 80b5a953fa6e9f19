import { useState } from 'react'
import { usePageEvent } from '../../page-events'
import { readSettings } from '../../settings/read-settings'
import { useOnce } from '../use-once'

/** A restaurant may leave its tables alone for a while. */
export function useTablesSwitch(): boolean {
  const [on, setOn] = useState(true)
  async function read() {
    try {
      setOn((await readSettings()).tables_commands_enabled !== '0')
    } catch {
      // The next change asks again.
    }
  }
  useOnce(() => void read())
  usePageEvent<{ tablesCommandsEnabled?: unknown } | null>('quorvo:settings-changed', change => {
    const chosen = change?.tablesCommandsEnabled
    if (chosen === undefined) read()
    else setOn(chosen !== false && chosen !== '0' && chosen !== 0)
  })
  return on
}
