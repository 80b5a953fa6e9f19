import { FileCheck2 } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { accessKeyLength, isAccessKey, typedAccessKey } from '../../../../common/fiscal/access-key'
import type { InvoiceReviewPayload } from '../../../../common/purchasing/review'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { Dialog } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { warn } from '../../../shell/kit/notices/warn'
import { useAction } from '../../../shell/request'

/** Until its invoice has come: nobody types 44 digits twice because a customer came in between. */
let typed = ''

/**
 * Fetches the file of an invoice by its key. The tax office may take two minutes: whoever has a customer in front of the
 * till closes the dialog meanwhile, and nothing comes of the answer.
 */
export function AccessKeyDialog({
  onClose,
  onFound,
}: {
  onClose(): void
  onFound(preview: InvoiceReviewPayload): void
}) {
  const [key, setKey] = useState(typed)
  const isOpen = useRef(true)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])
  const fetching = useAction('fiscal:purchase:fetch-by-key', preview => {
    if (!isOpen.current) return
    typed = ''
    notify('XML completo recebido da SEFAZ. Confira os produtos antes de importar.')
    onFound(preview)
  })
  const whole = isAccessKey(key)

  return (
    <Dialog
      title="Buscar NF-e pela chave de acesso"
      wide
      onClose={onClose}
      onSubmit={() => {
        if (whole) fetching({ accessKey: key })
        else warn('Informe a chave completa da NF-e, com 44 dígitos.')
      }}
      actions={
        <>
          <Button onClick={onClose}>Cancelar</Button>
          <Button look="primary" type="submit" busy={fetching.busy && 'Consultando a SEFAZ...'} disabled={!whole}>
            Buscar XML completo
          </Button>
        </>
      }
    >
      <Head
        above="DISTRIBUIÇÃO OFICIAL DE DF-e"
        title="Baixar o XML completo pela SEFAZ"
        below="A consulta usa o certificado A1 configurado para esta empresa. Nenhum produto, estoque ou conta é lançado antes da sua conferência."
      />
      <Notice of={fetching} />
      <Field
        label="Chave de acesso da NF-e"
        hint={
          <span className={whole ? 'gain' : undefined}>
            {key.length}/{accessKeyLength} dígitos
          </span>
        }
      >
        <input
          className="input"
          data-codes
          autoComplete="off"
          autoFocus
          aria-required
          placeholder="Digite ou cole os 44 números"
          readOnly={fetching.busy}
          value={key}
          onChange={event => {
            typed = typedAccessKey(event.target.value)
            setKey(typed)
          }}
        />
      </Field>
      <p className="sure">
        <Icon of={FileCheck2} />
        <span className="two">
          <b>Conferência antes da entrada</b>
          <small>
            O XML recebido passa pela validação da chave, destinatário, quantidade de linhas e total da NF-e. Se houver
            apenas resumo, a importação será bloqueada.
          </small>
        </span>
      </p>
    </Dialog>
  )
}
