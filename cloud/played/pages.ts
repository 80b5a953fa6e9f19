import type { ServerResponse } from 'node:http'
import { businessModules } from '../../common/company/business-module'
import { number, Refusal, records, text } from '../ask'
import { type Rule, takeBehaviour } from '../behaviours'
import { isActive } from '../catalog'
import { playSupport, ticketsOf } from '../routes/help/tickets'
import { decidePix } from '../routes/payments/receiving'
import { playRegister, sharedReturns } from '../routes/returns'
import { addMessage, commerceOf } from '../routes/store/commerce'
import { registerCustomer } from '../routes/store/customers'
import { isStoreKind, storeOf } from '../routes/store/store'
import { messagesOf, setNumber } from '../routes/store/whatsapp'
import { isInstaller, playRelease, sendInstaller } from '../routes/updates'
import type { Command, Company, State } from '../state'
import { playAssistant } from './assistant'
import { chargeOnPhone, openOnPhone } from './bill'
import { fillMarketplaces, openStore, playCustomer } from './customers'
import { demoPicture } from './demo-picture'
import { moveHost, playTaxOffice, setCharge } from './outside'
import { changeInPanel } from './panel'
import { kindOf, orderAtTable, type PhoneSale, sellOnPhone, sendAgain } from './phone'
import { fillSite, showStore } from './site'
import { makeTechnicianLink } from './technician'

/**
 * Addresses of the stand-in itself, for whoever tries things out by hand. A GET shows how things stand, a POST does
 * something:
 * - "/charges/<id>/approved" pays a charge, "/charges/<id>/approved/500" pays R$ 5,00 for it;
 * - "/fiscal/..." plays the tax office, "/returns/sold" and "/returns/settled" another register;
 * - "/computers/<id>/host" makes another computer the Host;
 * - "/phone/cash", "/phone/fiado" and the like sell something on a phone, "/phone/half" for cash and on credit,
 *   "/phone/cash/<barcode>/3" three of that; "/phone/again" sends the last sale once more;
 * - "/waiter/<table's code>" orders something, "/waiter" to take away, "/waiter/again" sends the last order once more;
 * - "/bills/<table's code>" opens a table's bill on a waiter's phone, "/bills/<table's code>/pix" charges what it has open there,
 *   "/bills/<table's code>/pix/10" so that the Host hears of it ten minutes later;
 * - "/panel/<barcode>/price/9.9" changes a product in the cloud's panel, "/panel/<barcode>/twin" makes another one with the
 *   same code;
 * - "/store" opens the company's store, with three orders of each marketplace; "/store/online" one that sells everywhere,
 *   "/store/delivery" one that brings its goods, "/store/catalog" one whose customers write, each with its first visitors;
 *   "/<its link>" shows what its customers see; "/store/unheard" loses the answer to the next creation;
 * - "/orders" lets a customer order, "/orders/pickup/3" three who fetch it; so do "paid", "ifood" and "99food", and "old" ones are done;
 *   "/orders/<id>/cancelled" changes one, "/orders/<id>/request" asks a marketplace for the money back;
 *   "/orders/unheard" loses the answer to the next order by phone;
 * - "/messages/<phone>/<text>" lets a customer write to the store;
 * - "/whatsapp" lists what the company's number has sent; "/whatsapp/open" plays the scan that connects it, "close", "suspend"
 *   and "never" the rest; "/whatsapp/unwilling/<phone>" is somebody who wants no messages;
 * - "/customers/<phone>/<name>" registers somebody at the site; a GET shows who did, and what each customer owes;
 * - "/features/<name>" switches something of the company's plan on, such as "restaurant_mode", or off again;
 *   "/business/<module>" moves the company to another line of business, such as "delivery";
 * - "/pix/<key>/<type>" has the owner change the shop's PIX key in the portal;
 * - "/releases/2.0.0" publishes a newer version of the program, "/releases/2.0.0/hash" one with another hash, "half" half of its
 *   file, "text" one that is no program; "/releases/2.0.0/slow" takes a minute to load, "broken" ends in the middle once, "page"
 *   sends a web page in its place;
 * - "/support" answers the newest ticket that waits, "/support/<text>" in these words, "/support/close" closes it;
 * - "/assistant/off" takes the company's assistant away, "slow" lets it think for long, "cut" breaks its next answer off, "on"
 *   brings it back;
 * - "/technician" makes a link that lets the support into the company at work for an hour, "/technician/other" into another
 *   one; "/technician/minute" and "/technician/other/minute" for a minute; `npm start -- "<link>"` follows it;
 * - "/scale/..." plays the scale beside the till (scale.ts).
 */
export function answerOwnPage(
  state: State,
  { method, route }: { method: string; route: string },
  response: ServerResponse,
  rules: Rule[],
): boolean {
  const [page = '', ...parts] = route.split('/').slice(1).map(decodeURIComponent)
  const file = page === 'files' && state.files.get(parts[0] ?? '')
  if (file && isInstaller(file)) {
    void sendInstaller(response, file, takeBehaviour(rules, { route, form: 'rewrite', from: [] }))
    return true
  }
  if (file) {
    response.writeHead(200, { 'content-type': file.type, 'x-content-type-options': 'nosniff' })
    response.end(Buffer.from(file.base64, 'base64'))
    return true
  }
  const demo = demoPicture(route)
  if (demo) {
    response.writeHead(200, { 'content-type': 'image/svg+xml' })
    response.end(demo)
    return true
  }
  const site = showStore(state, page)
  if (site) {
    response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' })
    response.end(site)
    return true
  }
  if (page === 'technician' && method === 'POST') {
    sendJson(response, 200, makeTechnicianLink(state, companyAtWork(state), parts))
    return true
  }
  if (!Object.hasOwn(pages, page)) return false
  const { play, show } = pages[page]!
  if (method === 'POST') play(state, parts, rules)
  sendJson(response, 200, state.companies.flatMap(show))
  return true
}

type Page = {
  play(state: State, parts: string[], rules: Rule[]): void
  show(company: Company): object[]
}

const commandsOf =
  (...types: string[]) =>
  ({ commands }: Company): Command[] =>
    commands.filter(({ commandType }) => types.includes(commandType))

const pages: Record<string, Page> = {
  charges: {
    play: (state, [id = '', status = '', cents]) => setCharge(state, id, status, Number(cents ?? 0)),
    show: ({ charges }) => charges.map(({ copyPaste: _, ...charge }) => charge),
  },
  fiscal: {
    play: (state, [id = '', status = ''], rules) => playTaxOffice(state, rules, id, status),
    show: ({ fiscal }) => [...fiscal.notes.values()],
  },
  returns: {
    play: ({ companies }, [what = '']) => {
      for (const company of companies) playRegister(company, what)
    },
    show: company => [...sharedReturns(company).records.values()],
  },
  computers: {
    play: ({ companies }, [id = '', what]) => {
      const company = companies.find(({ devices }) => devices.some(device => device.id === id))
      if (!company || what !== 'host') throw new Refusal(422, 'Ask for "/computers/<id>/host".')
      moveHost(company, id)
    },
    show: ({ devices, hostDeviceId }) =>
      devices.map(({ id, name, alias, seenAt }) => ({ id, name, alias, seenAt, isHost: id === hostDeviceId })),
  },
  phone: {
    play: (state, [how = 'cash', barcode, quantity]) => {
      const company = companyAtWork(state)
      if (how === 'again') again(company, 'mobile.sale.import')
      else sellOnPhone(company, playedSale(company, how, barcode, number(quantity) || 1))
    },
    show: commandsOf('mobile.sale.import'),
  },
  waiter: {
    play: (state, [tableCode]) => {
      const company = companyAtWork(state)
      if (tableCode === 'again') again(company, 'restaurant.table_order.create')
      else {
        const items = [{ catalogKey: productOf(company).catalogKey }]
        orderAtTable(company, { items, ...(tableCode && { tableCode }) })
      }
    },
    show: commandsOf('restaurant.table_order.create'),
  },
  bills: {
    play: (state, [code = '', how, minutesAgo]) =>
      how
        ? chargeOnPhone(companyAtWork(state), code, how, number(minutesAgo))
        : openOnPhone(companyAtWork(state), code),
    show: commandsOf('mobile.sale.import'),
  },
  store: {
    play: (state, [kind = ''], rules) => {
      if (kind === 'unheard')
        return void rules.push({ route: '/api/storefront/create', behaviour: { as: 'lost', once: true } })
      const company = companyAtWork(state)
      openStore(company)
      if (isStoreKind(kind)) fillSite(company, kind)
      else if (!company.store?.orders.length) fillMarketplaces(company)
    },
    show: ({ store, name }) => (store?.created ? [{ name, orders: store.orders.length }] : []),
  },
  messages: {
    play: (state, [phone = '', body = 'Olá!']) =>
      addMessage(companyAtWork(state), { phone, name: 'Cliente do site', sender: 'customer', body }),
    show: company => records(commerceOf(company, 'inquiries').messages),
  },
  orders: {
    play: (state, parts, rules) => {
      if (parts[0] === 'unheard')
        rules.push({ route: '/api/storefront/phone-order', behaviour: { as: 'lost', once: true } })
      else playCustomer(companyAtWork(state), parts)
    },
    show: ({ store }) => store?.orders.slice(-20) ?? [],
  },
  whatsapp: {
    play: (state, [how = 'open', phone = '']) => {
      const company = companyAtWork(state)
      if (how !== 'unwilling') return setNumber(company, how)
      const store = storeOf(company)
      store.unwilling = [...(store.unwilling ?? []), phone]
    },
    show: company => messagesOf(company),
  },
  support: {
    play: (state, [message = '']) => playSupport(companyAtWork(state), message),
    show: ticketsOf,
  },
  assistant: {
    play: (state, [how = 'on'], rules) => playAssistant(companyAtWork(state), rules, how),
    show: ({ name, assistantOff = false }) => [{ name, assistantOff }],
  },
  customers: {
    play: (state, [phone = '', name = '']) => registerCustomer(companyAtWork(state), { phone, name }),
    show: ({ store }) => [...(store?.customers ?? []), ...(store?.statements ?? [])],
  },
  features: {
    play: (state, [name = '']) => {
      const company = companyAtWork(state)
      company.features = { ...company.features, [name]: !company.features?.[name] }
    },
    show: ({ features }) => [features ?? {}],
  },
  business: {
    play(state, [module = '']) {
      if (!businessModules.some(known => known === module))
        throw new Refusal(422, `It is ${businessModules.join(', ')}.`)
      companyAtWork(state).businessModule = module
    },
    show: ({ name, businessModule }) => [{ name, businessModule }],
  },
  pix: {
    play: (state, [pixKey = '', keyType = 'email']) =>
      decidePix(companyAtWork(state), { manualPix: { pixKey, keyType } }),
    show: ({ pixMode, manualPix }) => [{ pixMode, ...manualPix }],
  },
  releases: {
    play: (state, [version = '', how = ''], rules) => playRelease(state, rules, version, how),
    show: () => [],
  },
  panel: {
    play: (state, [barcode, field = '', value = '']) => {
      const company = companyAtWork(state)
      const { catalogKey, product } = productOf(company, barcode)
      if (field === 'twin') changeInPanel(company, { name: `${text(product.name)} (outro)`, barcode })
      else if (Object.hasOwn(product, field))
        changeInPanel(company, { catalogKey, [field]: typeof product[field] === 'number' ? Number(value) : value })
      else throw new Refusal(422, `A product has no ${field}.`)
    },
    show: ({ catalog }) =>
      [...catalog.values()]
        .sort((one, other) => other.revision - one.revision)
        .slice(0, 20)
        .map(({ catalogKey, revision, product: { name, barcode, price, stock } }) => ({
          ...{ catalogKey, revision, name, barcode, price, stock },
        })),
  },
}

/** The one whose computers spoke last. */
function companyAtWork({ companies }: State): Company {
  const lastSeen = ({ devices }: Company) =>
    devices
      .map(({ seenAt }) => seenAt)
      .sort()
      .at(-1) ?? ''
  const [company] = companies.filter(lastSeen).sort((one, other) => (lastSeen(one) < lastSeen(other) ? 1 : -1))
  if (!company) throw new Refusal(422, 'No company has a computer yet.')
  return company
}

function productOf({ catalog }: Company, barcode?: string) {
  const found = [...catalog.values()].find(row =>
    barcode
      ? text(row.product.barcode) === barcode
      : isActive(row) && number(row.product.stock) > 0 && !number(row.product.recipe_enabled) && !hasSizes(row.product),
  )
  if (!found)
    throw new Refusal(422, barcode ? `No product has the code ${barcode}.` : 'The cloud knows no product yet.')
  return found
}

const hasSizes = ({ variants }: Record<string, unknown>) => Array.isArray(variants) && variants.length > 0

function playedSale(company: Company, how: string, barcode: string | undefined, quantity: number): PhoneSale {
  const { catalogKey, product } = productOf(company, barcode)
  const total = Math.round(number(product.price) * quantity * 100) / 100
  const half = Math.round(total * 50) / 100
  const onCredit = { kind: 'fiado' as const, amount: how === 'half' ? total - half : total }
  const items = [{ catalogKey, quantity }]
  const customer = { name: 'Cliente do celular', whatsapp: '18999990000' }
  if (how === 'fiado') return { items, customer, payments: [onCredit] }
  if (how === 'half') return { items, customer, payments: [{ kind: 'cash', amount: half }, onCredit] }
  return { items, payments: [{ kind: kindOf(how), amount: total }] }
}

function again(company: Company, commandType: string): void {
  const last = company.commands.findLast(command => command.commandType === commandType)
  if (!last) throw new Refusal(422, 'There is nothing to repeat.')
  sendAgain(company, last)
}

export function sendJson(response: ServerResponse, status: number, body: object): void {
  response.writeHead(status, { 'content-type': 'application/json; charset=utf-8' })
  response.end(JSON.stringify(body))
}
