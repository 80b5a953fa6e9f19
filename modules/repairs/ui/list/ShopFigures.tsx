import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { Figure } from '../../../../ui/shell/kit/figures/Figure'
import type { RepairFigures } from '../../main/records'

/** How the workshop stands, whatever is listed below. */
export const ShopFigures = ({ of: figures }: { of: RepairFigures | undefined }) => (
  <div className="figures repair-figures">
    <Figure name="Ordens abertas">{figures?.open_count ?? 0}</Figure>
    <Figure name="Aguardando aprovação">{figures?.approval_count ?? 0}</Figure>
    <Figure name="Em reparo">{figures?.repair_count ?? 0}</Figure>
    <Figure name="Prontas">{figures?.ready_count ?? 0}</Figure>
    <Figure name="Cobrado no caixa">{moneyText(figures?.billed_total ?? 0)}</Figure>
  </div>
)
