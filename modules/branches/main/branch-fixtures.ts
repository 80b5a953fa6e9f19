/*
 * Builds a test shop and two company databases from the same template bytes, and hands back the
 * helpers that drive them. The enter helper decides which company is open, and ask then calls a
 * branches channel as that company, so each answer depends on the last enter. The link helper
 * takes an invitation through both sides and leaves centro open, so a test that acts for matriz
 * must enter it again.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import type { Fields } from '../../../common/fields'
import { databasePathForTenant } from '../../../main/database/companies/active-account'
import { rememberSavedAccount } from '../../../main/database/companies/saved-accounts'
import { activateTenantDatabase } from '../../../main/database/companies/switch'
import { setSetting } from '../../../main/frame/settings'
import { companyTemplate, openShop, ritaPin, type Shop } from '../../../tests/shop'

export const matriz = 'matriz'
export const centro = 'centro'

export type TwoCompanies = Awaited<ReturnType<typeof openTwoCompanies>>

/** A shop and its branch on one computer, each with books of its own. Rita owns both. */
export async function openTwoCompanies() {
  const shop = await openShop()
  const template = companyTemplate()
  const names: Record<string, string> = { [matriz]: 'Santa Rita', [centro]: 'Santa Rita Centro' }
  for (const [tenantId, tenantName] of Object.entries(names)) {
    const path = databasePathForTenant(tenantId)
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, template)
    rememberSavedAccount({ tenantId, tenantName, token: 'sessão' })
  }
  // The switch comes first, so that tenant_id is written into the database just opened. ownCompany
  // compares that setting with the active company and refuses the request when they differ.
  const enter = (tenantId: string): void => {
    activateTenantDatabase(tenantId, names[tenantId])
    setSetting('tenant_id', tenantId)
    shop.login(ritaPin)
  }
  const ask = asking(shop)
  /** Each company's administrator says yes. */
  const link = async () => {
    enter(matriz)
    const { id } = await ask<{ id: string }>('invite', { tenantId: centro, branchLabel: 'Centro' })
    enter(centro)
    await ask('accept', { id, pin: ritaPin })
    return id
  }
  return { shop, enter, ask, link }
}

const asking =
  (shop: Shop) =>
  <Answer>(action: string, payload: Fields = {}) =>
    shop.invoke(`branches:${action}` as 'branches:detail', payload as never) as Promise<unknown> as Promise<Answer>
