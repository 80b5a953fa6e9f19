import { Failure } from '../frame/failure'

export type CloudRecord = Record<string, unknown>

export type CloudRequest = {
  method?: string
  body?: unknown
  timeout?: number
  retries?: number
  priority?: string
  cacheTtl?: number
  requireFresh?: boolean
}

/** The one way to ask the cloud for something. */
export async function serverRequest(_path: string, _options: CloudRequest = {}): Promise<CloudRecord> {
  // TODO(cloud): the cloud's client.
  throw new Failure('SERVER_NOT_CONFIGURED', 'O Cloud ainda não está configurado neste computador.')
}
