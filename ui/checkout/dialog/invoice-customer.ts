import { updateDraft } from '../../pos/state'
import { notify } from '../../shell/kit/notices/notify'
import { fiscalState } from '../sale/fiscal'
import { openWindow } from '../sale/windows'

/** Services need a document that this program does not issue yet; the operator reads why. */
export const serviceDocumentMessage = (mixed: boolean): string =>
  [
    mixed
      ? 'Peças e mão de obra exigem documentos separados. A divisão automática ainda não está disponível.'
      : 'O item marcado como serviço exige NFS-e; não será convertido em NFC-e 65.',
    'O conector de NFS-e ainda não está habilitado e homologado nesta versão.',
    'A conclusão desta venda gera somente comprovante não fiscal.',
  ].join(' ')

/** Asks who stands on the document. */
export function askInvoiceCustomer(): void {
  const { production, goodsOnly, services, mixed, defaultType } = fiscalState()
  if (services) {
    notify(serviceDocumentMessage(mixed), 'warning')
    return
  }
  updateDraft({ documentType: production && goodsOnly ? defaultType : 'non_fiscal', fiscalChoiceConfirmed: false })
  openWindow('recipient')
}
