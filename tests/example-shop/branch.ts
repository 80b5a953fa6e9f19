/*
 * Makes a second company on the same computer, gives it half of the shop's simple goods, links the
 * two, and leaves three transfers behind: one received, one on its way and one only written down.
 * The calls work on whichever company is active, so their order matters: the shop invites and
 * dispatches, the store accepts and receives, and each needs its company entered first. It ends in
 * the shop, where it began.
 */
import { randomUUID } from 'node:crypto'
import { saveCategory } from '../../main/catalog/categories'
import { saveProduct } from '../../main/catalog/product/save'
import { type ProductRow, variantsOf } from '../../main/catalog/product-rows'
import { activeTenantId } from '../../main/database/companies/active-account'
import { state } from '../../main/frame/state'
import { registerAccount } from '../../main/login/account/login'
import { switchSavedCompany } from '../../main/login/account/switch'
import { loginOperator } from '../../main/login/pin/login'
import { inOneRequest } from '../../modules/branches/main/hub/books'
import { acceptLink, invite } from '../../modules/branches/main/links/links'
import { createTransfer } from '../../modules/branches/main/transfers/create'
import { dispatchTransfer } from '../../modules/branches/main/transfers/dispatch'
import { receiveTransfer } from '../../modules/branches/main/transfers/receive'
import { signOn } from './company'
import { atThatTime } from './days'
import { productNamed } from './named'
import { companyRecord, ownerPin } from './record'
import { tellTheCloud } from './tell-the-cloud'

const dayMs = 24 * 60 * 60_000
const branch = { name: 'Santa Rita Centro', email: 'centro@exemplo.test' }

/** The shop's second address, on the same computer: books of its own, half of the goods, and some that are on their way. */
export async function openTheBranch(): Promise<void> {
  // Kept now, because signing on the branch changes which company is active.
  const shop = activeTenantId()
  // What both sell: simple goods, of which each has its own code.
  const goods = state.db
    .prepare<[], ProductRow>(
      `SELECT * FROM products WHERE active = 1 AND recipe_enabled <> 1 AND returnable_enabled <> 1
         AND fraction_sale_enabled <> 1 AND product_type <> 'service' AND barcode <> '' AND id % 2 = 0 ORDER BY id`,
    )
    .all()
  await tellTheCloud()
  await signOn(registerBranch, { ...companyRecord, company_name: branch.name, company_email: branch.email })
  const store = activeTenantId()
  // Categories come before the goods that name them, each once, and goods without one add none.
  for (const name of new Set(goods.map(({ category }) => category ?? ''))) if (name) saveCategory({ data: { name } })
  // The shop's ids are not taken over. With 3 in stock and a minimum of 5, everything is short in
  // the branch from the start.
  for (const { name, barcode, price, cost, unit, product_type, category } of goods)
    saveProduct({ data: { name, barcode, price, cost, unit, product_type, category, stock: 3, min_stock: 5 } })

  // The owner's PIN opens both companies, since signing on sets the same one in each.
  const enter = async (tenantId: string) => {
    await switchSavedCompany({ tenantId })
    await loginOperator({ pin: ownerPin })
  }
  await enter(shop)
  // The id of the invitation is what the store needs to accept it.
  const { id } = inOneRequest(() => invite({ tenantId: store, branchLabel: 'Centro' }))
  await enter(store)
  inOneRequest(() => acceptLink({ id, pin: ownerPin }))
  await enter(shop)
  const deliver = async (goods: Record<string, number>) => {
    const transfer = await send(store, goods)
    inOneRequest(() => dispatchTransfer({ id: transfer }))
    return transfer
  }
  // The start is worked out before the clock is moved, so the 9 days count from the real now. The
  // id is kept for the receipt a day later.
  const arrived = await atThatTime(Date.now() - 9 * dayMs, () => deliver({ Arroz: 10, Feijão: 8, Detergente: 4 }))
  // Dispatched yesterday and not received below, so these goods stay on their way.
  await atThatTime(Date.now() - dayMs, () => deliver({ Açúcar: 6, Iogurte: 12, Camiseta: 2 }))
  // Created without being dispatched, and at the present time.
  await send(store, { Molho: 6, Sabão: 6, Ovos: 5, Papel: 4 }, 'Para o fim de semana')
  await enter(store)
  await atThatTime(Date.now() - 8 * dayMs, async () =>
    inOneRequest(() => receiveTransfer({ id: arrived, confirmed: true })),
  )
  await tellTheCloud()
  await enter(shop)
}

const registerBranch = () =>
  registerAccount({
    companyName: branch.name,
    name: 'Rita Moraes',
    document: '11222333000262',
    phone: companyRecord.company_phone,
    whatsapp: companyRecord.company_phone,
    email: branch.email,
    password: 'loja1234',
    confirmPassword: 'loja1234',
    businessModule: 'retail',
    acceptTerms: true,
    acceptWhatsappBilling: true,
  })

/** Goods by how their names begin, as many of each size, as far as the shelf has them. */
async function send(other: string, goods: Record<string, number>, note = ''): Promise<string> {
  // Each active size gets a line of its own with the full quantity: of sizes with 5, 1 and 2 in
  // stock, a wish for 2 gives two lines of 2. A shelf with too little is left out, not emptied.
  // Goods without sizes go as variant 0.
  const lines = Object.entries(goods).flatMap(([name, quantity]) => {
    const product = productNamed(name)
    const sizes = variantsOf(product.id).filter(({ active }) => active === 1)
    const shelf = sizes.length ? sizes : [{ id: 0, stock: product.stock }]
    return shelf
      .filter(({ stock }) => stock >= quantity)
      .map(({ id }) => ({ productId: product.id, variantId: id, quantity }))
  })
  return inOneRequest(() => createTransfer({ kind: 'transfer', other, requestId: randomUUID(), lines, note })).id
}
