import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, note, time } from './figures'

const costs = 5000
const movements = 10_000

/** Five years of costs, and of money that was taken out of the drawers: some each day, never thousands in one. */
function giveCosts(db: Db): void {
  const day = "date('now', (n % 1800 - 1800) || ' days')"
  const numbers = (most: number) =>
    `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${most})`
  db.exec(`BEGIN;
    ${numbers(costs)} INSERT INTO cost_entries (kind, title, category, amount, entry_date, created_at, updated_at)
      SELECT iif(n % 5, 'expense', 'waste'), 'Custo ' || n, 'Categoria ' || n % 12, 10 + n % 90, ${day}, ${day}, ${day}
      FROM numbers;
    ${numbers(movements)} INSERT INTO cash_movements (cash_session_id, type, amount, note, created_at)
      SELECT (SELECT id FROM cash_sessions WHERE id > n % (SELECT max(id) FROM cash_sessions) ORDER BY id LIMIT 1), 'withdrawal', 5 + n % 50, 'Retirada ' || n, ${day} || 'T15:00:00.000Z'
      FROM numbers;
    COMMIT`)
}

/** What the costs page asks for again and again while somebody looks at it. */
export async function measureCosts(line: Line, db: Db): Promise<void> {
  heading(`The costs page, with ${costs} costs and ${movements} movements of the drawers`)
  giveCosts(db)
  const all = { dateFrom: '2000-01-01', dateTo: '2099-12-31', page: 1, pageSize: 12 }
  note({ name: 'costs:list', ms: await time(20, () => line.invoke('costs:list', all)), limit: { ms: 50 } })
  note({ name: 'costs:dashboard', ms: await time(20, () => line.invoke('costs:dashboard', all)), limit: { ms: 50 } })
}
