import { connect } from 'node:net'
import { failureCode, messageOf } from '../../frame/failure'
import { assertBytes } from './send'

type Limit = { idleMs: number; late: string }

/** Sends everything and waits until the printer has closed the connection: before that, nobody knows that it has it. */
export function sendBytes(host: string, port: number, bytes: Uint8Array, { idleMs, late }: Limit): Promise<void> {
  return new Promise((resolve, reject) => {
    const socket = connect(port, host, () => socket.end(bytes))
    socket.setTimeout(idleMs, () => socket.destroy(new Error(late)))
    socket.on('error', reject)
    socket.on('close', failed => failed || resolve())
    // Without a reader the printer's status bytes would keep the connection from closing.
    socket.resume()
  })
}

/** What the system says in its own words, as somebody beside the printer can act on it. */
const reasons: Partial<Record<string, string>> = {
  ECONNREFUSED: 'ela está desligada ou ocupada',
  ECONNRESET: 'ela interrompeu a conexão',
  EHOSTUNREACH: 'o endereço não responde na rede',
  ENETUNREACH: 'este computador está sem rede',
  ENOTFOUND: 'este nome não existe na rede',
  ETIMEDOUT: 'tempo de conexão esgotado',
}

/** A name or an address, and nothing else: no port, no path, no blanks. */
const isHost = (host: string) => /^[A-Za-z0-9.-]+$/.test(host)

export async function sendRawToNetworkPrinter(
  hostName: unknown,
  portNumber: unknown,
  bytes: Uint8Array,
): Promise<void> {
  const host = String(hostName ?? '').trim()
  const port = Math.min(65_535, Math.max(1, Math.trunc(Number(portNumber)) || 9100))
  if (!isHost(host)) throw new Error('Informe o IP ou nome de rede válido da impressora.')
  assertBytes(bytes)
  try {
    await sendBytes(host, port, bytes, { idleMs: 12_000, late: 'tempo de conexão esgotado' })
  } catch (error) {
    throw new Error(
      `Não foi possível enviar à impressora ${host}:${port}: ${reasons[failureCode(error)] ?? messageOf(error)}`,
    )
  }
}
