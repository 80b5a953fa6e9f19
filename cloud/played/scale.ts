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
  #kilos = 0
  #port = 'balanca-1'
  #plugged = true
  #speaks: 'streams' | 'answers' | 'silent' = 'streams'
  #settled = 0
  #timer: NodeJS.Timeout | undefined
  readonly #cables = new Set<ServerResponse>()

  /** False: somebody else is asked. It is nobody's company, so nothing of it is kept. */
  answer({ method, url = '' }: IncomingMessage, response: ServerResponse, state: State): boolean {
    const [page, what = '', one = '', other] = url.split('/').slice(1).map(decodeURIComponent)
    if (page !== 'scale') return false
    if (what === 'cable' && this.#plugged) this.#connect(response)
    else if (what === 'label') sendJson(response, 200, labels(state, one, number(other)))
    else {
      if (method === 'POST') this.#play(what, one)
      const standing = { kilos: this.#kilos, port: this.#port, plugged: this.#plugged, speaks: this.#speaks }
      sendJson(response, what === 'cable' ? 404 : 200, standing)
    }
    return true
  }

  #play(what: string, port: string): void {
    if (what === 'ask') {
      if (this.#speaks === 'answers') this.#say(this.#answered())
    } else if (what === 'pulled' || what === 'plugged') {
      this.#plugged = what === 'plugged'
      this.#port = port || this.#port
      for (const cable of this.#cables) cable.destroy()
    } else if (what === 'silent' || what === 'streams' || what === 'answers') this.#speaks = what
    else if (what) {
      this.#kilos = number(what)
      this.#settled = Date.now() + settlesMs
    }
  }

  #connect(response: ServerResponse): void {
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
    const kilos = this.#moves() ? this.#kilos * (0.7 + Math.random() / 2) : this.#kilos
    return `${this.#moves() ? 'US' : 'ST'},GS,+${kilos.toFixed(3).padStart(7)}kg\r\n`
  }

  #answered(): string {
    const grams = String(Math.round(this.#kilos * 1000)).padStart(5, '0')
    return `\x02${this.#moves() ? 'IIIII' : grams}\x03`
  }
}

function labels({ companies }: State, plu = '', kilos = 0) {
  const code = Number(digitsOf(plu))
  const products = companies.flatMap(({ catalog }) => [...catalog.values()])
  const sold = products.find(
    ({ deleted, product }) => !deleted && product.scale_code && number(product.scale_code) === code,
  )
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
