import { once } from 'node:events'
import { resolve } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { ownerPin } from '../example-shop/record'
import { openLine, startBuilt } from '../program/line'
import { databaseOf } from './database'
import { heading, note } from './figures'

/**
 * What is written without a reason wears out the disk, and has every open report computed anew. The hour takes a minute:
 * the program's clock runs faster.
 */
export async function measureQuietHour(env: NodeJS.ProcessEnv, folder: string): Promise<void> {
  heading('An hour in which nothing happens, updates included')
  const quickly = `--import=${pathToFileURL(resolve('tests/bench/quick-clock.mjs'))}`
  const main = await startBuilt('main', [], { ...env, QUORVO_TRY_UPDATE: '1', NODE_OPTIONS: quickly })
  try {
    const line = await openLine(main.address)
    await line.invoke('operator:login', { pin: ownerPin })
    const db = await databaseOf(line, folder)
    let known: unknown
    const isWritten = () => {
      const before = known
      known = db.pragma('data_version', { simple: true })
      return known !== before
    }
    // A start has things to put in order, and the day's copy to make; a busy computer takes longer for that.
    const latest = Date.now() + 120_000
    for (let last = Date.now(); Date.now() < Math.min(last + 15_000, latest); await pause(20))
      if (isWritten()) last = Date.now()

    let writes = 0
    for (const end = Date.now() + 60_000; Date.now() < end; await pause(20)) if (isWritten()) writes++
    db.close()
    line.close()
    note({ name: 'The database', ms: writes, unit: 'writes', limit: { ms: 0 } })
  } finally {
    main.process.kill('SIGKILL')
    await once(main.process, 'exit')
  }
}
