import { fileService, fileServiceDownload } from '../manifest/share-link'

const entities: Record<string, string> = { amp: '&', '#39': "'", quot: '"', lt: '<', gt: '>' }
const htmlEntityDecode = (text: string): string => text.replace(/&(amp|#39|quot|lt|gt);/g, (_, name) => entities[name]!)

function attribute(tag: string, name: string): string {
  const [, double, single] = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'i').exec(tag) ?? []
  return htmlEntityDecode(double ?? single ?? '')
}

/**
 * Before a large file the service shows a page with a form: "download anyway". The address to which that form leads;
 * empty when nobody knows which file it is.
 */
export function googleDriveConfirmationUrl(page: string, fileId: string): string {
  const form = (page.match(/<form\b[^>]*>/gi) ?? []).find(
    tag => attribute(tag, 'id') === 'download-form' || attribute(tag, 'action').includes('drive'),
  )
  const fields = new Map(Object.entries({ id: fileId, export: 'download', confirm: 't' }))
  for (const input of page.match(/<input\b[^>]*>/gi) ?? []) {
    const name = attribute(input, 'name')
    if (attribute(input, 'type').toLowerCase() === 'hidden' && name) fields.set(name, attribute(input, 'value'))
  }
  const action = (form && attribute(form, 'action')) || fileServiceDownload
  if (!fields.get('id') || !URL.canParse(action, fileService)) return ''
  const address = new URL(action, fileService)
  for (const [name, value] of fields) address.searchParams.set(name, value)
  return address.href
}
