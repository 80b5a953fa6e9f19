/*
 * Creates, changes and switches payment methods in the payment_methods table. A save checks the
 * form against the stored row, turns it into column values, and only then writes and reads the row
 * back in one transaction. The data revision is raised after that transaction has succeeded, and
 * the caller gets the decorated row. PIX methods are special on both paths: their kind and
 * availability cannot be changed here, though a save may change their fees.
 */
import { type Fields, idOf, isSet, numberOf, positive, textOf } from '../../common/fields'
import { feeModeOf, parseInstallmentFeeSchedule, withFixed, withPercent } from '../../common/pricing/method-fees'
import { asPaymentKind } from '../../common/selling/payment-kinds'
import { normalizedImportHeader } from '../../common/text'
import { paymentMethods } from '../database/schema/sales'
import { statement } from '../database/statements'
import { insertRow, updateRow } from '../database/write-row'
import { now } from '../frame/clock'
import { bumpDataRevision } from '../frame/data-revision'
import { state } from '../frame/state'
import { type DecoratedPaymentMethod, decoratePaymentMethodRow, hasPayments, type PaymentMethod } from './methods'

const providers = ['manual', 'mercado_pago', 'pagbank', 'stone', 'mercado_pago_point']
/**
 * Falls back instead of refusing: a provider of "tef" is stored as "manual".
 */
const oneOf = (known: readonly string[], value: unknown, otherwise: string) =>
  known.find(one => one === value) ?? otherwise

/**
 * The column goes into the SQL as text, which works because its type allows two fixed names; the
 * value is bound as a parameter.
 */
const methodWith = (column: 'id' | 'code', value: number | string): PaymentMethod | undefined =>
  statement<PaymentMethod>(state.db, `SELECT * FROM payment_methods WHERE ${column} = ?`).get(value)

/** Which PIX the till offers follows from where the money goes, and is decided there alone. */
const pixIsChosenElsewhere = 'O PIX do caixa é escolhido em Recebimentos conectados.'

/** Creates or changes a method. Sales that are made keep the fee that they were made with. */
export function savePaymentMethod(form: Fields): DecoratedPaymentMethod {
  const { id } = form
  const isNew = id === undefined || id === null
  const before = isNew ? undefined : methodWith('id', numberOf(id))
  // Looks at the stored code and at the code in the form, so customer credit can be neither edited
  // by its id nor created anew under its code.
  if ([before?.code, form.code].includes('customer_credit'))
    throw new Error(
      'O crédito de devolução é controlado pelo checkout. Suas regras de saldo e caixa não podem ser alteradas como uma forma de pagamento comum.',
    )
  const name = textOf(form.name)
  if (name.length < 2) throw new Error('Informe o nome da forma de pagamento')
  if (name.length > 100) throw new Error('O nome da forma de pagamento deve ter no máximo 100 caracteres.')
  if (!isNew && !(Number.isSafeInteger(Number(id)) && Number(id) > 0))
    throw new Error('Forma de pagamento inválida. Reabra a configuração e tente novamente.')
  if (!isNew && !before) throw new Error('A forma de pagamento não foi encontrada. Atualize a lista e tente novamente.')

  // The trimmed and checked name is added here, as valuesOf does not supply one. The time is taken
  // once, so a new row starts with equal created_at and updated_at.
  const values = { ...valuesOf(form), name, updated_at: now() }
  assertPixStays(before, values)
  // Must compare with the row as it was before the update. Name and fees of a used method may
  // still change, but its kind decides whether its payments count as cash.
  if (before && before.kind !== values.kind && hasPayments(before.id))
    throw new Error(
      'Esta forma já recebeu pagamentos: com outro tipo, caixas fechados mudariam. Cadastre outra forma de pagamento.',
    )
  // A stored code stays for good, even when the method is renamed. Only a new method derives one,
  // from the form's code or else from its name.
  const code = before?.code ?? codeOf(textOf(form.code) || name)
  // An immediate transaction takes the write lock at its start, so no other connection can insert
  // the same code between the lookup and the insert.
  const stored = state.db
    .transaction(() => {
      if (before) updateRow(state.db, paymentMethods, before.id, values)
      else if (methodWith('code', code))
        throw new Error('Já existe uma forma de pagamento com este nome. Edite a existente ou escolha outro nome.')
      else insertRow(state.db, paymentMethods, { ...values, code, created_at: values.updated_at })
      return methodWith('code', code)
    })
    .immediate()
  if (!stored) throw new Error('A gravação da forma de pagamento não pôde ser confirmada.')
  bumpDataRevision('payment-method')
  return decoratePaymentMethodRow(stored)
}

/** Older screens and other computers name the same fields as the columns are called. */
function valuesOf(form: Fields) {
  const kind = asPaymentKind(form.kind)
  const feeMode = feeModeOf(form.feeMode ?? form.fee_mode, 'combined')
  // Only credit cards have fees by installment. For another kind the switch is stored as 0 and the
  // schedule as an empty object, which also clears what the method had as a card.
  const byInstallment = kind === 'credit_card' && isSet(form.installmentFeeEnabled ?? form.installment_fee_enabled)
  const schedule = form.installmentFeeSchedule ?? form.installment_fee_schedule
  // Fee parts that the mode does not use are stored as 0, so a leftover value cannot take effect
  // later. Quick access and active are on unless the form says false, and a discount of 150
  // percent is cut to 100.
  return {
    kind,
    provider: oneOf(providers, form.provider, 'manual'),
    affects_cash: kind === 'cash' ? 1 : 0,
    quick_access: form.quickAccess === false ? 0 : 1,
    active: form.active === false ? 0 : 1,
    sort_order: numberOf(form.sortOrder ?? form.sort_order),
    fee_mode: feeMode,
    fee_percent: withPercent(feeMode) ? positive(form.feePercent ?? form.fee_percent) : 0,
    fee_fixed: withFixed(feeMode) ? positive(form.feeFixed ?? form.fee_fixed) : 0,
    installment_fee_enabled: byInstallment ? 1 : 0,
    installment_fee_schedule: byInstallment ? JSON.stringify(parseInstallmentFeeSchedule(schedule)) : '{}',
    settlement_days: idOf(form.settlementDays ?? form.settlement_days),
    discount_percent: Math.min(100, positive(form.discountPercent ?? form.discount_percent)),
    discount_fixed: positive(form.discountFixed ?? form.discount_fixed),
  }
}

type Offered = Pick<PaymentMethod, 'kind' | 'active' | 'quick_access'>

/** A change that the next look at the methods would take back is refused rather than called a success. */
function assertPixStays(before: Offered | undefined, wanted: Offered): void {
  const isPix = wanted.kind === 'pix'
  if (!isPix && before?.kind !== 'pix') return
  // For a new method there is no earlier kind, so creating a PIX fails on the first comparison.
  // Turning PIX into something else, or something else into PIX, fails there too.
  if (before?.kind !== wanted.kind || before.active !== wanted.active || before.quick_access !== wanted.quick_access)
    throw new Error(pixIsChosenElsewhere)
}

/**
 * " Cartão Elo " becomes "cartao_elo". A name that leaves nothing after normalizing gets a code
 * made from the current time.
 */
const codeOf = (text: string): string =>
  normalizedImportHeader(text).replaceAll(' ', '_').slice(0, 45) || `method_${Date.now()}`

export function togglePaymentMethod({ id, active }: { id?: unknown; active?: unknown } = {}): { ok: true } {
  // Stops before the update, so a PIX method is neither switched on nor off here.
  if (methodWith('id', numberOf(id))?.kind === 'pix') throw new Error(pixIsChosenElsewhere)
  statement(state.db, 'UPDATE payment_methods SET active = ?, updated_at = ? WHERE id = ?').run(
    active ? 1 : 0,
    now(),
    numberOf(id),
  )
  return { ok: true }
}
