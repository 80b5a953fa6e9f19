import { Copy, QrCode as QrIcon } from 'lucide-react'
import { pixProviderName } from '../../../../common/selling/pix-providers'
import type { ResultOf } from '../../../../main/program/channels'
import { copyPixCode } from '../../../checkout/charge/panel/copy-code'
import { Button } from '../../../shell/kit/buttons/Button'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useAction } from '../../../shell/request'

type Pix = ResultOf<'credit:installment-pix'>

/** A PIX code for exactly what is open of one installment. */
export function InstallmentPix({
  installmentId,
  pix,
  onPix,
}: {
  installmentId: number
  pix: Pix | null
  onPix(pix: Pix): void
}) {
  const charge = useAction('credit:installment-pix', onPix)
  if (pix)
    return (
      <div className="installment-pix">
        <img className="qr" src={pix.qrCodeDataUrl} alt="QR Code PIX da parcela" />
        <div>
          <small className="quiet">
            {pix.automaticSettlement
              ? `Baixa automática pelo ${pixProviderName(pix.provider)}`
              : 'PIX manual — confira antes de confirmar'}
          </small>
          <textarea className="input" readOnly rows={3} aria-label="PIX Copia e Cola" value={pix.pixPayload} />
          <Button icon={Copy} onClick={() => copyPixCode(pix.pixPayload)}>
            Copiar PIX Copia e Cola
          </Button>
        </div>
      </div>
    )
  return (
    <div className="installment-pix">
      <div>
        <small className="quiet">
          O QR usa o saldo exato da parcela. Com Mercado Pago conectado, a baixa é confirmada automaticamente; no PIX
          manual, confirme o recebimento neste botão após o cliente pagar.
        </small>
        <Button icon={QrIcon} busy={charge.busy && 'Gerando PIX...'} onClick={() => charge({ installmentId })}>
          Gerar QR Code PIX
        </Button>
        <Notice of={charge} />
      </div>
    </div>
  )
}
