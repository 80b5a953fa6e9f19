import { messageOf } from '../../frame/failure'
import { bodyWithin } from '../../frame/response-body'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'

const largestAnswer = 512 * 1024

/** What a public service answers. Its failures are read by whoever looks for an address. */
export async function fetchJsonTimeout(
  url: string,
  headers: Record<string, string> = {},
  timeout = 9000,
): Promise<unknown> {
  const signal = AbortSignal.timeout(timeout)
  let status: number
  let bytes: Buffer | null
  try {
    const response = await state.desktop.fetch(url, {
      headers: { accept: 'application/json', ...headers },
      signal,
      redirect: 'error',
      credentials: 'omit',
    })
    status = response.status
    bytes = await bodyWithin(response, largestAnswer)
  } catch (cause) {
    if (signal.aborted) throw new Error('A busca de endereço demorou além do limite. Tente novamente.')
    throw new Error('O serviço de endereço está fora de alcance. Confira a internet.', { cause })
  }
  if (status < 200 || status > 299) throw new Error(`Serviço de endereço respondeu HTTP ${status}.`)
  try {
    return JSON.parse(String(bytes))
  } catch (cause) {
    throw new Error('O serviço de endereço respondeu de forma incompleta.', { cause })
  }
}

/** The log also says what is behind the sentence. */
export function logFailure(service: string, error: unknown): void {
  const { cause } = error as Error
  appendRuntimeLog(`${service}: ${messageOf(error)}${cause ? ` (${messageOf(cause)})` : ''}`)
}

/** The first that succeeds in time. When none does, it fails as the last one did. */
export function firstSuccessfulPromise<Result>(list: readonly (Promise<Result> | null)[]): Promise<Result> {
  const tries = list.filter(one => one !== null)
  let left = tries.length
  return new Promise((resolve, reject) => {
    if (!left) reject(new Error('Nenhuma consulta disponível.'))
    for (const one of tries)
      one.then(resolve, error => {
        if (--left === 0) reject(error ?? new Error('Nenhuma consulta retornou resultado válido.'))
      })
  })
}
