/*
 * Brings together the sale's vehicle from the draft and the finder's state in one button that
 * opens, switches or closes the finder. Button and shortcut share the same press function, so both
 * follow the same steps.
 */
import './finder.css'
import { X } from 'lucide-react'
import { pressFromSearch } from '../../../../ui/pos/focus-search'
import { pos, usePos } from '../../../../ui/pos/state'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { useShell } from '../../../../ui/shell/layout/shell'
import { useScreenAction } from '../../../../ui/shell/shortcuts/screen-actions'
import { typeOfVehicle, vehicleTypeIcon } from '../vehicle/words'
import { clearVehicle, closeFinder, openFinder, useFinder, useFinderOpen } from './finder'
import { fullName } from './sale-vehicle'

const invitation = 'Digite o modelo e encontre carros ou motos'

/**
 * Which car the sale is for, in one quiet line above it. Pressed, it opens what fits; pressed once more, another car is
 * chosen. Its key is the one that a restaurant has for its tables.
 */
export function SaleVehicleLine() {
  const { managedTerminal, shortcuts } = useShell('managedTerminal', 'shortcuts')
  const vehicle = usePos(state => state.draft.vehicleContext)
  const closed = usePos(state => state.cashSession === null)
  // True only if the finder was opened for the sale now on screen; after a change of sale it
  // counts as closed.
  const open = useFinderOpen()
  const shown = useFinder(finder => finder.view)
  // With a car chosen, presses lead from closed to what fits it, then to the choice of vehicle,
  // then to closed. A managed terminal skips the middle: it opens the part search and the next
  // press closes it.
  const changes = open && !managedTerminal && shown !== 'vehicle'
  function press() {
    // The shortcut calls this function without passing through the button, so its disabled state
    // alone would not stop a press.
    if (closed || pos().checkoutOpen) return
    if (changes) openFinder('vehicle')
    else if (open) closeFinder()
    else openFinder(managedTerminal ? 'part' : vehicle ? 'fitting' : 'vehicle')
  }
  useScreenAction('open_tables', press)
  return (
    <div className="sale-vehicle">
      <Button
        look="ghost"
        icon={vehicle ? vehicleTypeIcon(typeOfVehicle(vehicle)) : undefined}
        aria-expanded={open}
        title={changes && vehicle ? 'Escolher outro veículo' : 'Veículo da venda'}
        // Its name needs the room.
        shortcut={vehicle ? undefined : shortcuts.open_tables}
        disabled={closed}
        onMouseDown={pressFromSearch}
        onClick={press}
      >
        <span>{vehicle ? fullName(vehicle) : managedTerminal ? 'Busque a peça pelo nome ou código' : invitation}</span>
      </Button>
      {vehicle && <IconButton icon={X} label="Limpar veículo" onMouseDown={pressFromSearch} onClick={clearVehicle} />}
    </div>
  )
}
