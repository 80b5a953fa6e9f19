import { type CompanyRoutes, type OpenRoutes, Refusal, record, text } from '../ask'

export const openOfficeRoutes: OpenRoutes = {
  'GET /version.json': ({ state }) => state.release ?? { version: '0.0.0', enabled: false },
  'GET /api/update/check': ({ state, query }) => ({
    ok: true,
    desktopRelease: {
      version: text(query.get('currentVersion')),
      architecture: text(query.get('arch')),
      updaterProtocol: Number(query.get('updaterProtocol')),
      enabled: state.release !== null,
      ...state.release,
    },
  }),
}

/** Notices, quotes and the store's delivery settings. */
export const officeRoutes: CompanyRoutes = {
  'GET /api/system/alerts': ({ state }) => ({ ok: true, rows: state.alerts }),
  'POST /api/quotes/publish': ({ body, keepFile }) => {
    const pdf = Buffer.from(text(body.pdfBase64), 'base64')
    if (!pdf.subarray(0, 5).equals(Buffer.from('%PDF-'))) throw new Refusal(422, 'O orçamento não chegou em PDF.')
    const { url, sha256 } = keepFile(pdf, 'application/pdf')
    if (text(body.pdfSha256).toLowerCase() !== sha256) throw new Refusal(422, 'O PDF do orçamento chegou danificado.')
    return { ok: true, publicUrl: url, downloadUrl: url }
  },
  // No mail leaves this computer, and none is reported as sent.
  'POST /api/quotes/email': () => ({ ok: true, sent: false }),
  'GET /api/storefront/delivery-settings': ({ company }) => company.deliverySettings,
  'POST /api/storefront/delivery-settings': ({ company, body }) => {
    company.deliverySettings = record(body)
    return company.deliverySettings
  },
  'GET /api/storefront/provisioning': () => ({ ok: true, created: false, enabled: false }),
}
