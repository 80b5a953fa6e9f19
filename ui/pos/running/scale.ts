import { numberOf, textOf } from '../../../common/fields'
import type { TillScale } from '../../../common/selling/scale'
import { pos, setPosIfChanged } from '../state'

/** Of the last two and a half seconds, and not from the future. */
export function scaleFresh513(reading: TillScale | null | undefined, now = Date.now()): boolean {
  const age = now - Date.parse(reading?.receivedAt ?? '')
  return Boolean(reading?.valid) && !reading?.stale && age >= 0 && age < 2500
}

/** Whether what lies on the scale may go into the sale by itself: a steady weight, put there after the product was chosen. */
export function scaleCanAutoAdd513(
  reading: TillScale | null | undefined,
  usedCycle: unknown,
  now = Date.now(),
  chosenAt = 0,
): boolean {
  if (!reading?.connected || !reading.stable || !reading.autoAdd || !(numberOf(reading.weight) > 0)) return false
  const newCycle = reading.cycleId !== undefined && reading.cycleId !== null && reading.cycleId !== usedCycle
  return newCycle && Date.parse(reading.receivedAt ?? '') >= chosenAt && scaleFresh513(reading, now)
}

/**
 * A status tells whether there is a scale, a reading what lies on it; both are kept in one record. A scale may talk all
 * day, twenty times a second.
 */
export function mergeScale(change: TillScale | null | undefined): void {
  if (change) setPosIfChanged({ scale: { ...pos().scale, ...change.lastReading, ...change } })
}

const statusTexts: Record<string, string> = {
  waiting: 'Aguardando a primeira leitura',
  disconnected: 'Balança desconectada',
  error: 'Falha de comunicação',
  stale: 'Sem leitura recente: confira a conexão ou coloque um peso no prato',
  negative: 'Peso negativo: retire o produto e confira a tara',
  zeroing: 'Aguardando a balança zerar',
  overload: 'Sobrecarga: retire peso do prato',
  unstable: 'Peso em movimento: aguarde estabilizar',
}

const kilograms = new Intl.NumberFormat('pt-BR', { minimumFractionDigits: 3, maximumFractionDigits: 3 })

/** The scale in one line: "1,500 kg • Peso estável". */
export function scaleStatusText513(reading: TillScale | null | undefined): string {
  if (reading?.valid && Number.isFinite(reading.weight))
    return `${kilograms.format(reading.weight!)} kg • ${reading.stable ? 'Peso estável' : 'Aguarde estabilizar'}`
  return statusTexts[textOf(reading?.status)] ?? 'Aguardando leitura válida'
}
