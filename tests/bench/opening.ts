import { PdvDatabase } from '../../main/database/connection'
import { initDb } from '../../main/database/open'
import { state } from '../../main/frame/state'
import { openCompanyFolder } from '../example-shop/company'
import { time } from './figures'

/* Opens the large shop's database again and again, as the program does at its start. */

openCompanyFolder()
const path = state.databasePath
const ms = await time(9, () => {
  state.db.close()
  initDb()
})
state.db.close()
const floor = await time(9, () => {
  const db = new PdvDatabase(path)
  db.pragma('journal_mode = WAL')
  db.prepare('SELECT name FROM sqlite_master').all()
  db.close()
})
console.log(JSON.stringify({ ms, floor }))
process.exit(0)
