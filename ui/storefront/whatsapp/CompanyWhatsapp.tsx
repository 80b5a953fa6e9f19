/*
 * Keeps the state of the company's WhatsApp number for the whole store screen and shares it
 * through a context. `load` is handed to the poller and reads the integrations and the number's
 * status; a number not yet configured makes it call `prepare`, which provisions and connects.
 * Actions chosen by the person go through `act`. Both ways feed their answers to `take`, so status
 * and code are updated by the same rules.
 */
import { createContext, type ReactNode, use, useCallback, useRef, useState } from 'react'
import type { Fields } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { usePolling } from '../../shell/layout/use-polling'
import { useRun } from '../../shell/use-run'
import {
  type CompanyStatus,
  type Integrations,
  normalizeIntegrationStatus,
  normalizeWhatsappAutomationStatus,
  safeDataImageUrl,
  type WhatsappAction,
} from './status'

const refreshMs = 30_000
const perform = (action: WhatsappAction) => rendererApi.invoke('whatsapp:company:action', { action })

/** The company's own number from the opening of the screen on: the first time, it is prepared without being asked. */
function useNumber() {
  const [integrations, setIntegrations] = useState<Integrations>()
  const [company, setCompany] = useState<CompanyStatus>()
  const [code, setCode] = useState('')
  const { busy, run } = useRun()
  // Refs, because `load` and `prepare` must see the current value without being rebuilt or causing
  // a render. This one keeps later polls from preparing the number again.
  const prepared = useRef(false)
  const opened = useRef(false)

  /** What an answer says of the number; whether there is a new code to scan. */
  const take = useCallback((answer: Fields): boolean => {
    // An answer without a status leaves the known one alone, and one without a usable picture
    // leaves the last code on the screen.
    if (answer.status) setCompany(normalizeIntegrationStatus(answer))
    const picture = safeDataImageUrl(answer.base64)
    if (picture) setCode(picture)
    return picture !== ''
  }, [])

  const prepare = useCallback(
    async (silent: boolean) => {
      // Set before the first await, so a poll that arrives during the preparation does not start a
      // second one.
      prepared.current = true
      try {
        await perform('provision')
        if (take(await perform('connect'))) notify('WhatsApp preparado. Escaneie o QR Code para conectar.')
      } catch (failure) {
        // Lets the next poll try again. Failures are reported if the first run of `load` began the
        // preparation; later attempts fail quietly, or a warning could return with each poll.
        prepared.current = false
        if (!silent) notify(errorMessage(failure, 'A conexão automática do WhatsApp ficou pendente.'), 'warning')
      }
    },
    [take],
  )

  const load = useCallback(async () => {
    const silent = opened.current
    opened.current = true
    // Not awaited, so a slow or failed answer about the integrations does not hold up the number's
    // status. A failure clears them, whereas the number keeps what was last known.
    rendererApi.invoke('storefront:integrations').then(
      answer => setIntegrations(normalizeWhatsappAutomationStatus(answer)),
      () => setIntegrations(undefined),
    )
    try {
      const status = normalizeIntegrationStatus(await rendererApi.invoke('whatsapp:company:status'))
      setCompany(status)
      if (status && !status.configured && !prepared.current) prepare(silent)
    } catch {
      // What was known of the number stays.
    }
  }, [prepare])
  usePolling(load, refreshMs)

  const act = (action: WhatsappAction) =>
    run(
      action,
      async () => {
        let answer = await perform(action)
        let hasCode = take(answer)
        if (action === 'provision') {
          // Provisioning alone does not finish the job, so connecting follows at once, and its
          // answer is the one judged below.
          answer = await perform('connect')
          hasCode = take(answer)
        }
        if (hasCode) notify('QR Code gerado. Escaneie com o WhatsApp desta empresa.')
        else {
          // A refresh that brings a status but no new picture means the code on the screen is out
          // of date. Other actions leave it in place.
          if (action === 'refresh' && answer.status) setCode('')
          const isOpen = normalizeIntegrationStatus(answer)?.connectionStatus === 'open'
          notify(isOpen ? 'WhatsApp conectado e pronto para enviar.' : 'Estado do WhatsApp atualizado.')
        }
        // Reads the status anew after the action, without making the action wait for it.
        load()
      },
      'Não foi possível configurar o WhatsApp.',
    )
  return { integrations, company, code, busy, act }
}

const NumberContext = createContext<ReturnType<typeof useNumber> | null>(null)
/**
 * The context starts as null, so this may be called only below `CompanyWhatsapp`.
 */
export const useCompanyNumber = () => use(NumberContext)!

/** Around the store's whole screen: the number is prepared whichever area is open. */
export const CompanyWhatsapp = ({ children }: { children: ReactNode }) => (
  <NumberContext value={useNumber()}>{children}</NumberContext>
)
