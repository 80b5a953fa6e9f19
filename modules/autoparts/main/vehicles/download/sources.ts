import { type Fields, listOf, textOf } from '../../../../../common/fields'
import { parsed, recordOf } from '../../../../../common/json'
import { baseOf } from '../../../../../main/customers/postcode'
import { Failure } from '../../../../../main/frame/failure'
import { bodyWithin } from '../../../../../main/frame/response-body'
import { getSetting } from '../../../../../main/frame/settings'
import { state } from '../../../../../main/frame/state'
import { type CloudRequest, serverRequest } from '../../../../../main/server/request'
import type { VehicleType } from '../../../common/vehicle'

/*
 * Makes, models and years come from the company's cloud, and where it has none from the public table of vehicle prices.
 * Both call their fields by more than one name.
 */

/** What the public table calls each kind in its addresses, and people in a sentence. */
export const catalogNames: Record<VehicleType, { segment: string; plural: string }> = {
  car: { segment: 'carros', plural: 'carros' },
  motorcycle: { segment: 'motos', plural: 'motos' },
  truck: { segment: 'caminhoes', plural: 'caminhões' },
}

export type Entry = { id: string; name: string }
export type Brand = Entry & { models?: Entry[] }

const entryOf = ({ codigo, code, id, nome, name }: Fields): Entry => ({
  id: textOf(codigo ?? code ?? id),
  name: textOf(nome ?? name),
})
const entriesOf = (list: unknown): Entry[] => listOf(list).map(entryOf).filter(isWhole)
const isWhole = ({ id, name }: Entry) => id !== '' && name !== ''

const largestAnswer = 16 * 1024 * 1024

/** Ended when another company is opened: nobody waits for these answers any more. */
let ending = new AbortController()

export function endPriceTableRequests(): void {
  ending.abort()
  ending = new AbortController()
}

/** One document of the public table. A failure with a `status` is an answer; without one nothing came. */
async function fetchJson(address: string, timeout: number): Promise<unknown> {
  let response: Response
  let bytes: Buffer | null
  try {
    response = await state.desktop.fetch(address, {
      headers: { accept: 'application/json', 'user-agent': 'QuorvoOnline-Autopecas/1.0' },
      signal: AbortSignal.any([AbortSignal.timeout(timeout), ending.signal]),
      credentials: 'omit',
    })
    bytes = await bodyWithin(response, largestAnswer)
  } catch (cause) {
    throw new Failure('', 'A tabela FIPE não respondeu. Verifique a conexão com a internet.', { cause })
  }
  const { status } = response
  if (!response.ok) throw new Failure('', `Catálogo respondeu HTTP ${status}`, { status })
  const value = bytes && parsed(bytes.toString())
  if (typeof value !== 'object' || value === null)
    throw new Failure('', 'A resposta da tabela FIPE veio incompleta. Tente novamente.', { status })
  return value
}

const part = encodeURIComponent

const askTable = (type: VehicleType, path: string, timeout = 45_000): Promise<unknown> =>
  fetchJson(
    `${baseOf(getSetting('vehicle_price_table_url'))}/fipe/api/v1/${catalogNames[type].segment}/marcas${path}`,
    timeout,
  )

const askCatalog = (query: string, options: CloudRequest = {}) =>
  serverRequest(`/api/autoparts/catalog${query}`, { timeout: 45_000, retries: 0, cacheTtl: 0, ...options })

/** All makes of a kind, or the one with this id. `source` says who was heard first. */
export async function brandsOf(type: VehicleType, brandId: string) {
  const answer = await askCatalog(`?type=${type}${brandId && `&brand=${part(brandId)}`}`).catch(() => null)
  const list = Array.isArray(answer?.brands) ? answer.brands : await askTable(type, '')
  const brands = listOf(list).map(
    (brand): Brand => ({ ...entryOf(brand), ...(Array.isArray(brand.models) && { models: entriesOf(brand.models) }) }),
  )
  return {
    brands: brands.filter(brand => isWhole(brand) && (!brandId || brand.id === brandId)),
    source: answer ? ('cloud' as const) : ('fipe' as const),
  }
}

export async function modelsOf(type: VehicleType, brand: Brand): Promise<Entry[]> {
  if (brand.models) return brand.models
  const answer = await askCatalog(`?type=${type}&brand=${part(brand.id)}`, { retries: 1 }).catch(() => null)
  const [known] = listOf(answer?.brands)
  if (Array.isArray(known?.models)) return entriesOf(known.models)
  return entriesOf(recordOf(await askTable(type, `/${part(brand.id)}/modelos`)).modelos)
}

const noneKnown = 'Nenhum ano retornado para este modelo.'

export class NoYears extends Failure {
  /** Somebody answered: that this model has none is no fault of the network. */
  readonly answered: boolean

  constructor(failures: readonly { status?: unknown; message?: unknown }[]) {
    const isKnown = failures.some(({ message }) => message === noneKnown)
    super(
      '',
      isKnown ? noneKnown : 'Não foi possível carregar os anos FIPE agora. Verifique a conexão e tente novamente.',
    )
    this.answered = failures.some(({ status }) => Number(status) > 0)
  }
}

/** The years of a model, from whoever knows them first. */
export async function yearEntriesOf(type: VehicleType, brandId: string, modelId: string): Promise<Entry[]> {
  const timeout = 20_000
  const filled = (answer: unknown) => {
    const years = entriesOf(Array.isArray(answer) ? answer : recordOf(answer).years)
    if (!years.length) throw new Failure('', noneKnown, { status: 200 })
    return years
  }
  const query = `/years?type=${type}&brand=${part(brandId)}&model=${part(modelId)}`
  const table = askTable(type, `/${part(brandId)}/modelos/${part(modelId)}/anos`, timeout).then(filled)
  const cloud = askCatalog(query, { timeout, priority: 'interactive' }).then(filled)
  try {
    return await Promise.any([table, cloud])
  } catch (error) {
    throw new NoYears((error as AggregateError).errors)
  }
}
