import type { PendingCharge } from '../../../pos/types'

/** The picture of a charge's code. Drawn as a picture wherever it comes from, so that nothing in it can act. */
export function qrSource({ pix }: Pick<PendingCharge, 'pix'>): string {
  const { qrCodeSvg, qrCodeDataUrl, qrCodeBase64 } = pix ?? {}
  if (qrCodeSvg) return `data:image/svg+xml;utf8,${encodeURIComponent(String(qrCodeSvg))}`
  return String(qrCodeDataUrl || (qrCodeBase64 ? `data:image/png;base64,${qrCodeBase64}` : ''))
}

export function QrCode({ charge, alt }: { charge: Pick<PendingCharge, 'pix'>; alt: string }) {
  const source = qrSource(charge)
  return source ? <img className="qr" src={source} alt={alt} /> : null
}
