import { expect, test } from 'vitest'
import { parseInstallmentFeeSchedule } from '../../../common/pricing/method-fees'
import { changedFee, draftOf, exampleOf, feeText, type PaymentMethod, saveRecordOf } from './method'

const card = {
  id: 7,
  name: 'Crédito',
  kind: 'credit_card',
  feeMode: 'combined',
  fee_mode: 'combined',
  fee_percent: 3.19,
  fee_fixed: 0.5,
  installment_fee_enabled: true,
  installmentFeeEnabled: true,
  installmentFeeSchedule: parseInstallmentFeeSchedule({ 1: 2.5, 2: 4.49 }),
  installment_fee_schedule: parseInstallmentFeeSchedule({ 1: 2.5, 2: 4.49 }),
  settlement_days: 30,
} as unknown as PaymentMethod

test('a line says what a method costs', () => {
  expect(feeText(card)).toBe('2 taxa(s) por parcela • fora da gaveta')
  expect(exampleOf(card)).toMatchObject({ fee: 'R$\u00a02,50', net: 'R$\u00a097,50', days: 30 })
  const cash = { ...card, kind: 'cash', affectsCash: true }
  expect(feeText(cash)).toBe('3,19% + R$\u00a00,50 • entra na gaveta')
  expect(exampleOf(cash)).toMatchObject({ fee: 'R$\u00a03,69' })
})

test('what the form no longer shows is not saved', () => {
  const draft = draftOf(card)
  expect(saveRecordOf({ ...draft, feeMode: 'none', kind: 'debit_card' })).toMatchObject({
    id: 7,
    feePercent: 0,
    feeFixed: 0,
    installmentFeeEnabled: false,
    installmentFeeSchedule: {},
  })
  expect(saveRecordOf({ ...draft, feeMode: 'percent' })).toMatchObject({ feePercent: 3.19, feeFixed: 0 })
})

test('the type of a count’s fee may be chosen before its value', () => {
  const chosen = changedFee(undefined, { type: 'fixed' })
  expect(changedFee(chosen, { value: 2 })).toEqual({ type: 'fixed', value: 2, percent: 0, fixed: 2 })
  expect(changedFee(chosen, { type: 'none' })).toEqual({ type: 'none', value: 0, percent: 0, fixed: 0 })
})
