/*
 * Asks the main process to open WhatsApp or an e-mail to a customer. Neither function returns a
 * promise, so callers cannot wait for the outcome.
 */
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { notify } from '../shell/kit/notices/notify'
import { nameOf, phoneOf } from './list/figures'

type Reached = { name?: unknown; whatsapp?: unknown; phone?: unknown; email?: unknown }

/**
 * A refused call ends as an error notice, not as an unhandled rejection.
 */
const told = (failure: unknown) => notify(errorMessage(failure), 'error')

export function writeWhatsApp(customer: Reached): void {
  const message = `Olá, ${nameOf(customer)}! Tudo bem? Aqui é da nossa empresa.`
  rendererApi.invoke('contacts:open-whatsapp', { phone: phoneOf(customer), message }).catch(told)
}

export function writeEmail({ email }: Reached, subject: string): void {
  rendererApi.invoke('contacts:open-email', { email, subject }).catch(told)
}
