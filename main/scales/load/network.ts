import { connect } from 'node:net'
import { textOf } from '../../../common/fields'

const usualPort = 33_581
const patienceMs = 1800

export type NetworkTest = {
  reachable: boolean
  host: string
  port: number
  identityConfirmed: false
  liveWeightSupported: false
  message: string
}

/** Whether something answers where the scale should be. Nothing is sent: it may be anything. */
export async function testNetwork({ host, port = usualPort }: { host?: unknown; port?: unknown } = {}) {
  const address = textOf(host)
  const number = Number(port)
  if (!privateIp(address) || !Number.isInteger(number) || number < 1 || number > 65_535)
    throw new Error('Informe o IP local da balança e uma porta de 1 a 65535.')
  // Displays write 192.168.001.010, which a system may take for another address.
  const reachable = await answers(address.split('.').map(Number).join('.'), number)
  return {
    reachable,
    host: address,
    port: number,
    identityConfirmed: false,
    liveWeightSupported: false,
    message: reachable
      ? 'Porta de rede acessível. Confirme a identificação da BA37 no Urano Connect.'
      : 'Sem resposta nessa porta. Confira o cabo, o IP e a rede da loja.',
  } satisfies NetworkTest
}

/** An address inside a shop: this test must reach nobody outside, and no service of this computer. */
export function privateIp(text: string): boolean {
  const parts = text.split('.')
  if (parts.length !== 4 || !parts.every(part => /^\d{1,3}$/.test(part) && Number(part) <= 255)) return false
  const [first, second] = parts.map(Number) as [number, number]
  return first === 10 || (first === 172 && second >= 16 && second <= 31) || (first === 192 && second === 168)
}

const answers = (host: string, port: number): Promise<boolean> =>
  new Promise(resolve => {
    const socket = connect(port, host)
    const end = (reachable: boolean) => {
      clearTimeout(late)
      socket.destroy()
      resolve(reachable)
    }
    const late = setTimeout(() => end(false), patienceMs)
    socket.once('connect', () => end(true))
    socket.once('error', () => end(false))
  })
