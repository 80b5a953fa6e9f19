/*
 * Builds the whole example pet shop, from the account to the waiting messages. The shelves are
 * filled before anything is sold, because the sales look up their products by name. The families
 * come next, and the list of guests they give is passed on to the sales, plans, hotel, week and
 * papers. Past sales run before the till is opened for today, and the plans are sold after that.
 */
import { openCash } from '../../../main/cash/open'
import { saveCategory } from '../../../main/catalog/categories'
import { saveProduct } from '../../../main/catalog/product/save'
import { defaultCloudUrl } from '../../../main/frame/cloud-address'
import { refreshAccountRecord } from '../../../main/login/account/record'
import { saveOperator } from '../../../main/login/people/employees'
import { fillComputer, signOn } from '../company'
import { people } from '../goods'
import { keepPictures } from '../kept-pictures'
import { setUpPayments } from '../payments'
import type { Drawing } from '../pictures'
import { companyRecord } from '../record'
import { prepareMessages, writePapers } from './papers'
import { sellPlans } from './plans'
import { sellToFamilies } from './purchases'
import { meetFamilies } from './records'
import { fillTheHotel, fillTheWeek } from './week'

/* A pet shop in the middle of its day: dogs in the bath and at the counter, guests in the hotel, and tutors to call. */

const services: [name: string, price: number][] = [
  ['Banho Pequeno', 60],
  ['Banho Médio', 80],
  ['Banho Grande', 120],
  ['Banho e Tosa', 130],
  ['Tosa Higiênica', 45],
  ['Consulta Veterinária', 160],
  ['Diária de Hotel', 95],
  ['Creche', 60],
]

/**
 * Purchases look these up by the first words of the name, so the beginnings must stay distinct and
 * in step with the list there.
 */
const goods: [name: string, price: number, cost: number, stock: number, picture: Drawing][] = [
  ['Ração Patudo Adulto 15 kg', 189.9, 128, 24, ['bag', '#b45309', 'PATUDO', '#78350f']],
  ['Ração Patudo Filhote 3 kg', 54.9, 36, 30, ['bag', '#0e7490', 'PATUDO', '#155e75']],
  ['Ração Miauzinho Castrados 3 kg', 62.9, 41, 26, ['bag', '#7e22ce', 'MIAU', '#581c87']],
  ['Petisco Patudo Ossinho 500 g', 24.9, 13, 40, ['jar', '#d97706', 'OSSINHO', '#92400e']],
  ['Areia Higiênica Miauzinho 4 kg', 18.9, 10, 50, ['bag', '#64748b', 'AREIA', '#334155']],
  ['Shampoo Neutro Pelo Bom 500 ml', 32.9, 17, 18, ['bottle', '#5eead4', 'PELO', '#0f766e']],
  ['Antipulgas Pelo Bom até 10 kg', 69.9, 44, 15, ['box', '#be123c', 'PULGAS', '#881337']],
  ['Coleira Ajustável M', 39.9, 18, 12, ['coil', '#1d4ed8', '', '#93c5fd']],
  ['Bola de Corda', 19.9, 8, 22, ['coil', '#dc2626', '', '#f59e0b']],
]

async function fillShelves(): Promise<void> {
  // Categories are saved first, as the products below name them.
  for (const [name, color] of [
    ['Serviços', '#0f766e'],
    ['Loja', '#a16207'],
  ])
    saveCategory({ data: { name, color } })
  // Services are products as well, with no cost and no stock given. The plans refer to them by
  // these names, so a renamed service has to be changed there too.
  for (const [name, price] of services)
    saveProduct({ data: { name, price, cost: 0, category: 'Serviços', product_type: 'service' } })
  // A shop without pictures sells as well.
  const pictures = await keepPictures(goods.map(([, , , , picture]) => picture)).catch((): string[] => [])
  // Pictures are matched to goods by place. When they could not be made the list is empty, and
  // each product gets an empty path.
  for (const [at, [name, price, cost, stock]] of goods.entries())
    saveProduct({
      data: { name, price, cost, stock, category: 'Loja', min_stock: 5, image_path: pictures[at] ?? '' },
    })
}

await fillComputer(async () => {
  await signOn(undefined, { ...companyRecord, company_name: 'Pet Shop Quatro Patas' })
  // Sets the kind of business in the cloud after signing on; the account record is fetched again
  // right after, so the computer works with the new kind before the pet shop's own data is saved.
  await fetch(`${defaultCloudUrl()}/business/petshop`, { method: 'POST' })
  await refreshAccountRecord({ allowOffline: false })
  for (const person of people) await saveOperator(person)
  await setUpPayments()
  await fillShelves()
  const guests = await meetFamilies()
  await sellToFamilies(guests)
  // The past sales ran in sessions of their own. The plan sales that follow take place now and
  // need this open till.
  openCash({ openingAmount: 150 })
  await sellPlans(guests)
  fillTheHotel(guests)
  fillTheWeek(guests)
  writePapers(guests)
  // Comes last so that the scan can find the vaccinations and the appointments of the week.
  await prepareMessages()
})
