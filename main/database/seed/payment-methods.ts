/*
 * Gives a shop's `payment_methods` table its starting rows and puts existing rows right. An empty
 * table receives the whole list; one with rows receives just the codes that must exist and are
 * missing, so a method that the shop removed, such as `cash`, does not come back. Then all rows,
 * new ones included, pass through a repair of names, cash flag and return credit, which writes
 * back those that changed. On a table already in order a further run writes nothing.
 */
import type { PaymentKind } from '../../../common/selling/payment-kinds'
import { now } from '../../frame/clock'
import type { Db } from '../connection'
import { statement } from '../statements'

/**
 * `offered` goes into both `quick_access` and `active`: a 0 adds the method switched off and
 * without a button.
 */
type Seed = [
  code: string,
  name: string,
  kind: PaymentKind,
  provider: string,
  affectsCash: 0 | 1,
  offered: 0 | 1,
  order: number,
]

/** A provider's PIX and terminal methods wait until the provider is connected; until then PIX goes by the shop's key. */
const seeds: Seed[] = [
  ['cash', 'Dinheiro', 'cash', 'manual', 1, 1, 10],
  ['pix_manual', 'PIX manual', 'pix', 'manual', 0, 1, 20],
  ['pix_mp', 'PIX Checkout', 'pix', 'mercado_pago', 0, 0, 30],
  ['pix_pagbank', 'PIX PagBank', 'pix', 'pagbank', 0, 0, 35],
  ['pix_stone', 'PIX Stone', 'pix', 'stone', 0, 0, 37],
  ['debit_manual', 'Maquininha • Débito', 'debit_card', 'manual', 0, 1, 40],
  ['credit_manual', 'Maquininha • Crédito', 'credit_card', 'manual', 0, 1, 50],
  ['point_debit', 'Débito Mercado Pago Point', 'debit_card', 'mercado_pago_point', 0, 0, 60],
  ['point_credit', 'Crédito Mercado Pago Point', 'credit_card', 'mercado_pago_point', 0, 0, 70],
  ['credit_store', 'Fiado / convênio', 'credit', 'manual', 0, 1, 55],
]

/** What every shop must have, also one that has long had methods of its own. */
const alwaysPresent = new Set([
  'pix_manual',
  'pix_mp',
  'pix_pagbank',
  'pix_stone',
  'point_debit',
  'point_credit',
  'credit_store',
])
/**
 * Names for methods that join a shop which already has some: `point_debit` arrives there as
 * 'Débito Smart POS', but in an empty table as 'Débito Mercado Pago Point'.
 */
const laterNames: Record<string, string> = { point_debit: 'Débito Smart POS', point_credit: 'Crédito Smart POS' }

/**
 * A column that the repair is to change must stand here, in its SELECT and in its UPDATE.
 */
type Method = {
  id: number
  code: string
  name: string
  kind: string
  provider: string
  affects_cash: number
  fee_percent: number
  fee_fixed: number
  installment_fee_enabled: number
}

export function seedPaymentMethods(db: Db): void {
  const at = now()
  const codes = new Set(db.prepare<[], string>('SELECT code FROM payment_methods').pluck().all())
  // Fixed before the first insert, so the rows added below do not make a new shop look like an old
  // one.
  const first = codes.size === 0
  // Position alone ties `numbers` to the columns: affects_cash, quick_access, active, sort_order.
  const add = (code: string, name: string, kind: string, provider: string, numbers: number[]) =>
    statement(
      db,
      `INSERT INTO payment_methods
         (code, name, kind, provider, affects_cash, quick_access, active, sort_order, created_at, updated_at)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(code, name, kind, provider, ...numbers, at, at)
  for (const [code, name, kind, provider, affectsCash, offered, order] of seeds)
    if (first || (alwaysPresent.has(code) && !codes.has(code)))
      add(code, first ? name : (laterNames[code] ?? name), kind, provider, [affectsCash, offered, offered, order])
  // Active but without a quick button, in old and new shops alike.
  if (!codes.has('customer_credit'))
    add('customer_credit', 'Crédito de devolução', 'custom', 'customer_credit', [0, 0, 1, 90])
  repairMethods(db, at)
}

/** Whose switch is off has no button any more. Card terminals were made with it off, and had one all the same. */
export const keepTerminalButtons = (db: Db): void =>
  void db.prepare("UPDATE payment_methods SET quick_access = 1 WHERE provider = 'mercado_pago_point'").run()

const translations: Record<string, string> = {
  cash: 'Dinheiro',
  debit: 'Cartão de débito',
  'debit card': 'Cartão de débito',
  credit: 'Cartão de crédito',
  'credit card': 'Cartão de crédito',
}

/** Names that earlier versions gave, by code, and today's name for them. */
const formerNames: Record<string, { now: string; former: string[] }> = {
  pix_mp: { now: 'PIX Checkout', former: ['pix mercado pago', 'mercado pago pix', 'pix checkout'] },
  pix_manual: { now: 'PIX manual', former: ['pix / maquininha', 'pix manual', 'pix por chave'] },
  debit_manual: {
    now: 'Maquininha • Débito',
    former: ['cartão de débito', 'cartao de debito', 'débito', 'debito'],
  },
  credit_manual: {
    now: 'Maquininha • Crédito',
    former: ['cartão de crédito', 'cartao de credito', 'crédito', 'credito'],
  },
}

const plain = (name: string): string => name.trim().toLowerCase()

function repairMethods(db: Db, at: string): void {
  const methods = statement<Method>(
    db,
    // A repaired file may hold a row without its name, and nobody sells before this is done.
    `SELECT id, code, COALESCE(name, '') AS name, kind, provider, affects_cash, fee_percent, fee_fixed,
       installment_fee_enabled
     FROM payment_methods`,
  ).all()
  for (const method of methods) {
    // Corrections go into a copy, so that the row as read remains for the comparison below.
    const right: Method = { ...method }
    if (right.code === 'customer_credit')
      Object.assign(right, {
        kind: 'custom',
        provider: 'customer_credit',
        fee_percent: 0,
        fee_fixed: 0,
        installment_fee_enabled: 0,
      })
    // Follows from the kind alone, whatever the row said before.
    right.affects_cash = right.kind === 'cash' ? 1 : 0
    right.name = translations[plain(right.name)] ?? right.name
    // Looked up after the translation, as the two build on each other: `debit_manual` named
    // 'Debit' becomes 'Cartão de débito' and from there 'Maquininha • Débito'. A name the shop
    // chose itself matches neither list and stays.
    const renamed = formerNames[right.code]
    if (renamed?.former.includes(plain(right.name))) right.name = renamed.now
    // Both objects have their keys in the same order, since the copy only overwrites existing
    // ones, so equal text means equal rows. An unchanged row keeps its `updated_at`.
    if (JSON.stringify(right) === JSON.stringify(method)) continue
    statement(
      db,
      `UPDATE payment_methods SET name = @name, kind = @kind, provider = @provider, affects_cash = @affects_cash,
         fee_percent = @fee_percent, fee_fixed = @fee_fixed, installment_fee_enabled = @installment_fee_enabled,
         updated_at = @at
       WHERE id = @id`,
    ).run({ ...right, at })
  }
}
