import { type CompanyRoutes, number, Refusal, text } from '../ask'
import { deviceOf } from '../devices'
import type { Command, Company, Json } from '../state'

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

/** The Host asks again when it gets no answer; what still waits isn't sent a second time. */
export function sendOnce(company: Company, deviceId: string, commandType: string, payload: Json): Command {
  const wanted = JSON.stringify([deviceId, commandType, payload])
  const waits = company.commands.find(
    command =>
      command.status === 'pending' &&
      JSON.stringify([command.deviceId, command.commandType, command.payload]) === wanted,
  )
  return waits ?? sendCommand(company, deviceId, commandType, payload)
}

/** How a command went, for whoever sent it. */
export function deliveryOf(company: Company, id: number | undefined) {
  const command = company.commands.find(one => one.id === id)
  const status = command?.status ?? ''
  return { status, error: status === 'failed' ? text(command?.outcome) : '' }
}
