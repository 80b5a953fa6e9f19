import { recordOf, storedRecord } from '../../common/json'
import type { Day, Till } from './day'

/*
 * When nothing waits any more, one more exchange sends nothing and changes nothing, neither on a computer nor in the cloud.
 */

/** When the last exchange was and how it went, and the Host's copy of the others' sales, which it renews on its own. */
const ofTheExchange = /^(settings|sqlite_.*|host_.*)$/

export async function once(day: Day): Promise<string[]> {
  const before = day.tills.map(tablesOf)
  const cloudBefore = cloudOf(day)
  const { revision } = day.company.account.master
  const asked = day.company.cloud.calls.length
  for (const at of day.tills.keys()) await day.exchange(at, 'hand')
  const sent = day.company.cloud.calls
    .slice(asked)
    .filter(({ method }) => method !== 'GET')
    .flatMap(({ route, body }) =>
      lists(body)
        .filter(([name]) => !regular.has(name))
        .map(([name, rows]) => `Once more, ${route} sends ${rows.length} ${name}`),
    )
  const changed = day.tills.flatMap((till, at) => {
    const now = tablesOf(till)
    return [...now].flatMap(([name, rows]) => {
      const old = before[at]!.get(name)!
      if (rows === old) return []
      return `Once more, computer ${at + 1} changes ${name}: ${differing(old, rows)}`
    })
  })
  const { master } = day.company.account
  if (master.revision > revision)
    changed.push(`Once more, the Host sends ${JSON.stringify(lists(recordOf(master.changes.at(-1)?.delta)))}`)
  const cloud =
    cloudOf(day) === cloudBefore ? [] : [`Once more, the cloud changes: ${differing(cloudBefore, cloudOf(day))}`]
  return [...sent, ...changed, ...cloud]
}

const lists = (request: object) =>
  Object.entries(request).filter((part): part is [string, unknown[]] => Array.isArray(part[1]) && part[1].length > 0)

/** Whole lists that are sent every time. */
const regular = new Set(['cashSessions', 'expenses', 'operatorSessions', 'hardwareLegacyHashes'])

function tablesOf({ db }: Till): Map<string, string> {
  const names = db.prepare<[], string>("SELECT name FROM sqlite_master WHERE type = 'table'").pluck().all()
  return new Map(
    names
      .filter(name => !ofTheExchange.test(name))
      .map(name => [
        name,
        db
          .prepare<[], object>(`SELECT * FROM "${name}"`)
          .all()
          // Paper comes out in its own time.
          .map(row => JSON.stringify({ ...row, receipt_auto_print_json: undefined }))
          .join('\n'),
      ]),
  )
}

const cloudOf = ({ company: { account } }: Day): string =>
  JSON.stringify([[...account.catalog.values()], [...account.sales.values()], [...account.movements]])

/** The place where they part, for whoever looks for the reason. */
function differing(before: string, after: string): string {
  const [old, now] = [before, after].map(rows => rows.split('\n'))
  const row = now!.findIndex((text, index) => text !== old![index])
  const [was, is] = [old![row], now![row]].map(text => storedRecord(text))
  const columns = Object.keys(is!).filter(column => JSON.stringify(was![column]) !== JSON.stringify(is![column]))
  if (columns.length) return columns.map(column => `${column} ${was![column]} is ${is![column]}`).join(', ')
  const at = [...after].findIndex((letter, index) => letter !== before[index])
  const around = (text: string) => text.slice(Math.max(0, at - 60), at + 60)
  return `…${around(before)}… is …${around(after)}…`
}
