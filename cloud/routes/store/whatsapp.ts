import { type CompanyRoutes, now, Refusal, record, text } from '../../ask'
import { storeOf } from './store'

/** The smallest picture there is: nobody scans it. */
const code = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg=='

const unknown = { configured: false, enabled: false, connectionStatus: 'close', lifecycleStatus: 'none' }
/** What each action makes of the company's own number. */
const becomes: Record<string, object> = {
  provision: { configured: true, enabled: true, lifecycleStatus: 'active' },
  connect: { connectionStatus: 'connecting' },
  refresh: { connectionStatus: 'open' },
  suspend: { lifecycleStatus: 'suspended', connectionStatus: 'close' },
  resume: { lifecycleStatus: 'active' },
}

/** Messages in the company's name. None leaves this computer. */
export const whatsappRoutes: CompanyRoutes = {
  'GET /api/whatsapp.php': ({ company }) => ({ ok: true, status: { ...unknown, ...storeOf(company).whatsapp } }),
  'POST /api/whatsapp.php': ({ company, body }) => {
    const action = text(body.action)
    if (!Object.hasOwn(becomes, action)) throw new Refusal(422, 'Ação desconhecida do WhatsApp.')
    const store = storeOf(company)
    const known = record(store.whatsapp)
    if (action !== 'provision' && !known.configured) throw new Refusal(422, 'Ative o WhatsApp da empresa primeiro.')
    const connected = action === 'refresh' && { lastConnectedAt: now() }
    store.whatsapp = { ...unknown, ...known, ...becomes[action], ...connected }
    return {
      ok: true,
      status: store.whatsapp,
      ...(action === 'connect' && { base64: `data:image/png;base64,${code}` }),
    }
  },
}
