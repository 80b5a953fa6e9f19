/*
 * Answers the page's questions about the program itself: its version and identity, where to go on
 * after a start, whether a cloud address is set, who publishes it and what the business clock
 * shows. The answers are put together from settings, clock and shared state at the moment of
 * asking, and nothing here writes a setting. Only the publisher's details are fixed.
 */
import { BRAZIL_TIMEZONES } from '../../../common/dates'
import { getCurrentOpenCashSession } from '../../cash/sessions'
import { hardwareIdentityHash } from '../../computer/identity'
import { businessDate, businessTime, businessTimezone, formatBusinessDateTime } from '../../frame/clock'
import { defaultCloudUrl, normalizeCloudBaseUrl } from '../../frame/cloud-address'
import { programVersion } from '../../frame/program-version'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { safeResumeRoute } from './resume-route'

export const appInfo = () => ({
  version: programVersion(),
  dataPath: state.desktop.folder('userData'),
  deviceFingerprint: deviceFingerprint(),
  hardwareHash: hardwareHash(),
  apiUrl: getSetting('api_url'),
})

function hardwareHash(): string {
  try {
    return hardwareIdentityHash()
  } catch {
    // A Windows that does not tell its identity refuses a registration, not a look at the version.
    return ''
  }
}

/** Where the page goes on after a start: an open cash session always leads back to selling. */
export function resumeState() {
  // Without an operator the answer is the login, even when a cash session is open; the session is
  // looked up only after this.
  if (!state.currentOperator) return { route: '/', screen: 'login', cashOpen: false }
  const session = getCurrentOpenCashSession()
  if (session) return { route: '/pdv', screen: 'pdv', cashOpen: true, cashSessionId: session.id, recovered: true }
  // The stored route passes through the list of known ones: '/vendas' is kept, while '/vendas/12'
  // becomes '/'. The stored screen is handed on as it is.
  return {
    route: safeResumeRoute(getSetting('last_route')),
    screen: getSetting('last_screen', 'dashboard'),
    cashOpen: false,
    cashSessionId: null,
    recovered: true,
  }
}

export function setupStatus() {
  const defaultUrl = defaultCloudUrl()
  // The default stands in for a setting that is absent, and `configured` is judged after
  // normalizing, so an address that normalizes to nothing counts as not configured.
  const apiUrl = normalizeCloudBaseUrl(getSetting('api_url', defaultUrl))
  return { configured: apiUrl !== '', apiUrl, defaultUrl }
}

export const publisher = {
  name: 'Velmaro',
  product: 'QuorvoOnline',
  website: 'https://velmaro.example',
  email: 'contato@velmaro.example',
  copyright: '© Velmaro. Todos os direitos reservados.',
}

export const publisherInfo = () => ({ ...publisher, version: programVersion() })

/**
 * Takes whatever address it is given; the channels hand it the fixed ones of `publisher`, so the
 * page chooses between them but sends none.
 */
export async function openPublisher(address: string): Promise<{ ok: true }> {
  await state.desktop.openAddress(address)
  return { ok: true }
}

export const businessClock = () => ({
  date: businessDate(),
  time: businessTime(),
  timezone: businessTimezone(),
  formatted: formatBusinessDateTime(Date.now()),
})

export const timezoneOptions = () => ({
  selected: businessTimezone(),
  options: BRAZIL_TIMEZONES.map(value => ({ value })),
})
