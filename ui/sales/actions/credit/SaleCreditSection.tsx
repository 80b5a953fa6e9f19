import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { PaperButtons, usePapers } from '../../../customers/detail/debts/PaperButtons'
import { creditPapers } from './papers'
import { SaleInstallments503 } from './SaleInstallments503'

/** The installments of a sale on credit, and the papers of its debt. */
export function SaleCreditSection({ details }: { details: SaleDetailAnswer }) {
  const making = usePapers()
  const papers = creditPapers(details)
  if (!details.credit) return null
  return (
    <>
      {papers.length > 0 && (
        <div className="sale-actions">
          <PaperButtons of={papers} by={making} />
        </div>
      )}
      <SaleInstallments503 credit={details.credit} />
    </>
  )
}
