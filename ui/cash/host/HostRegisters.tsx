/*
 * Lists the registers with their connection, cash state, operator and sales of the day. It keeps
 * no state: the rows come from the devices given, and the button hands the device back through
 * onName, where the parent decides what to open.
 */
import type { HostDevice } from '../../../common/selling/cash-host'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Tag } from '../../shell/kit/figures/Tag'

/** One line per register: is it there, and who sells at it. */
export function HostRegisters({
  devices,
  onName,
}: {
  devices: readonly HostDevice[]
  onName(device: HostDevice): void
}) {
  return (
    <div className="bill">
      {devices.map(device => {
        // Chained with ||, so an empty name is passed over like a missing one.
        const name = device.device_name || device.computer_name || 'Computador'
        // Added just when it says something new. A device named Balcão on computer PC-02 gets
        // PC-02 before its session, but without a device name the computer name is already the
        // title and is not repeated.
        const computer = device.computer_name && device.computer_name !== name ? `${device.computer_name} • ` : ''
        // Online and cash_open are read independently, so a register can appear offline with its
        // cash still open. The operator is named just while the cash is open. Sales arrive in
        // cents, so 12345 is shown as 123.45, and missing figures count as 0.
        return (
          <div key={device.device_id}>
            <p className="two">
              <strong>{name}</strong>
              <small>
                {computer}
                {device.cash_session_id ? `Sessão ${device.cash_session_id}` : 'Sem sessão ativa'}
              </small>
            </p>
            <p className="two">
              <span>
                <Tag type={device.online ? 'success' : undefined}>{device.online ? 'Online' : 'Offline'}</Tag>{' '}
                <Tag type={device.cash_open ? 'info' : undefined}>
                  {device.cash_open ? 'CAIXA ABERTO' : 'CAIXA FECHADO'}
                </Tag>
              </span>
              <small>
                {device.cash_open ? `Operador: ${device.operator_name || 'não identificado'}` : 'Disponível para abrir'}
              </small>
            </p>
            <p className="two cash-end">
              <b>{moneyText((device.today_gross_cents ?? 0) / 100)}</b>
              <small>{device.today_sale_count ?? 0} venda(s) hoje</small>
            </p>
            <Button look="ghost" onClick={() => onName(device)}>
              Dar apelido ao caixa
            </Button>
          </div>
        )
      })}
    </div>
  )
}
