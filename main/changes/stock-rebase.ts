import { randomUUID } from 'node:crypto'
import { positive, textOf } from '../../common/fields'
import { storedRecord } from '../../common/json'
import { getSetting, setSetting } from '../frame/settings'

type StockRebase = { from: number; token: string }

const marker = 'inventory_rebase535'
const checked = 'inventory_rebase535_checked'

function read(): StockRebase | null {
  const { from, token } = storedRecord<StockRebase>(getSetting(marker))
  return typeof from === 'number' && from >= 0 && textOf(token) ? { from, token: textOf(token) } : null
}

function mark(from: unknown): StockRebase {
  const made = { from: Math.min(read()?.from ?? Number.POSITIVE_INFINITY, positive(from)), token: randomUUID() }
  setSetting(marker, JSON.stringify(made))
  return made
}

/**
 * From which revision of the catalog the cloud's stock is to be read again, because this computer's own changes arrived
 * there. A pull notes the mark with which it starts: one that was made meanwhile is left for the next pull.
 */
export const stockRebase = {
  read,
  mark,
  /** The first pull of a database reads all stock. */
  start: (): StockRebase | null => read() ?? (getSetting(checked) === '1' ? null : mark(0)),
  complete(observed: StockRebase | null | undefined): boolean {
    if (!observed || observed.token !== read()?.token) return false
    setSetting(marker, '')
    setSetting(checked, '1')
    return true
  },
}
