/*
 * Times three things on the large shop: opening the database, refreshing the credit status and the
 * reminders. The first two come with a floor, the same work done with bare database calls, to tell
 * the program's share from SQLite's. The result is printed as one line of JSON.
 */
import { creditRefreshSearches, creditStatusRefresh } from '../../main/credit/status-refresh'
import { PdvDatabase } from '../../main/database/connection'
import { initDb } from '../../main/database/open'
import { businessDate } from '../../main/frame/clock'
import { state } from '../../main/frame/state'
import { openCompanyFolder } from '../example-shop/company'
import { time } from './figures'
import { measureReminders } from './reminders'

/* Opens the large shop's database again and again, as the program does at its start, and looks what is owed by today. */

openCompanyFolder()
const path = state.databasePath
const ms = await time(9, () => {
  state.db.close()
  initDb()
})
/**
 * Changes no value but is a write all the same. It is prepared after the last reopening, since a
 * statement belongs to its connection.
 */
const write = state.db.prepare("UPDATE settings SET value = value WHERE key = 'tenant_id'")
const refresh = await time(25, () => {
  write.run()
  creditStatusRefresh()
})
const today = businessDate()
const searches = creditRefreshSearches.map(sql => state.db.prepare(sql))
const searching = await time(25, () => {
  write.run()
  for (const search of searches) search.all({ today })
})
const reminders = await measureReminders()
state.db.close()
const floor = await time(9, () => {
  const db = new PdvDatabase(path)
  db.pragma('journal_mode = WAL')
  db.prepare('SELECT name FROM sqlite_master').all()
  db.close()
})
console.log(JSON.stringify({ opening: { ms, floor }, refresh: { ms: refresh, floor: searching }, reminders }))
process.exit(0)
