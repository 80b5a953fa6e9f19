import { addDaysDate } from '../../main/frame/clock'
import { saveReminder } from '../../main/notifications/reminders/write'

/** By the days until they are due; the first is late. */
const tasks: [days: number, time: string, title: string, description: string, more?: object][] = [
  [-1, '16:00', 'Trocar o gás da cozinha', 'Pedir dois botijões'],
  [1, '10:00', 'Fornecedor de bebidas', 'Conferir vasilhames antes da entrega', { repeatRule: 'weekly' }],
  [3, '09:00', 'Pagar o aluguel', '', { repeatRule: 'monthly', route: '/financeiro' }],
  [5, '14:30', 'Dedetização', 'Cobrir as prateleiras do fundo'],
]

export function planTasks(): void {
  for (const [days, time, title, description, more] of tasks)
    saveReminder({ title, description, dueAt: `${addDaysDate(days)}T${time}`, ...more })
}
