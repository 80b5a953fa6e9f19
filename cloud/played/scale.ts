import type { IncomingMessage, ServerResponse } from 'node:http'
import { checkDigitFits } from '../../common/catalog/gtin'
import { digitsOf } from '../../common/text'
import { number } from '../ask'
import type { State } from '../state'
import { sendJson } from './pages'

const everyMs = 50
const settlesMs = 600

/**
 * A scale at the end of a cable, which a development start of the program has as one more serial port. A GET of "/scale"
 * shows how it stands, a POST does something to it:
 * - "/scale/0.350" puts 350 g on it, "/scale/0" takes them off again;
 * - "/scale/pulled" pulls its cable, "/scale/plugged" puts it back, "/scale/plugged/balanca-2" into another USB port;
 * - "/scale/silent" switches it off, "/scale/streams" lets it talk all the time, "/scale/answers" only when it is asked;
 * - "/scale/label/112/0.350" answers the digits on a package of PLU 112: one label with its weight, one with its price.
 */
export class PlayedScale {
  #grams = 0
  #port = 'balanca-1'
  #plugged = true
  #speaks: 'streams' | 'answers' | 'silent' = 'streams'
  #settled = 0
  #timer: NodeJS.Timeout | undefined
  readonly #cables = new Set<ServerResponse>()

  /** False: somebody else is asked. It is nobody's company, so nothing of it is kept. */
  answer({ method, url = '' }: IncomingMessage, response: ServerResponse, state: State): boolean {
    const [page, what = '', ...more] = url.split('/').slice(1).map(decodeURIComponent)
    if (page !== 'scale') return false
    if (what === 'cable') this.#connect(response)
    else if (what === 'label') sendJson(response, 200, labels(state, more[0], number(more[1])))
    else {
      if (method === 'POST') this.#play(what, more[0])
      const { grams, port, plugged, speaks } = { grams: this.#grams, port: this.#port, plugged: this.#plugged, speaks: this.#speaks }
      sendJson(response, 200, { kilos: grams / 1000, port, plugged, speaks })
    }
    return true
  }

  #play(what: string, port?: string): void {
    if (what === 'ask') return this.#speaks === 'answers' ? this.#say(this.#answered()) : undefined
    if (what === 'pulled' || what === 'plugged') {
      this.#plugged = what === 'plugged'
      this.#port = port || this.#port
      for (const cable of this.#cables) cable.destroy()
    } else if (what === 'silent' || what === 'streams' || what === 'answers') this.#speaks = what
    else if (what) {
      this.#grams = Math.round(number(what) * 1000)
      this.#settled = Date.now() + settlesMs
    }
  }

  #connect(response: ServerResponse): void {
    if (!this.#plugged) return sendJson(response, 404, {})
    response.writeHead(200, { 'content-type': 'application/octet-stream' })
    response.flushHeaders()
    this.#cables.add(response)
    response.once('close', () => {
      this.#cables.delete(response)
      if (!this.#cables.size) clearInterval(this.#timer)
    })
    clearInterval(this.#timer)
    this.#timer = setInterval(() => this.#speaks === 'streams' && this.#say(this.#line()), everyMs)
  }

  #say(frame: string): void {
    for (const cable of this.#cables) cable.write(frame)
  }

  /** Goods that were just put down still move. */
  readonly #moves = () => Date.now() < this.#settled

  #line(): string {
    const grams = this.#moves() ? Math.round(this.#grams * (0.7 + Math.random() / 2)) : this.#grams
    return `${this.#moves() ? 'US' : 'ST'},GS,+${(grams / 1000).toFixed(3).padStart(7)}kg\r\n`
  }

  readonly #answered = () => `\x02${this.#moves() ? 'IIIII' : String(this.#grams).padStart(5, '0')}\x03`
}

function labels({ companies }: State, plu = '', kilos = 0) {
  const code = Number(digitsOf(plu))
  const products = companies.flatMap(({ catalog }) => [...catalog.values()])
  const sold = products.find(({ deleted, product }) => !deleted && product.scale_code && number(product.scale_code) === code)
  const price = number(sold?.product.price)
  return {
    name: sold?.product.name,
    weight: label(code, Math.round(kilos * 1000)),
    ...(price && { price: label(code, Math.round(kilos * price * 100)) }),
  }
}

/** A "2", the PLU in five digits, the figure in six, and the check digit. */
function label(plu: number, figure: number): string {
  const digits = `2${String(plu).padStart(5, '0')}${String(figure).padStart(6, '0')}`
  return [...'0123456789'].map(last => digits + last).find(checkDigitFits)!
}
