/*
 * Turns a sale's fiscal document into the receipt's heading and its fiscal section. Both ask
 * `fiscalStanding` first, and only an authorized document with an access key gets the full data;
 * otherwise the heading is empty and the section says pending or not fiscal. Text from the
 * document is escaped here, since the element helpers take contents as markup.
 */
import { type Fields, textOf } from '../../../common/fields'
import { fiscalSettings } from '../../fiscal/settings'
import { formatBusinessDateTime } from '../../frame/clock'
import { div, section, text } from './elements'
import { fiscalQr, fiscalStanding } from './fiscal-values'
import { accessKeyBlock, notFiscal } from './frame'
import { classes as c } from './markup'
import type { ReceiptView } from './receipt'

const typeOf = (document: Fields) => textOf(document.document_type).toLowerCase()
const names: Record<string, string> = { nfce: 'NFC-e', nfse: 'NFS-e' }

export const fiscalHeading = (document: Fields | null): string =>
  document && fiscalStanding(document) === 'authorized'
    ? div(
        c.fiscalHeading,
        `DOCUMENTO AUXILIAR<br>DA NOTA FISCAL ${typeOf(document) === 'nfce' ? 'DE CONSUMIDOR ELETRÔNICA' : 'ELETRÔNICA'}`,
      )
    : ''

const pending = section(
  c.nonFiscal,
  div(c.fiscalTitle, 'COMPROVANTE PROVISÓRIO'),
  '<div>DOCUMENTO FISCAL PENDENTE<br>Sem valor fiscal. A NF-e, NFC-e ou NFS-e continuará na fila automática.</div>',
)

/** What the receipt is worth: the sale's fiscal document, one that is on its way, or none. */
export function fiscalBlock({ document, details: { sale } }: ReceiptView): string {
  // A cancelled document counts as `none`, so it prints the same notice as a sale without one.
  const standing = fiscalStanding(document)
  if (!document || standing === 'none') return notFiscal
  if (standing === 'pending') return pending

  // The address is printed only when there is no image. An NFC-e known by its address alone gets a
  // code drawn from it, with `payload` empty, which selects the caption CONSULTAR NFC-e.
  const { image, payload, address } = fiscalQr(document)
  // The document's own environment wins over the current setting, and any value but `production`
  // prints as HOMOLOGAÇÃO.
  const environment = textOf(document.environment) || fiscalSettings().environment
  const protocol = textOf(document.protocol)
  return section(
    c.fiscal,
    div(
      c.fiscalTitle,
      text(`${names[typeOf(document)] ?? 'NF-e'} nº ${textOf(document.number)} • Série ${textOf(document.series)}`),
    ),
    div(c.fiscalStatus, `AUTORIZADA • ${environment === 'production' ? 'PRODUÇÃO' : 'HOMOLOGAÇÃO'}`),
    div(
      c.fiscalMeta,
      text(`Emissão ${formatBusinessDateTime(sale.created_at)}${protocol && ` • Protocolo ${protocol}`}`),
    ),
    accessKeyBlock(document.access_key),
    !image &&
      address &&
      div(c.consultation, '<span>Consulte pela chave de acesso em</span>', `<code>${text(address)}</code>`),
    image &&
      div(
        c.fiscalQr,
        `<small>${payload ? 'QR CODE DA NFC-e' : 'CONSULTAR NFC-e'}</small>`,
        `<img src="${text(image)}" alt="QR Code da NFC-e">`,
      ),
  )
}
