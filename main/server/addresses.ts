/*
 * Builds the addresses under which one cloud route can be asked, and keeps two settings that steer
 * this: the server's base address and the form that last worked. The order of the candidates
 * follows the remembered form unless the caller fixes one.
 */
import { normalizeCloudBaseUrl } from '../frame/cloud-address'
import { Failure } from '../frame/failure'
import { getSetting, setSetting } from '../frame/settings'
import type { CloudRequest } from './request'

const directForm = '/api/index.php?route='

/** Not every server rewrites addresses: each route answers in two forms, and the one that worked last comes first. */
export function cloudEndpointCandidates(
  base: string,
  path = '/api/health',
  routeMode?: CloudRequest['routeMode'],
): string[] {
  const asked = path || '/api/health'
  const [route = '', ...rest] = asked.split('?')
  const query = rest.join('?')
  const rewrite = base + asked
  // For example, "/api/sync?since=5" becomes base + "/api/index.php?route=%2Fsync&since=5": the
  // prefix goes, the route is encoded, and the query follows as further parameters.
  const direct = `${base}${directForm}${encodeURIComponent(route.replace(/^\/api/, ''))}${query && `&${query}`}`
  if (routeMode === 'direct-only') return [direct]
  if (routeMode === 'rewrite-only') return [rewrite]
  return getSetting('api_route_mode', 'rewrite') === 'direct' ? [direct, rewrite] : [rewrite, direct]
}

export const formOf = (address: string): 'direct' | 'rewrite' => (address.includes(directForm) ? 'direct' : 'rewrite')

export const rememberForm = (address: string) => setSetting('api_route_mode', formOf(address))

export function cloudBase(): string {
  const stored = getSetting('api_url')
  const base = normalizeCloudBaseUrl(stored)
  if (!base)
    throw new Failure('SERVER_NOT_CONFIGURED', 'Configure o endereço do servidor QuorvoOnline antes de entrar.')
  // A difference in trailing slashes alone is not worth a write.
  if (base !== stored.replace(/\/+$/, '')) setSetting('api_url', base)
  return base
}
