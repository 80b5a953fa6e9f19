/*
 * Sends requests to open a supplier's WhatsApp, e-mail or catalog through rendererApi. No opener
 * waits for its request: a failure only shows up as an error notice, so callers get neither a
 * result nor an exception.
 */
import { textOf } from '../../common/fields'
import type { SupplierRow } from '../../main/stock/suppliers/types'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { notify } from '../shell/kit/notices/notify'

type Reached = Partial<Pick<SupplierRow, 'whatsapp' | 'phone' | 'contact_name' | 'name'>>

/**
 * WhatsApp comes before the phone: whatsapp '' with phone '1130004411' gives '1130004411'. With
 * neither filled the result is empty, which callers use as their test.
 */
export const phoneOf = ({ whatsapp, phone }: Reached): string => textOf(whatsapp) || textOf(phone)

const told = (failure: unknown) => notify(errorMessage(failure), 'error')

export function writeWhatsApp(supplier: Reached): void {
  const name = textOf(supplier.contact_name) || textOf(supplier.name)
  const message = `Olá, ${name}! Gostaria de falar sobre compras e pedidos.`
  rendererApi.invoke('contacts:open-whatsapp', { phone: phoneOf(supplier), message }).catch(told)
}

export function writeEmail({ email }: Pick<SupplierRow, 'email'>): void {
  rendererApi.invoke('contacts:open-email', { email, subject: 'Compras e pedidos' }).catch(told)
}

/** The supplier's page, or what he sells: a file on this computer, else an address. */
export function openCatalog(catalog: { path?: unknown; url?: unknown }): void {
  rendererApi.invoke('supplier:open-catalog', catalog).catch(told)
}
