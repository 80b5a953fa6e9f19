import { synchronizeAfterStart } from '../sync/everything'
import { runCacheMaintenance } from './cache-maintenance'

/** Work that repeats while the program runs. A failure is logged and never stops the next round. */
export type Timer = { name: string; firstMs: number; everyMs: number; run(): unknown }

export const timers: Timer[] = [
  { name: 'Limpeza semanal', firstMs: 12_000, everyMs: 6 * 3_600_000, run: () => runCacheMaintenance() },
  { name: 'Sincronização inicial', firstMs: 12_000, everyMs: 0, run: synchronizeAfterStart },
]
