/*
 * Sells prepaid plans to the first nine guests and then uses up some of their credits. Each row of
 * the table gives one contract with its dates relative to today, so the states stay the same on
 * whatever day this runs. Credits are spent through sales with the contract's id and not by
 * setting a number. The services must already be in the catalogue and a till must be ready,
 * because these sales are made in the present.
 */
import { shiftDate } from '../../../common/dates'
import type { SalePayload } from '../../../common/selling/sale'
import { businessDate } from '../../../main/frame/clock'
import { createSale } from '../../../main/sale/create'
import { savePlanContract } from '../../../modules/petshop/main/plans/contract'
import { savePlan } from '../../../modules/petshop/main/plans/plans'
import { productNamed } from '../named'
import type { Guest } from './records'

/** Days from today, and how many baths were paid with it: full, half used, nearly empty, empty, on its last day, over. */
const contracts: readonly [plan: 'baths' | 'grooming', from: number, to: number, used: number][] = [
  ['baths', -2, 28, 0],
  ['baths', -14, 16, 2],
  ['baths', -20, 10, 3],
  ['baths', -25, 5, 4],
  ['baths', -30, 0, 1],
  ['grooming', -10, 20, 1],
  ['grooming', -27, 3, 1],
  ['baths', -50, -20, 0],
  ['grooming', -80, -50, 0],
]

/** Plans in every state. The used credits are those of real sales. */
export async function sellPlans(guests: readonly Guest[]): Promise<void> {
  const bath = productNamed('Banho Médio')
  const plans = {
    baths: savePlan({
      name: 'Banho do Mês',
      description: 'Quatro banhos em 30 dias',
      price: 240,
      creditsTotal: 4,
      services: ['Banho Pequeno', 'Banho Médio', { name: 'Banho Grande', credits: 2 }],
    }),
    grooming: savePlan({
      name: 'Banho e Tosa em Dia',
      description: 'Para todos os pets do tutor',
      price: 390,
      creditsTotal: 6,
      services: ['Banho Médio', { name: 'Banho e Tosa', credits: 2 }, 'Tosa Higiênica'],
    }),
  }
  // No contract uses this plan; it is there to show an inactive one.
  savePlan({ name: 'Creche 10 Diárias', price: 600, creditsTotal: 10, services: ['Creche'], active: false })

  const today = businessDate()
  // The row and the guest share the same place. A bath plan names one pet, while the grooming plan
  // has an empty list, being meant for all pets of the tutor.
  for (const [at, [plan, from, to, used]] of contracts.entries()) {
    const guest = guests[at]!
    const { id } = savePlanContract({
      planId: plans[plan].id,
      customerId: guest.customerId,
      petIds: plan === 'baths' ? [guest.id] : [],
      startsOn: shiftDate(today, from),
      expiresOn: shiftDate(today, to),
    })
    // One sale after another, each for one credit: the fourth row uses 4 of 4 and ends up empty.
    // Rows with used credits must include today in their dates, and the two that are over have
    // none.
    for (let bathed = 0; bathed < used; bathed++) await bathe(guest, id)
  }

  function bathe({ id: petId, customerId }: Guest, planContractId: number) {
    // The key "bath" ties this entry to the sale line with the same key, telling which pet and
    // contract the line belongs to.
    const line = { productId: bath.id, lineKey: 'bath', petId, planContractId, creditsUsed: 1 }
    // The plan pays for the bath: the discount equals the price, so 80 less 80 leaves nothing and
    // the list of payments is empty.
    return createSale({
      customerId,
      items: [{ id: bath.id, quantity: 1, line_key: 'bath' }],
      payments: [],
      discount: bath.price,
      petshopPlanCreditDiscount: bath.price,
      petshopContext: { customerId, items: [line] },
      requestedDocumentType: 'non_fiscal',
      printAfterSale: false,
    } as unknown as SalePayload)
  }
}
