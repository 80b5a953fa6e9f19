import '../../../assets/styles/office.css'
import './branches.css'
import { CatalogPart } from './catalog/CatalogPart'
import { DebtsPart } from './debts/DebtsPart'
import { type Branches, type BranchesPart, useBranches } from './frame/use-branches'
import { LinksPart } from './links/LinksPart'
import { TransfersPart } from './transfers/TransfersPart'

const parts: Record<BranchesPart, (props: { screen: Branches }) => React.ReactNode> = {
  stores: LinksPart,
  catalog: ({ screen }) => <CatalogPart key="copy" screen={screen} mode="copy" />,
  stock: ({ screen }) => <CatalogPart key="stock" screen={screen} mode="stock" />,
  transfers: TransfersPart,
  finance: DebtsPart,
}

/** The companies of this computer that know each other, and what goes from one to the other. */
export function BranchesScreen() {
  const screen = useBranches()
  // Which companies there are is known with the first answer.
  const Part = parts[screen.found ? screen.part : 'stores']
  return (
    <main className="split office branches">
      <Part screen={screen} />
    </main>
  )
}
