/*
 * Shows one fiscal document and offers the actions its state allows. The row from the list is
 * drawn at once and overlaid with the answer to 'fiscal:document:get' when that arrives; status,
 * error, key and permitted actions are all worked out from the merged record on each render.
 * Printing, downloading and retrying go through `documents`, while return, cancel and hide are
 * handed to the caller. Fields without a value become a dash, a reason or no row at all.
 */
import { Copy } from 'lucide-react'
import { textOf } from '../../../../common/fields'
import {
  accessKeyOf,
  documentTypeOf,
  fiscalDocumentCStat,
  fiscalDocumentError,
  fiscalRequestId,
  issueDateOf,
  partyNameOf,
  readableText,
  statusOf,
} from '../../../../common/fiscal/readers'
import { fiscalRejectionMessage } from '../../../../common/fiscal/rejections'
import { recordOf } from '../../../../common/json'
import { currency } from '../../../../common/money'
import { Button } from '../../../shell/kit/buttons/Button'
import { Dialog } from '../../../shell/kit/dialogs/Dialog'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useRequest } from '../../../shell/request'
import { formatDate } from '../../../shell/words/dates'
import { statusLabel } from '../../../shell/words/sale/labels'
import { useCentre } from '../../centre/centre'
import { copyFiscalText, fiscalErrorReport } from '../../sale/error-report'
import { type Document, idOf, isSuperseded, modelOf, nameOf, noKeyReasonOf, possible } from '../document'
import type { FiscalDocuments } from '../list/use-documents'
import { TechnicalText } from '../TechnicalText'

/**
 * Translates the known names. Another name is shown as it came, and an empty one becomes a dash.
 */
const environments: Record<string, string> = { production: 'Produção', homologation: 'Homologação' }

type Props = {
  /** As the list has it; the cloud knows more, which comes while one reads. */
  of: Document
  /**
   * Does the printing, the XML download and the retry.
   */
  documents: FiscalDocuments
  onClose(): void
  /**
   * This callback and the next two receive the merged document, not the row the dialog was opened
   * with.
   */
  onReturn(document: Document): void
  onCancel(document: Document): void
  onHide(document: Document): void
}

/** One document with all that is known of it, and everything that can be done with it. */
export function FiscalDocumentDetailDialog({ of: listed, documents, onClose, ...open }: Props) {
  // Holds the name of the action under way. Each button compares it with its own name to show
  // progress, but any name at all disables print, download and retry together.
  const { busy } = useCentre()
  // Asks by the id of the listed row, which is known before any answer has come.
  const asked = useRequest('fiscal:document:get', { id: idOf(listed) })
  // The answer may wrap the record in `document` or be the record itself. Its fields win and the
  // row fills the gaps: { status: 'pending', total: 10 } with { status: 'authorized' } gives an
  // authorized note of 10. Buttons can therefore appear or vanish when the answer arrives.
  const document: Document = { ...listed, ...recordOf(asked.data?.document ?? asked.data) }
  // The retry button below follows `retryOpened`, not `retry`, because the error is in full view
  // here; a denied note, for one, can be tried again only this way.
  const can = possible(document)
  // Empty when there is no key: the line then gives the reason from `noKeyReasonOf` and no copy
  // button. `can.xml` rests on the same reader.
  const key = accessKeyOf(document)
  const error = fiscalDocumentError(document)
  // With '778' the summary of the error reads "Erro completo • cStat 778"; an empty code adds
  // nothing to it, and the bill shows a dash.
  const code = fiscalDocumentCStat(document)
  const environment = textOf(document.environment)
  const requestId = fiscalRequestId(document)

  // `initialFocus` selects the footer's last child, so the order of the buttons matters: retry
  // comes last when allowed, then the XML download, then print, which is always drawn. Further
  // down, a `response` of null still gets its section, as only undefined leaves it out.
  return (
    <Dialog
      title="Detalhes do documento fiscal"
      wide
      initialFocus="footer > :last-child"
      onClose={onClose}
      actions={
        <>
          {can.hide && (
            <Button
              className="start"
              title="Excluir registro com erro, rejeitado ou cancelado da lista"
              onClick={() => open.onHide(document)}
            >
              Excluir da lista
            </Button>
          )}
          {can.return && <Button onClick={() => open.onReturn(document)}>Devolução</Button>}
          {can.cancel && <Button onClick={() => open.onCancel(document)}>Cancelar nota</Button>}
          <Button busy={busy === 'print'} disabled={!!busy} onClick={() => documents.print(document)}>
            Imprimir consulta
          </Button>
          {can.xml && (
            <Button busy={busy === 'download'} disabled={!!busy} onClick={() => documents.downloadXml(document)}>
              Baixar XML
            </Button>
          )}
          {can.retryOpened && (
            <Button
              look="primary"
              busy={busy === 'retry'}
              disabled={!!busy}
              onClick={async () => {
                // Waiting keeps the dialog open, with the button busy, until the retry settles.
                // The result isn't looked at, so the dialog closes whatever it was; only a
                // rejected promise would skip the closing.
                await documents.retryFiscalDocument(document)
                onClose()
              }}
            >
              Reprocessar
            </Button>
          )}
        </>
      }
    >
      <Head
        above={`${documentTypeOf(document).toUpperCase()} • MODELO ${modelOf(document)}`}
        title={nameOf(document)}
        below={`${partyNameOf(document)} • ${issueDateOf(document) ? formatDate(issueDateOf(document)) : 'Sem data'}`}
      >
        <b>{currency(document.total)}</b>
      </Head>
      <Notice of={asked} />
      {error && (
        <>
          <Notice type="error">
            <b>{fiscalRejectionMessage(error)}</b>
          </Notice>
          <TechnicalText summary={`Erro completo${code && ` • cStat ${code}`}`} text={error}>
            <Button
              look="ghost"
              icon={Copy}
              onClick={() => copyFiscalText(fiscalErrorReport(document, error), 'Erro fiscal completo copiado.')}
            >
              Copiar erro
            </Button>
          </TechnicalText>
        </>
      )}
      {isSuperseded(document) && (
        <Notice>
          <b>Pendência encerrada</b> Uma nova NFC-e desta mesma venda foi autorizada. Este registro permanece somente no
          histórico e não deve ser reprocessado.
        </Notice>
      )}
      <dl className="bill">
        <Line name="Status">{statusLabel(statusOf(document))}</Line>
        <Line name="Código SEFAZ">{code || '—'}</Line>
        <Line name="Protocolo">{textOf(document.protocol) || textOf(document.authorizationProtocol) || '—'}</Line>
        <Line name="Ambiente">{environments[environment] ?? (environment || '—')}</Line>
        <Line name="Chave de acesso" hint={key || noKeyReasonOf(document)}>
          {key && (
            <Button look="ghost" icon={Copy} onClick={() => copyFiscalText(key, 'Chave de acesso copiada.')}>
              Copiar chave
            </Button>
          )}
        </Line>
        {requestId && (
          <Line name="ID da requisição" hint={requestId}>
            <Button look="ghost" icon={Copy} onClick={() => copyFiscalText(requestId, 'ID da requisição copiado.')}>
              Copiar ID
            </Button>
          </Line>
        )}
      </dl>
      {document.response !== undefined && (
        <TechnicalText summary="Resposta técnica completa da SEFAZ" text={readableText(document.response)} />
      )}
    </Dialog>
  )
}
