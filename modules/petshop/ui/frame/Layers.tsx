/*
 * Draws the one dialog that `screen.layer` asks for, or nothing while no layer is open.
 * `layer.kind` picks the form and narrows the layer to the fields that form takes. The contract
 * and plan dialogs get `close` both for closing and for having saved; the other four receive the
 * whole `screen`.
 */
import { AppointmentDialog } from '../agenda/AppointmentDialog'
import { StayDialog } from '../agenda/StayDialog'
import { ContractDialog } from '../papers/ContractDialog'
import { PlanContractDialog } from '../plans/PlanContractDialog'
import { PetDialog } from '../records/PetDialog'
import { TutorDialog } from '../records/TutorDialog'
import type { Petshop } from './use-petshop'

/** The form or the record that lies over the screen. */
export function Layers({ screen }: { screen: Petshop }) {
  const { layer, close } = screen
  if (!layer) return null
  switch (layer.kind) {
    case 'tutor':
      // The id as key mounts the dialog anew when the layer passes from tutor 3 to tutor 7, so
      // nothing typed for one stays for the other.
      return <TutorDialog key={layer.id} screen={screen} id={layer.id} section={layer.section} />
    case 'pet':
      return <PetDialog key={layer.id} screen={screen} {...layer} />
    case 'appointment':
      return <AppointmentDialog screen={screen} {...layer} />
    case 'stay':
      return <StayDialog screen={screen} {...layer} />
    case 'contract':
      return <ContractDialog tutor={layer.tutor} onClose={close} onSaved={close} />
    case 'plan':
      return <PlanContractDialog plan={layer.plan} tutor={layer.tutor} onClose={close} onSaved={close} />
  }
}
