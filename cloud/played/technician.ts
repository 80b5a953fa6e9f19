import { randomBytes } from 'node:crypto'
import { text } from '../ask'
import { isActive } from '../catalog'
import { addDevice } from '../devices'
import { tokenHash } from '../password'
import { type Company, newCompany, type State } from '../state'
import { changeInPanel } from './panel'

/** The token of a link that lets a technician into the company, once. */
export function openMaintenance({ maintenanceLinks }: State, { tenantId }: Company, minutes = 60): string {
  const token = randomBytes(24).toString('base64url')
  maintenanceLinks.set(tokenHash(token), { tenantId, minutes })
  return token
}

/** How: for "other" company than the one at work, and for a "minute" in place of an hour. */
export function makeTechnicianLink(state: State, atWork: Company, how: readonly string[]) {
  const company = how.includes('other') ? neighbourOf(state, atWork) : atWork
  const token = openMaintenance(state, company, how.includes('minute') ? 1 : 60)
  return { company: company.name, link: `quorvoonline://maintenance?token=${token}` }
}

/** Another company of this cloud than the given one. Where there is none, a neighbour opens, with other goods. */
function neighbourOf(state: State, company: Company): Company {
  const known = state.companies.find(one => one !== company)
  if (known) return known
  const neighbour = newCompany({ name: 'Padaria do Vizinho' }, '')
  addDevice(neighbour, 'vizinho', 'BALCAO-DO-VIZINHO')
  const goods = [...company.catalog.values()].filter(isActive).slice(0, 12)
  for (const { product } of goods)
    changeInPanel(neighbour, { ...product, name: `${text(product.name)} (do vizinho)`, barcode: '', variants: [] })
  state.companies.push(neighbour)
  return neighbour
}
