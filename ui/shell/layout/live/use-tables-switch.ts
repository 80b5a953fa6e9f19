import { useState } from 'react'
import { useOnce } from '../use-once'
import { usePageEvent } from '../use-polling'
import { ask } from './later'

/** A restaurant may leave its tables alone for a while. */
export function useTablesSwitch(): boolean {
  const [on, setOn] = useState(true)
  async function read() {
    try {
      const rows = await ask('db:list', { table: 'settings' })
      if (rows) setOn(rows.find(({ key }) => key === 'tables_commands_enabled')?.value !== '0')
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
