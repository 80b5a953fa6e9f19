import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { PdvDatabase } from '../../main/database/connection'
import { sha256 } from '../../main/frame/sha256'
import { ownerPin as pin } from '../example-shop/record'
import { startBuilt } from '../program/line'
import { databaseOf, killWithin, makeShop, startAndLogIn } from './shop'

const goods = 8000

/** A scale's own program may read the file at any moment: it finds the old one or the new one. */
export async function killWhileLoadingScale(folder: string, kills: number, complain: (fault: string) => void) {
  const cloud = await startBuilt('cloud', ['--port', '0'], {})
  const env = await makeShop(folder, cloud.address).finally(() => cloud.process.kill())
  const { file, count } = prepare(folder)
  let { main, line } = await startAndLogIn(env, pin)
  const outcomes = { before: 0, after: 0 }
  const write = async (validityDays: number) => {
    const terms = { department: 1, validityDays }
    await line.invoke('scale:catalog-configure', terms)
    const { reviewHash } = await line.invoke('scale:catalog-preview', terms)
    return () => line.invoke('scale:catalog-export', { reviewHash })
  }
  try {
    const first = await write(0)
    const begun = performance.now()
    await first()
    let usual = performance.now() - begun

    for (let [kill, last] = [1, 0]; kill <= kills; kill++) {
      const answered = await killWithin(main, await write(kill), usual)
      const records = readFileSync(file, 'ascii').split('\r\n').slice(0, -1)
      const validities = [...new Set(records.map(record => Number(record.slice(15, 18))))]
      const there = validities[0] === kill
      outcomes[there ? 'after' : 'before']++
      usual *= there ? 0.85 : 1.15
      const whole = records.length === count && records.every(({ length }) => length === 150)
      if (!whole || validities.length > 1 || (!there && validities[0] !== last))
        complain(`load ${kill}: ${records.length} records of ${count}, validities ${validities}`)
      if (answered && !there) complain(`load ${kill}: was answered and is not there`)
      if (there) last = kill
      ;({ main, line } = await startAndLogIn(env, pin))
    }
  } finally {
    main.process.kill('SIGKILL')
  }
  return outcomes
}

/** A supermarket's goods, and the folder that somebody would have chosen. */
function prepare(data: string) {
  const readable = databaseOf(data)
  const db = new PdvDatabase(readable.name)
  readable.close()
  const add = db.prepare(
    `INSERT INTO products (name, sku, scale_code, price, unit, active, created_at, updated_at)
     VALUES ('Corte ' || @plu, 'CORTE' || @plu, @plu, 10, 'KG', 1, '2026-01-02', '2026-01-02')`,
  )
  db.transaction(() => {
    for (let n = 1; n <= goods; n++) add.run({ plu: String(100_000 + n) })
  })()
  const tenant = db.prepare<[], string>("SELECT value FROM settings WHERE key = 'tenant_id'").pluck().get()!
  const count = db
    .prepare<[], number>(
      "SELECT count(*) FROM products WHERE active = 1 AND scale_code <> '' AND COALESCE(deleted_at, '') = ''",
    )
    .pluck()
    .get()!
  db.close()

  const key = sha256(tenant.trim().toLowerCase()).slice(0, 16)
  const folder = join(data, `Quorvo-${key}`)
  const own = join(data, 'QuorvoOnline', 'scale-catalog518')
  mkdirSync(own, { recursive: true })
  writeFileSync(join(own, `${key}.json`), JSON.stringify({ root: data, folder }))
  return { file: join(folder, 'ITENSMGV.TXT'), count }
}
