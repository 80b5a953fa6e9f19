import { Send } from 'lucide-react'
import { useState } from 'react'
import { documentOf, typedDocument } from '../../../../common/documents'
import { textOf } from '../../../../common/fields'
import { saleUuidOf } from '../../../../common/selling/sale-record'
import { soldObstacle } from '../../../../common/selling/sale-steps'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { digitsIn, isPin, PinField } from '../../../cash/form/PinField'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { SecureNote } from '../../../shell/kit/dialogs/SecureNote'
import { Field } from '../../../shell/kit/fields/Field'
import { notify } from '../../../shell/kit/notices/notify'
import { useRun } from '../../../shell/use-run'
import { hasNote, withNote } from '../../detail/facts'
import { saleNumberOf } from '../../list/row'
import { useSalePaper } from '../paper/use-sale-paper'

type Props = { details: SaleDetailAnswer; refresh(): Promise<void> }

/** What the Host does for another register's sale: prints it here, or has that register issue its note. */
export function HostNote({ details, refresh }: Props) {
  const { busy, print } = useSalePaper(withNote(details))
  const [asks, ask] = useState(false)
  const { sale, access } = details
  const canIssue = !hasNote(details) && !soldObstacle(sale, 'issue note')
  return (
    <div className="sale-actions">
      {print && (
        <Button busy={busy === 'print' && 'Enviando…'} disabled={!!busy} onClick={print}>
          Reimprimir neste caixa
        </Button>
      )}
      {canIssue && saleUuidOf(sale, access) && <Button onClick={() => ask(true)}>Emitir fiscal no caixa</Button>}
      {asks && <HostNoteDialog details={details} refresh={refresh} onClose={() => ask(false)} />}
    </div>
  )
}

/** What is wrong with the answers; empty when the register can be told. */
export function refusalOf(document: string, pin: string): string {
  // Nobody by name is a recipient, too.
  if (document && document.length !== 11 && document.length !== 14)
    return 'Informe um CPF com 11 dígitos ou CNPJ com 14 dígitos.'
  return isPin(pin) ? '' : 'Informe o PIN fiscal com 4 a 8 números.'
}

/** The register needs a moment to take the command up. */
const takeUpMs = 650

function HostNoteDialog({ details: { sale, access }, refresh, onClose }: Props & { onClose(): void }) {
  const { busy, run, failure } = useRun()
  const [document, setDocument] = useState(() => documentOf(sale.customer_document).slice(0, 14))

  async function submit(values: FormData) {
    const pin = digitsIn(values, 'pin')
    const refusal = refusalOf(document, pin)
    if (refusal) return notify(refusal, 'error')
    await run('issue', async () => {
      const saleUuid = saleUuidOf(sale, access)
      await rendererApi.invoke('host:sale-action', {
        ...{ action: 'fiscalize', documentType: 'nfce', silent: true },
        ...{ saleUuid, document, pin },
      })
      onClose()
      notify('NFC-e enviada ao caixa de origem para emissão e impressão.')
      setTimeout(refresh, takeUpMs)
    })
  }
  return (
    <Dialog
      title={`Emitir no caixa de origem • ${saleNumberOf(sale)}`}
      wide
      topLayer
      busy={!!busy}
      onClose={onClose}
      onSubmit={submit}
      actions={
        <DialogActions busy={busy && 'Enviando...'} onCancel={onClose}>
          Autorizar e enviar ao caixa
        </DialogActions>
      }
    >
      <SecureNote icon={Send} title="Emissão comandada pelo Host">
        O caixa que fez a venda receberá o comando, emitirá o documento fiscal e imprimirá na impressora configurada
        nele.
      </SecureNote>
      <Field label="CPF/CNPJ do consumidor (opcional)">
        <input
          className="input"
          data-document
          inputMode="numeric"
          autoComplete="off"
          placeholder="Sem pontuação"
          value={document}
          onChange={event => setDocument(typedDocument(event.target.value))}
        />
      </Field>
      <PinField
        name="pin"
        label="PIN fiscal do administrador"
        placeholder="PIN obrigatório para autorizar a emissão"
        autoFocus
        refusal={textOf(failure.message)}
      />
    </Dialog>
  )
}
