import { state } from '../../frame/state'

/** A failure that another attempt cannot mend. */
export type PermanentFailure = Error & { retryable: false }

export const permanent = (message: string): PermanentFailure =>
  Object.assign(new Error(message), { retryable: false as const })

/** Whether trying again may help: a line that broke does, a wrong file doesn't. */
export const mayRetry = (error: unknown): boolean => (error as { retryable?: boolean } | null)?.retryable !== false

const ownComputer = ['localhost', '127.0.0.1', '[::1]']
const isOwnPlain = (url: URL): boolean => url.protocol === 'http:' && ownComputer.includes(url.hostname)

/** An address that nobody on the way can read or change; a service on this very computer may answer openly. */
export function secureUrl(address: string, base: string | undefined, ownPlainAllowed: boolean): URL {
  const url = URL.canParse(address, base) ? new URL(address, base) : null
  const secure = url?.protocol === 'https:' || (ownPlainAllowed && url && isOwnPlain(url))
  if (!url || !secure || url.username || url.password)
    throw permanent(
      'Atualização bloqueada: o endereço e seus redirecionamentos precisam usar HTTPS, sem credenciais na URL.',
    )
  return url
}

const mostRedirects = 5

/** Every redirect is looked at before it is followed. The answer comes as it is, whatever its status. */
export async function fetchSecure(address: string, request: RequestInit = {}): Promise<Response> {
  const ownPlainAllowed = URL.canParse(address) && isOwnPlain(new URL(address))
  let url = secureUrl(address, undefined, ownPlainAllowed)
  for (let redirects = 0; ; redirects++) {
    const response = await state.desktop.fetch(url.href, { ...request, redirect: 'manual', credentials: 'omit' })
    if (![301, 302, 303, 307, 308].includes(response.status)) return response
    const location = response.headers.get('location')
    await response.body?.cancel().catch(() => {})
    if (!location || redirects === mostRedirects)
      throw permanent('Redirecionamento inválido ou excessivo no download da atualização.')
    const next = secureUrl(location, url.href, ownPlainAllowed)
    if (url.protocol === 'https:' && next.protocol !== 'https:')
      throw permanent('Redirecionamento inseguro no download da atualização.')
    url = next
  }
}
