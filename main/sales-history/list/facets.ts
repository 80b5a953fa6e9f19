/*
 * Turns the sales of a range of days into the choices of the list's filters. One query reads the
 * distinct combinations of computer, register, shift, operator and payment from the kept sums, and
 * each facet takes a value and a label from those rows. Everything then passes through `distinct`,
 * where the first label of a value wins, so the order in which pairs are handed over decides what
 * people read. Payment methods need two more sources, since a split sale does not name its ways
 * itself.
 */
import { ownRegister } from '../../computer/register'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { inRange, withSession } from './local-filter'
import { paymentWays } from './payment-ways'
import type { SalesFacet, SalesFacets, SalesRange } from './types'

/**
 * A shift that is not listed here is shown by its stored value.
 */
const shiftNames: Record<string, string> = { morning: 'Manhã', afternoon: 'Tarde', night: 'Noite', dawn: 'Madrugada' }

type Kind = {
  device_key: string
  device_name: string
  register_code: string
  work_shift: string
  operator_id: number
  operator_name: string
  payment_method: string
}

/** What the filters offer: whatever occurs in the sales of these days, whichever other filters are set. */
export function salesFacets(db: Db, range: SalesRange): SalesFacets {
  // A sale without a session still gets a row: its computer becomes 'local', its register '' and
  // its shift at last 'morning'. The shift falls back as in `matchingSales`, so that a choice
  // finds the sales it came from.
  const kinds = statement<Kind>(
    db,
    `SELECT DISTINCT COALESCE(NULLIF(c.device_fingerprint, ''), 'local') AS device_key,
       COALESCE(NULLIF(c.device_name, ''), 'Este computador') AS device_name, COALESCE(c.register_code, '') AS register_code,
       COALESCE(NULLIF(c.work_shift, ''), NULLIF(u.work_shift, ''), 'morning') AS work_shift,
       COALESCE(NULLIF(s.operator_id, 0), c.operator_id, 0) AS operator_id,
       COALESCE(u.name, NULLIF(s.operator_name, ''), NULLIF(c.operator_name, ''), 'Operador') AS operator_name,
       s.payment_method
     FROM ${withSession('sales_sums')} WHERE ${inRange(range)}`,
  ).all({ ...range })
  // An operator id of 0 becomes '' here, and `distinct` drops it: nobody can be filtered by it.
  const facet = (value: keyof Kind, label: keyof Kind) =>
    distinct(kinds.map(kind => [String(kind[value] || ''), String(kind[label])]))
  return {
    paymentMethods: paymentMethods(db, range, kinds),
    devices: distinct(computers(kinds)).sort(byLabel),
    registers: facet('register_code', 'register_code').sort(byLabel),
    operators: facet('operator_id', 'operator_name').sort(byLabel),
    shifts: facet('work_shift', 'work_shift').map(({ value }) => ({ value, label: shiftNames[value] ?? value })),
  }
}

/** This computer has several names in what is stored, and people know it by that of its registers. */
function computers(kinds: readonly Kind[]): [value: string, label: string][] {
  // Rows under the fingerprint itself go first, so their label outlives those of the older names
  // folded into it. With 'local' among the names, 'Este computador' gives way to 'Escritório'.
  const { fingerprint, names } = ownRegister()
  const isNamed = ({ device_key }: Kind) => device_key === fingerprint
  return [...kinds.filter(isNamed), ...kinds.filter(kind => !isNamed(kind))].map(({ device_key, device_name }) => [
    names.includes(device_key) ? fingerprint : device_key,
    device_name,
  ])
}

/** The first label of a value stays. */
function distinct(pairs: readonly (readonly [value: string, label: string])[]): SalesFacet[] {
  // A Map keeps the order of insertion, so choices stay in the order of their first occurrence
  // until a caller sorts them.
  const labels = new Map<string, string>()
  for (const [value, label] of pairs) if (value && !labels.has(value)) labels.set(value, label)
  return [...labels].map(([value, label]) => ({ value, label }))
}

const byLabel = (one: SalesFacet, other: SalesFacet) => one.label.localeCompare(other.label, 'pt-BR')

/** All ways of paying that the shop has, and those of these days that it has no more. */
function paymentMethods(db: Db, range: SalesRange, kinds: readonly Kind[]): SalesFacet[] {
  const registered = statement<{ code: string; name: string }>(
    db,
    "SELECT code, name FROM payment_methods WHERE code <> ''",
  ).all()
  // Codes that are registered skip the query that `wasUsed` makes for each remaining way.
  const known = new Set(registered.map(({ code }) => code))
  // Of several names for one code, the last in the alphabet.
  const former = paymentWays(db)
    .toReversed()
    .filter(({ code }) => !known.has(code) && wasUsed(db, range, code))
  // A sale without payments, such as one on credit, tells its way only here. The code serves as
  // name, so these come last and never displace a proper one.
  const own = kinds.map(({ payment_method }) => ({ code: payment_method, name: payment_method }))
  // 'mixed' says only that there were several ways, and those come from the payments.
  const all = [...registered, ...former, ...own].filter(({ code }) => code !== 'mixed')
  return distinct(all.map(({ code, name }) => [code, name || code])).sort(byLabel)
}

/**
 * One matching payment is enough. The sale must be called `s`, because `inRange` names its day
 * that way.
 */
const wasUsed = (db: Db, range: SalesRange, code: string): boolean =>
  statement(
    db,
    `SELECT 1 FROM sale_payments p JOIN sales s ON s.id = p.sale_id WHERE p.method_code = @code AND ${inRange(range)} LIMIT 1`,
  ).get({ ...range, code }) !== undefined
