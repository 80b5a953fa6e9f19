/*
 * Lets somebody pick a driver and type notes for the trip, both kept by `sendOut` and not in here.
 * The select writes `driverId` and shows `sendOut.driver`, and the notes appear once that driver
 * is there. With `canManage` a key opens the layer for a new driver, whose id is chosen as soon as
 * it is saved.
 */
import { Plus, StickyNote, Truck } from 'lucide-react'
import { Icon } from '../../../../ui/shell/kit/buttons/Icon'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import type { Deliveries } from '../frame/use-deliveries'
import { driverText } from './order'
import type { SendOut } from './use-send-out'

/** Who takes the orders along, and what to tell them. */
export function DriverChoice({ screen, sendOut }: { screen: Deliveries; sendOut: SendOut }) {
  // The value 0 stands for no driver. A select hands back text, so '7' has to become the number 7
  // before it goes to `sendOut`.
  const { found, openLayer } = screen
  // This is empty both while `found` is missing and when nobody is active. The hint below
  // therefore asks for `found` as well, or it would call for a new driver during loading.
  const drivers = found?.drivers.filter(({ active }) => active === 1) ?? []
  return (
    <>
      <div>
        <Icon of={Truck} />
        <select
          ref={sendOut.field}
          className="input delivery-driver"
          aria-label="Quem vai entregar?"
          value={sendOut.driver?.id ?? 0}
          onChange={event => sendOut.set({ driverId: Number(event.target.value) })}
        >
          <option value={0}>Selecione o entregador</option>
          {drivers.map(driver => (
            <option key={driver.id} value={driver.id}>
              {driverText(driver)}
              {driver.in_transit > 0 && ` · ${driver.in_transit} em entrega`}
            </option>
          ))}
        </select>
        {found?.canManage && (
          <IconButton
            icon={Plus}
            label="Cadastrar entregador agora"
            onClick={() => openLayer({ kind: 'driver', onSaved: ({ id }) => sendOut.set({ driverId: id }) })}
          />
        )}
      </div>
      {found && !drivers.length && <p className="waits">Cadastre um entregador ativo antes de confirmar a saída.</p>}
      {sendOut.driver && (
        <div>
          <Icon of={StickyNote} />
          <input
            className="input"
            aria-label="Observações da saída"
            placeholder="Observações da saída"
            maxLength={500}
            value={sendOut.notes}
            onChange={event => sendOut.set({ notes: event.target.value })}
          />
        </div>
      )}
    </>
  )
}
