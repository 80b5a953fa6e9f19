import { beforeEach, expect, test, vi } from 'vitest'
import type { CartLine } from '../../../../common/selling/sale'
import { addToCart } from '../../../../ui/pos/cart/add-to-cart'
import { checkoutPort } from '../../../../ui/pos/checkout-port'
import { createSaleTab } from '../../../../ui/pos/drafts'
import { checkoutFigures } from '../../../../ui/pos/figures'
import { pos, setCart, setPos, updateDraft } from '../../../../ui/pos/state'
import type { OfferedPlan } from '../../main/sale/at-till'
import { choicesOf, contextOf, plansFor, withPet, withPlan } from './choices'
import { bringPetsToTill } from './register'
import { readPets, usePetsAtTill } from './store'

vi.mock('../../../../ui/pos/focus-search', () => ({ focusSearch() {} }))

const bath = { id: 7, name: 'Banho', price: 40, product_type: 'service' }
const plan = (id: number, credits: number, pet_ids: number[] = []) =>
  ({ id, pet_ids, services_snapshot_json: JSON.stringify([{ name: 'BANHO', credits }]) }) as OfferedPlan

bringPetsToTill()
beforeEach(() => {
  const tab = createSaleTab(1)
  const draft = { ...tab.draft, customer: { ...tab.draft.customer, id: 3 } }
  setPos({ businessProfile: 'petshop', cashSession: { id: 1 }, tabs: [tab], activeTabId: tab.id, draft })
})

const choose = (at: number, change: (choice: ReturnType<typeof choicesOf>[number], line: CartLine) => object) => {
  const { cart, petshopContext } = pos().draft
  const choices = choicesOf(cart, petshopContext)
  updateDraft({ petshopContext: contextOf(3, choices.with(at, change(choices[at]!, cart[at]!) as never)) })
}
const pets = () => choicesOf(pos().draft.cart, pos().draft.petshopContext).map(({ petId }) => petId)

test('two dogs, one bath each: a line that leaves takes its dog along, another customer all of them', () => {
  addToCart(bath)
  addToCart(bath)
  addToCart({ id: 9, name: 'Ração', price: 100, stock: 5 })
  addToCart({ id: 9, name: 'Ração', price: 100, stock: 5 })
  expect(pos().draft.cart.map(({ quantity }) => quantity)).toEqual([1, 1, 2])
  choose(0, choice => withPet(choice, '1'))
  choose(1, choice => withPet(choice, '2'))
  choose(1, (choice, line) => withPlan(choice, line, plan(5, 1)))
  expect(checkoutFigures(pos()).petPlanCredit).toBe(40)

  setCart(pos().draft.cart.slice(1))
  addToCart(bath)
  expect(pets()).toEqual(['2', '', ''])
  expect(checkoutFigures(pos()).petPlanCredit).toBe(40)

  updateDraft({ customer: { ...pos().draft.customer, phone: '11 98888-0000' } })
  expect(pets()).toEqual(['2', '', ''])
  updateDraft({ customer: { ...pos().draft.customer, id: 4 } })
  expect(pos().draft.petshopContext).toBeNull()
  expect(checkoutFigures(pos()).petPlanCredit).toBe(0)
})

test('before money is counted, a tutor’s service that lacks its pet is led to', () => {
  const { refuseOpen } = checkoutPort.subjects.petshop!
  addToCart(bath)
  addToCart(bath)
  // Somebody of whom no pet is known has none to choose.
  expect(refuseOpen).not.toThrow()
  usePetsAtTill.setState({ customerId: 3, pets: [{ id: 1, name: 'Rex' }] as never })
  expect(refuseOpen).toThrow('Vincule o serviço “Banho” ao pet correto')
  choose(0, choice => withPet(choice, '1'))
  expect(refuseOpen).toThrow('Vincule o serviço “Banho” ao pet correto')
  expect(usePetsAtTill.getState().open).toBe(true)
  choose(1, choice => withPet(choice, '2'))
  expect(refuseOpen).not.toThrow()
  // Neither comes any more: once both are taken back, the baths are charged without.
  usePetsAtTill.setState({ pets: [] })
  for (const at of [0, 1]) choose(at, choice => withPet(choice, ''))
  expect(refuseOpen).not.toThrow()
})

test('whoever charges before the pets are read is led to them all the same', async () => {
  usePetsAtTill.setState({ customerId: 0, pets: [] })
  addToCart(bath)
  const invoke = async () => ({ pets: [{ id: 1, name: 'Rex' }], plans: [], professionals: [] })
  vi.stubGlobal('window', { quorvo: { invoke, on: () => () => {} } })
  readPets()
  await expect(checkoutPort.subjects.petshop!.refuseOpen!()).rejects.toThrow('Vincule o serviço “Banho”')
})

test('a plan takes what it says for a service, keeps typed credits, and is for its pets', () => {
  addToCart(bath)
  const [line] = pos().draft.cart
  const [choice] = choicesOf([line!], null)
  const first = withPlan(choice!, line!, plan(5, 2))
  expect(first).toMatchObject({ planContractId: '5', creditsPerUnit: 2, creditsUsed: 2 })
  expect(withPlan({ ...first, creditsUsed: 3 }, line!, plan(6, 1))).toMatchObject({ creditsPerUnit: 1, creditsUsed: 3 })
  expect(withPet(first, '8')).toMatchObject({ planContractId: '', creditsUsed: 0 })
  expect(withPlan(first, line!, undefined)).toMatchObject({ planContractId: '', creditsUsed: 0 })

  const plans = [plan(5, 1), plan(6, 1, [8])]
  expect(plansFor(plans, '').map(({ id }) => id)).toEqual([5])
  expect(plansFor(plans, '8').map(({ id }) => id)).toEqual([5, 6])
})
