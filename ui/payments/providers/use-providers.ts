import { useEffect, useRef, useState } from 'react'
import { type Fields, textOf } from '../../../common/fields'
import { isConnectionConfirmed } from '../../../common/selling/pix-providers'
import type { ChannelName } from '../../../main/program/channels'
import { changesOf } from '../../shell/changes'
import { rendererApi } from '../../shell/client'
import { notify } from '../../shell/kit/notices/notify'
import { useOnce } from '../../shell/layout/use-once'
import { firePageEvent } from '../../shell/page-events'
import { useRun } from '../../shell/use-run'

/** What each way of receiving starts from. A provider's own fields have the names that its cloud route knows. */
const starts = {
  mercadopago: { accessToken: '', publicKey: '', terminalId: '', environment: 'production', connected: false },
  pagbank: { accessToken: '', sandbox: false, connected: false },
  stone: {
    clientId: '',
    accountId: '',
    pixKey: '',
    privateKeyPem: '',
    sandbox: false,
    connected: false,
    configured: false,
  },
  manual: { pixKey: '', keyType: 'random', merchantName: '', city: '', configured: false },
} satisfies Record<string, Fields>
export type CardId = keyof typeof starts
const ids = Object.keys(starts) as CardId[]

const reads = {
  mercadopago: 'integration:mercadopago:get',
  pagbank: 'integration:pagbank:get',
  stone: 'integration:stone:get',
  manual: 'integration:pix-manual:get',
} as const satisfies Record<CardId, ChannelName>

/** Typed to be sent, never to be shown again. */
const secrets = { accessToken: '', privateKeyPem: '' }

export type Card = {
  fields: Fields
  text(field: string): string
  set(field: string, value: string | boolean): void
}

type Said = string | ((answer: Fields) => string)

/** The providers as the cloud knows them, and over them what is being typed: a late answer never takes it away. */
export function useProviders() {
  const [config, setConfig] = useState<Fields>({ pixMode: 'none' })
  const [stored, setStored] = useState<Partial<Record<CardId, Fields>>>({})
  const [typed, setTyped] = useState<Partial<Record<CardId, Fields>>>({})
  const { busy, run: runOne } = useRun()
  const newest = useRef(0)

  const mode = String(config.pixMode)
  // The list of methods shows only the PIX that is in use.
  // biome-ignore lint/correctness/useExhaustiveDependencies: told whenever it is another one.
  useEffect(() => firePageEvent('quorvo:pix-mode-changed'), [mode])

  function load() {
    const mine = ++newest.current
    // Each fills its own place as it comes; one that fails leaves the others alone.
    const take = (answer: Promise<Fields>, store: (answer: Fields) => void) =>
      answer.then(
        fields => mine === newest.current && store(fields),
        () => {},
      )
    take(rendererApi.invoke('payment-config:status'), setConfig)
    for (const id of ids)
      take(rendererApi.invoke(reads[id]), answer => setStored(now => ({ ...now, [id]: { ...answer, ...secrets } })))
  }
  useOnce(() => {
    load()
    return () => {
      newest.current++
    }
  })

  /** True once it is done; what was done but could not be sent is said in its own words. */
  async function run(name: string, operation: () => Promise<Fields>, said: Said): Promise<boolean> {
    const answer = await runOne(name, operation)
    if (!answer) return false
    const warning = textOf(answer.warning)
    if (warning) notify(warning, 'warning', 8000)
    else notify(typeof said === 'string' ? said : said(answer))
    if (answer.pixMode) setConfig(now => ({ ...now, pixMode: answer.pixMode }))
    load()
    return true
  }

  return {
    config,
    busy,
    run,
    reload() {
      setTyped({})
      load()
    },
    card(id: CardId): Card {
      const fields: Fields = { ...starts[id], ...stored[id], ...typed[id] }
      return {
        fields,
        text: field => String(fields[field] ?? ''),
        set: (field, value) => setTyped(now => ({ ...now, [id]: { ...now[id], [field]: value } })),
      }
    },
    /** Saves one card. What was sent stays in sight until the cloud shows it again, and what is typed meanwhile as well. */
    async save(id: CardId, operation: () => Promise<Fields>, said: Said): Promise<void> {
      const sent = typed[id] ?? {}
      if (!(await run(`${id}:save`, operation, said))) return
      setStored(now => ({ ...now, [id]: { ...now[id], ...sent, ...secrets } }))
      setTyped(now => ({ ...now, [id]: changesOf<Fields>(now[id] ?? {}, sent) }))
    },
    /** Its credentials are gone: the card is as on the first day. */
    empty(id: CardId) {
      setTyped(now => ({ ...now, [id]: undefined }))
      setStored(now => ({ ...now, [id]: undefined }))
    },
  }
}

export type Providers = ReturnType<typeof useProviders>

export function assertConnected(answer: Fields, refusal: string): Fields {
  if (!isConnectionConfirmed(answer)) throw new Error(textOf(answer.message) || textOf(answer.error) || refusal)
  return answer
}
