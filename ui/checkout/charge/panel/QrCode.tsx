import { LoaderCircle } from 'lucide-react'
import type { PendingCharge } from '../../../pos/types'
import { Icon } from '../../../shell/kit/buttons/Icon'

/** The picture of a charge's code. Drawn as a picture wherever it comes from, so that nothing in it can act. */
export function qrSource({ pix }: Pick<PendingCharge, 'pix'>): string {
  const { qrCodeSvg, qrCodeDataUrl, qrCodeBase64 } = pix ?? {}
  if (qrCodeSvg) return `data:image/svg+xml;utf8,${encodeURIComponent(String(qrCodeSvg))}`
  return String(qrCodeDataUrl || (qrCodeBase64 ? `data:image/png;base64,${qrCodeBase64}` : ''))
}

type QrCodeProps = { charge: Pick<PendingCharge, 'pix'>; alt: string; waiting?: string }

/** The code to be paid; until there is one, that it is awaited. */
export function QrCode({ charge, alt, waiting }: QrCodeProps) {
  const source = qrSource(charge)
  if (source) return <img className="qr" src={source} alt={alt} />
  return (
    <p className="qr" aria-busy="true">
      <Icon of={LoaderCircle} />
      {waiting}
    </p>
  )
}
