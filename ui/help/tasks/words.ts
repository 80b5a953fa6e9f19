/*
 * The words and rules for a reminder: how often it repeats, which screens it can open, and whether
 * it is done or late.
 */
import type { Reminder } from '../../../main/notifications/reminders/rows'

export type { Reminder }

export const repetitions = [
  ['none', 'Não repetir'],
  ['daily', 'Todos os dias'],
  ['weekly', 'Toda semana'],
  ['monthly', 'Todo mês'],
] as const

export const repetitionText = ({ repeat_rule }: Reminder): string => {
  const [rule, words] = repetitions.find(([rule]) => rule === repeat_rule) ?? repetitions[0]
  return rule === 'none' ? 'Uma vez' : `Repete ${words.toLowerCase()}`
}

/** The screens that a task may be about. */
export const taskScreens = [
  ['/', 'Dashboard'],
  ['/financeiro', 'Financeiro'],
  ['/fiados', 'Fiados'],
  ['/reposicao', 'Lista de compras'],
  ['/produtos', 'Produtos'],
] as const

export const isDone = ({ completed_at }: Reminder): boolean => !!completed_at

/**
 * Due at this very moment already counts as late. A date that cannot be parsed gives NaN, which
 * compares false, so it is not late.
 */
export const isLate = (reminder: Reminder, now: number): boolean =>
  !isDone(reminder) && Date.parse(reminder.due_at) <= now

/** Why a till has no buttons for them. */
export const keptByHost = 'Os lembretes são criados e concluídos no computador Host. Aqui eles avisam na hora.'
