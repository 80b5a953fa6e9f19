import { isWithin } from '../../common/dates'
import { textOf } from '../../common/fields'
import { type JsonRecord, parsed, recordOf } from '../../common/json'
import { hasPermission } from '../../common/people/roles'
import { digitsOf } from '../../common/text'
import { byRule } from '../access/guards'
import { messageOf } from '../frame/failure'
import { bodyWithin } from '../frame/response-body'
import { appendRuntimeLog } from '../frame/runtime-log'
import { state } from '../frame/state'

/** `city_code` is the municipality's number at the statistics office; one of the services doesn't know it. */
export type FoundAddress = {
  address: string
  neighborhood: string
  city: string
  state: string
  city_code?: string
  zip_code: string
}

type Service = { address(cep: string): string; read(answer: JsonRecord): Omit<FoundAddress, 'zip_code'> }

const field = (value: unknown): string => textOf(value).slice(0, 160)

/** A program under work asks the local cloud, which knows a few streets. */
export const baseOf = (service: string): string => (!state.desktop.packaged && process.env.QUORVO_CLOUD_URL) || service

/** The public services, in the order in which they are asked. */
const services: Service[] = [
  {
    address: cep => `${baseOf('https://viacep.com.br')}/ws/${cep}/json/`,
    read: answer => ({
      address: field(answer.logradouro),
      neighborhood: field(answer.bairro),
      // What it doesn't know has a flag in place of a city.
      city: answer.erro ? '' : field(answer.localidade),
      state: field(answer.uf),
      city_code: field(answer.ibge),
    }),
  },
  {
    address: cep => `${baseOf('https://brasilapi.com.br')}/api/cep/v1/${cep}`,
    read: answer => ({
      address: field(answer.street),
      neighborhood: field(answer.neighborhood),
      city: field(answer.city),
      state: field(answer.state),
    }),
  },
]

/** Both of them together keep nobody waiting for more than five seconds. */
const patienceMs = 2200
const freshMs = 86_400_000
const mostKept = 200
const largestAnswer = 64 * 1024

const known = new Map<string, { found: FoundAddress; at: number }>()
const asked = new Map<string, Promise<FoundAddress>>()

/** The address behind a postcode. Nothing but its eight digits leaves the computer. */
export const addressOfPostcode = byRule(
  operator => hasPermission(operator, 'sell') || hasPermission(operator, 'customers'),
  'Entre com um funcionário autorizado.',
  async ({ cep }: { cep?: unknown } = {}): Promise<FoundAddress> => {
    const digits = digitsOf(cep)
    if (digits.length !== 8) throw new Error('Informe os 8 números do CEP.')
    const kept = known.get(digits)
    if (kept && isWithin(kept.at, freshMs)) return kept.found
    let answer = asked.get(digits)
    if (!answer) {
      answer = lookUp(digits).finally(() => asked.delete(digits))
      asked.set(digits, answer)
    }
    return answer
  },
)

async function lookUp(cep: string): Promise<FoundAddress> {
  for (const service of services) {
    const answer = await ask(service.address(cep))
    const found = answer && { ...service.read(answer), zip_code: cep }
    if (!found?.city || !/^[A-Z]{2}$/.test(found.state)) continue
    known.delete(cep)
    known.set(cep, { found, at: Date.now() })
    if (known.size > mostKept) known.delete(known.keys().next().value!)
    return found
  }
  throw new Error('Não foi possível localizar o CEP. Confira ou preencha o endereço manualmente.')
}

/** Null for a service that is down, slow or answers anything but a record: the next one may know. */
async function ask(address: string): Promise<JsonRecord | null> {
  try {
    const response = await state.desktop.fetch(address, {
      headers: { accept: 'application/json' },
      signal: AbortSignal.timeout(patienceMs),
      redirect: 'error',
      credentials: 'omit',
    })
    const bytes = await bodyWithin(response, largestAnswer)
    return response.ok && bytes ? recordOf(parsed(bytes.toString())) : null
  } catch (error) {
    appendRuntimeLog(`Busca de CEP em ${new URL(address).hostname}: ${messageOf(error)}`)
    return null
  }
}
