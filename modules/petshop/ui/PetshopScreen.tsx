import '../../../assets/styles/office.css'
import './petshop.css'
import { AgendaPart } from './agenda/AgendaPart'
import { StaysPart } from './agenda/StaysPart'
import { Layers } from './frame/Layers'
import { Areas } from './frame/Parts'
import { type Petshop, type PetshopPart, usePetshop } from './frame/use-petshop'
import { MessagesPart } from './messages/MessagesPart'
import { OverviewPart } from './overview/OverviewPart'
import { ContractsPart } from './papers/ContractsPart'
import { DocumentsPart } from './papers/DocumentsPart'
import { PrescriptionsPart } from './papers/PrescriptionsPart'
import { PlansPart } from './plans/PlansPart'
import { PetsPart } from './records/PetsPart'
import { TutorsPart } from './records/TutorsPart'
import { ReportsPart } from './reports/ReportsPart'

const parts: Record<PetshopPart, (props: { screen: Petshop }) => React.ReactNode> = {
  overview: OverviewPart,
  tutors: TutorsPart,
  pets: PetsPart,
  agenda: AgendaPart,
  stays: StaysPart,
  plans: PlansPart,
  contracts: ContractsPart,
  veterinary: PrescriptionsPart,
  documents: DocumentsPart,
  notifications: MessagesPart,
  reports: ReportsPart,
}

/** The animals that come here, their people, and whatever the shop does for them. */
export function PetshopScreen() {
  const screen = usePetshop()
  const Part = parts[screen.part]
  return (
    <main className="split office petshop" data-part={screen.part}>
      <Areas screen={screen} />
      <Part key={screen.part} screen={screen} />
      <Layers screen={screen} />
    </main>
  )
}
