import { openCash } from '../../../main/cash/open'
import { saveCategory } from '../../../main/catalog/categories'
import { saveProduct } from '../../../main/catalog/product/save'
import { defaultCloudUrl } from '../../../main/frame/cloud-address'
import { refreshAccountRecord } from '../../../main/login/account/record'
import { saveOperator } from '../../../main/login/people/employees'
import { fillComputer, signOn } from '../company'
import { people } from '../goods'
import { setUpPayments } from '../payments'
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

const goods = [
  { name: 'Ração Patudo Adulto 15 kg', price: 189.9, cost: 128, stock: 24 },
  { name: 'Ração Patudo Filhote 3 kg', price: 54.9, cost: 36, stock: 30 },
  { name: 'Ração Miauzinho Castrados 3 kg', price: 62.9, cost: 41, stock: 26 },
  { name: 'Petisco Patudo Ossinho 500 g', price: 24.9, cost: 13, stock: 40 },
  { name: 'Areia Higiênica Miauzinho 4 kg', price: 18.9, cost: 10, stock: 50 },
  { name: 'Shampoo Neutro Pelo Bom 500 ml', price: 32.9, cost: 17, stock: 18 },
  { name: 'Antipulgas Pelo Bom até 10 kg', price: 69.9, cost: 44, stock: 15 },
  { name: 'Coleira Ajustável M', price: 39.9, cost: 18, stock: 12 },
  { name: 'Bola de Corda', price: 19.9, cost: 8, stock: 22 },
]

function fillShelves(): void {
  for (const [name, color] of [
    ['Serviços', '#0f766e'],
    ['Loja', '#a16207'],
  ])
    saveCategory({ data: { name, color } })
  for (const [name, price] of services)
    saveProduct({ data: { name, price, cost: 0, category: 'Serviços', product_type: 'service' } })
  for (const product of goods) saveProduct({ data: { ...product, category: 'Loja', min_stock: 5 } })
}

await fillComputer(async () => {
  await signOn(undefined, { ...companyRecord, company_name: 'Pet Shop Quatro Patas' })
  await fetch(`${defaultCloudUrl()}/business/petshop`, { method: 'POST' })
  await refreshAccountRecord({ allowOffline: false })
  for (const person of people) await saveOperator(person)
  await setUpPayments()
  fillShelves()
  const guests = await meetFamilies()
  await sellToFamilies(guests)
  openCash({ openingAmount: 150 })
  await sellPlans(guests)
  fillTheHotel(guests)
  fillTheWeek(guests)
  writePapers(guests)
  await prepareMessages()
})
