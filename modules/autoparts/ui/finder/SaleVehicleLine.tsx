import './finder.css'
import { Car, X } from 'lucide-react'
import { pressFromSearch } from '../../../../ui/pos/focus-search'
import { usePos } from '../../../../ui/pos/state'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { useShell } from '../../../../ui/shell/layout/shell'
import { typeOfVehicle, vehicleTypeIcon } from '../vehicle/words'
import { clearVehicle, closeFinder, openFinder, useFinderOpen } from './finder'
import { fullName } from './sale-vehicle'

const invitation = 'Digite o modelo e encontre carros ou motos'

/** Which car the sale is for, in one quiet line above it; pressed, it opens what fits. */
export function SaleVehicleLine() {
  const { managedTerminal } = useShell('managedTerminal')
  const vehicle = usePos(state => state.draft.vehicleContext)
  const closed = usePos(state => state.cashSession === null)
  const open = useFinderOpen()
  const view = managedTerminal ? 'part' : vehicle ? 'fitting' : 'vehicle'
  return (
    <div className="sale-vehicle">
      <Button
        look="ghost"
        icon={vehicle ? vehicleTypeIcon(typeOfVehicle(vehicle)) : Car}
        aria-expanded={open}
        title="Veículo da venda"
        disabled={closed}
        onMouseDown={pressFromSearch}
        onClick={() => (open ? closeFinder() : openFinder(view))}
      >
        <span>{vehicle ? fullName(vehicle) : managedTerminal ? 'Busque a peça pelo nome ou código' : invitation}</span>
      </Button>
      {vehicle && <IconButton icon={X} label="Limpar veículo" onMouseDown={pressFromSearch} onClick={clearVehicle} />}
    </div>
  )
}
