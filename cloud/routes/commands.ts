import { type CompanyRoutes, number, Refusal } from '../ask'
import type { Command, Company, Json } from '../state'
import { deviceOf } from './devices'

/** What others want a register to do. A command stays in its queue until the register says how it went. */
export const commandRoutes: CompanyRoutes = {
  'GET /api/sync/commands': ask => {
    const device = deviceOf(ask)
    const due = ask.company.commands.filter(command => command.deviceId === device.id && command.status === 'pending')
    const rows = due.slice(0, number(ask.query.get('limit')) || 100)
    return { ok: true, rows: rows.map(({ id, commandType, payload }) => ({ id, commandType, payload })) }
  },
  'POST /api/sync/commands/:id/ack': ask => {
    const device = deviceOf(ask)
    const command = ask.company.commands.find(one => one.id === number(ask.params[0]) && one.deviceId === device.id)
    if (!command) throw new Refusal(422, 'Este comando não é deste computador.')
    command.status = ask.body.status === 'applied' ? 'applied' : 'failed'
    command.outcome = ask.body.result ?? ask.body.error
    return { ok: true }
  },
}

export function sendCommand(company: Company, deviceId: string, commandType: string, payload: Json): Command {
  const id = company.commands.length + 1
  const command: Command = { id, deviceId, commandType, payload, status: 'pending', outcome: null }
  company.commands.push(command)
  return command
}
