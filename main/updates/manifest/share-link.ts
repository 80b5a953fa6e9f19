/* A release may lie at a public file service, where people share files by a link. */

export const fileService = 'https://drive.google.com'
export const fileServiceDownload = 'https://drive.usercontent.google.com/download'

/** The file behind a link that somebody shared; empty for any other address. */
export function googleDriveFileId(link: string): string {
  const viewed = /drive\.google\.com\/file\/d\/([\w-]+)/i.exec(link)
  return (viewed ?? /[?&]id=([\w-]+)/i.exec(link))?.[1] ?? ''
}

export function googleDriveDirectUrl(link: string): string {
  const id = googleDriveFileId(link)
  return id && `${fileServiceDownload}?id=${encodeURIComponent(id)}&export=download&confirm=t`
}
