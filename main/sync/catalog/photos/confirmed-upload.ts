import type { PhotoUpload } from '../../../catalog/images/photo-upload'

/** The photo that a push sent with a product, and the state of its file then. */
export type SentPhoto = Pick<PhotoUpload, 'sourcePath' | 'imageSha256'> & { sourceSignature: string }

type Answer = {
  /** The cloud took what was sent. */
  accepted: boolean
  /** Of the product's photo now, and of the one that was there when the product was sent. */
  currentSignature: string
  sentSignature: string
}

/** Whether the cloud has the very file that the product shows here, so that it needs no download. */
export function confirmedUpload(
  { imageUrl, imageSha256 }: { imageUrl: string; imageSha256: string },
  upload: SentPhoto | undefined,
  { accepted, currentSignature, sentSignature }: Answer,
): upload is SentPhoto {
  if (!upload || !imageUrl || !/^[0-9a-f]{64}$/i.test(imageSha256)) return false
  if (!currentSignature || currentSignature !== upload.sourceSignature) return false
  return (
    imageSha256.toLowerCase() === upload.imageSha256.toLowerCase() || (accepted && sentSignature === currentSignature)
  )
}
