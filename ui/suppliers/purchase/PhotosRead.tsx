/*
 * Sums up what the photos gave: the issuer, the total and the warnings, with a button that opens
 * the pages for comparison. It changes nothing in the purchase; corrections are made in the fields
 * below it. Its only state is whether the dialog with the pages is open.
 */
import { Images } from 'lucide-react'
import { useState } from 'react'
import { currency } from '../../../common/money'
import type { InvoicePhotoParseResult } from '../../../common/purchasing/form'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { formatDocument } from '../../shell/words/formats'
import { ChosenPagesDialog } from '../photos/PhotoPagesDialog'

/** What was recognised, and what is doubtful about it. */
export function PhotosRead({ read: { draft, pageIds, warnings } }: { read: InvoicePhotoParseResult }) {
  // The dialog is mounted only while this is true, so each opening starts it afresh.
  const [open, setOpen] = useState(false)
  // `total` is compared with null further down, so a recognised 0 is still shown as an amount,
  // while an empty issuer name falls back to the text for an unknown one.
  const { issuerName, issuerDocument, total } = draft
  return (
    <section>
      <Head
        above={`${pageIds.length} página(s) · confira a nota inteira`}
        title={`Emitente reconhecido: ${issuerName || 'Não identificado'}`}
        below={
          <>
            {issuerDocument && `${formatDocument(issuerDocument)} • `}
            Total reconhecido: {total === null ? 'Não identificado' : currency(total)}. Confira com as fotos e corrija
            os campos abaixo.
          </>
        }
      >
        <Button icon={Images} onClick={() => setOpen(true)}>
          Ver todas as páginas
        </Button>
      </Head>
      {warnings.map(warning => (
        <Notice key={warning} type="warning">
          {warning}
        </Notice>
      ))}
      {open && <ChosenPagesDialog ids={pageIds} onClose={() => setOpen(false)} />}
    </section>
  )
}
