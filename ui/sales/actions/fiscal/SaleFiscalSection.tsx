import { idOf } from '../../../../common/fields'
import { isRemoteSale } from '../../../../common/selling/sale-record'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { notify } from '../../../shell/kit/notices/notify'
import { useRun } from '../../../shell/use-run'
import { hasNote } from '../../detail/facts'
import { SalePaperActions } from '../paper/SalePaperActions'
import { HostNote } from './HostNote'
import { MissingNote } from './MissingNote'

/** What can be done about a sale's note: its papers, or how the sale gets one. */
export function SaleFiscalSection({ details, refresh }: { details: SaleDetailAnswer; refresh(): Promise<void> }) {
  if (isRemoteSale({ ...details.sale, access: details.access })) return <HostNote details={details} refresh={refresh} />
  return hasNote(details) ? <NotePapers details={details} /> : <MissingNote details={details} refresh={refresh} />
}

function NotePapers({ details }: { details: SaleDetailAnswer }) {
  const { busy, run } = useRun()
  const { sale, fiscalDocument } = details
  const saveXml = () =>
    run('xml', async () => {
      const request = { saleId: idOf(sale.id), documentId: fiscalDocument?.id }
      const saved = await rendererApi.invoke('sales:fiscal-xml-download', request)
      if (!('canceled' in saved)) notify(`XML salvo em ${saved.fileName || 'Downloads'}.`)
    })
  return (
    <div className="sale-actions">
      {fiscalDocument && (
        <Button busy={!!busy} onClick={saveXml}>
          Baixar XML autorizado
        </Button>
      )}
      <SalePaperActions details={details} of="note" />
    </div>
  )
}
