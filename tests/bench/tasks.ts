/*
 * Fills the reminders with 5000 tasks, times the program listing them all, and removes them again.
 * The floor is the bare query plus one passage through JSON.
 */
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, note, time } from './figures'

const most = 5000

/** Most are done: what repeats each day leaves a line a day. */
export async function measureTasks(line: Line, db: Db): Promise<void> {
  heading(`${most} tasks`)
  // Every fifth n gives an active task whose completed_at is NULL, since the CASE has no ELSE:
  // 1000 are open and 4000 done.
  db.exec(`WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${most})
    INSERT INTO reminders (title, description, due_at, active, completed_at, notified_at, created_at, updated_at)
    SELECT 'Tarefa ' || n, 'Conferir com o fornecedor antes da entrega', '2026-03-10T13:00:00.000Z', n % 5 = 0,
      CASE WHEN n % 5 THEN '2026-03-10T14:00:00.000Z' END, '2026-03-10T13:00:00.000Z', '2026-03-01', '2026-03-01'
    FROM numbers`)
  const ms = await time(20, () => line.invoke('reminders:list', { includeCompleted: true }))
  const rows = db.prepare('SELECT * FROM reminders ORDER BY due_at')
  const floor = await time(20, () => JSON.parse(JSON.stringify(rows.all())))
  note({ name: 'reminders:list', ms, floor, limit: { ms: 50 } })
  // Has to come after both timings, for the floor reads the same rows.
  db.exec("DELETE FROM reminders WHERE title LIKE 'Tarefa %'")
}
