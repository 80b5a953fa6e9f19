import { Copy, QrCode } from 'lucide-react'
import { useState } from 'react'
import { pixProviderName } from '../../../../common/selling/pix-providers'
import type { ResultOf } from '../../../../main/program/channels'
import { copyPixCode } from '../../../checkout/charge/panel/copy-code'
import { Button } from '../../../shell/kit/buttons/Button'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useAction } from '../../../shell/request'

/** A PIX code for exactly what is open of one installment. It goes when another way of paying is chosen. */
export function InstallmentPix({
  installmentId,
  onCharged,
}: {
  installmentId: number
  onCharged(amount: number): void
}) {
  const [pix, setPix] = useState<ResultOf<'credit:installment-pix'>>()
  const charge = useAction('credit:installment-pix', charged => {
    setPix(charged)
    onCharged(charged.amount)
  })
  if (!pix)
    return (
      <div className="installment-pix">
        <div>
          <small className="quiet">
            O QR usa o saldo exato da parcela. Com Mercado Pago conectado, a baixa é confirmada automaticamente; no PIX
            manual, confirme o recebimento neste botão após o cliente pagar.
          </small>
          <Button icon={QrCode} busy={charge.busy && 'Gerando PIX...'} onClick={() => charge({ installmentId })}>
            Gerar QR Code PIX
          </Button>
          <Notice of={charge} />
        </div>
      </div>
    )
  return (
    <div className="installment-pix">
      <img src={pix.qrCodeDataUrl} alt="QR Code PIX da parcela" />
      <div>
        <small className="quiet">
          {pix.automaticSettlement
            ? `Baixa automática pelo ${pixProviderName(pix.provider)}`
            : 'PIX manual — confira antes de confirmar'}
        </small>
        <textarea className="input" readOnly rows={3} aria-label="PIX Copia e Cola" value={pix.pixPayload} />
        {/* Takes the place of the button that was pressed, and its focus. */}
        <Button icon={Copy} autoFocus onClick={() => copyPixCode(pix.pixPayload)}>
          Copiar PIX Copia e Cola
        </Button>
      </div>
    </div>
  )
}
