import { createContext, use } from 'react'
import { createStore } from 'zustand'
import { type Fields, listOf, textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { wholeStoreSettings } from '../../common/selling/store-settings'
import type { StoreTemplate } from '../../main/storefront/templates'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { type Draft, emptyDraft, isUnsaved, notSaved, saved, sending, shownOf, withEdit, withNews } from './draft'
import type { StoreKind } from './form'

/** What is edited on the screen. Each is saved by a request of its own, and only if it was edited. */
export type StoreDrafts = {
  /** The settings of the store itself. */
  config: Draft
  /** Whether, how far and for how much it brings its goods. */
  delivery: Draft
  /** Two lists, as `rows`: missing until they were read, for they are saved whole. */
  zones: Draft
  drivers: Draft
}
export type StorePart = keyof StoreDrafts

type State = StoreDrafts & {
  /** What is edited in the areas that save by themselves. */
  areas: Readonly<Record<string, Draft>>
  templates: readonly StoreTemplate[]
  /** How the store stands, whether it is there or not. */
  provisioning: Fields
  /** The link that a store to come was given so far. */
  newLink: string
  failure: string
}

export const isUnpublished = ({ config, delivery, zones, drivers }: StoreDrafts): boolean =>
  [config, delivery, zones, drivers].some(isUnsaved)

/** Something typed anywhere on the screen is not in the store yet. */
export const isLeftOpen = (state: State): boolean => isUnpublished(state) || Object.values(state.areas).some(isUnsaved)

/**
 * A store that the owner asked for and that waits for the cloud is edited like one that is there. One that the program
 * itself asked for has no link yet: the owner may still choose it.
 */
export const isCreated = ({ created, creationPending, pendingSlug }: Fields): boolean =>
  Boolean(created) || (Boolean(creationPending) && textOf(pendingSlug) !== '')

export const kindOf = ({ capabilities }: Fields): StoreKind => {
  const { delivery, onlineStore } = recordOf(capabilities)
  return { delivery: delivery === true, online: onlineStore === true }
}

const publishedByHost = 'Os produtos da loja são publicados pelo Host.'

export type Published = { message: string; type?: 'warning' }

export type OnlineStore = ReturnType<typeof openOnlineStore>

/** The online store under the hands of one person, from the opening of its screen to the end. */
export function openOnlineStore() {
  const state = createStore<State>(() => ({
    ...{ config: emptyDraft, delivery: emptyDraft, zones: emptyDraft, drivers: emptyDraft },
    ...{ areas: {}, templates: [], provisioning: {}, newLink: '', failure: '' },
  }))
  const change = (part: StorePart, to: (draft: Draft) => Draft) =>
    state.setState(before => ({ [part]: to(before[part]) }))
  const hear = (part: StorePart, news: Fields) =>
    change(part, draft => {
      const heard = withNews(draft, news)
      return part === 'config' ? { ...heard, known: wholeStoreSettings(heard.known) } : heard
    })

  const readers = {
    config: async () => hear('config', await rendererApi.invoke('storefront:config')),
    delivery: async () => hear('delivery', await rendererApi.invoke('storefront:delivery-settings')),
    zones: async () => hear('zones', { rows: await rendererApi.invoke('storefront:delivery-zones') }),
    drivers: async () => hear('drivers', { rows: await rendererApi.invoke('storefront:delivery-drivers') }),
  }
  /** Without an answer, what is shown stays. */
  const reread = (part: StorePart) => readers[part]().catch(() => {})

  /** Each part shows as soon as its own answer is there. */
  async function load(): Promise<void> {
    for (const part of ['delivery', 'zones', 'drivers'] as const) reread(part)
    rendererApi.invoke('storefront:templates').then(
      ({ rows }) => state.setState({ templates: rows }),
      () => {},
    )
    rendererApi.invoke('storefront:provisioning').then(
      provisioning => state.setState({ provisioning }),
      () => {},
    )
    try {
      await readers.config()
      state.setState({ failure: '' })
    } catch (error) {
      state.setState({ failure: errorMessage(error) })
    }
  }

  /** What is edited meanwhile stays to be saved, and so does all of it where nobody took it. */
  async function send(part: StorePart, ask: (edits: Fields) => Promise<Fields>): Promise<Fields> {
    const { edits } = state.getState()[part]
    change(part, sending)
    try {
      const answer = await ask(edits)
      change(part, draft => saved(draft, answer))
      return answer
    } catch (error) {
      change(part, notSaved)
      throw error
    }
  }

  const sendEdited: typeof send = async (part, ask) =>
    Object.keys(state.getState()[part].edits).length > 0 ? send(part, ask) : {}

  /** The settings of delivery are replaced whole: the rest is as it stands now, not as it was when somebody began. */
  const saveDelivery = async (edits: Fields) =>
    rendererApi.invoke('storefront:save-delivery-settings', {
      ...(await rendererApi.invoke('storefront:delivery-settings')),
      ...edits,
    })
  const saveZones = async ({ rows }: Fields) => ({
    rows: await rendererApi.invoke('storefront:save-delivery-zones', { rows: listOf(rows) }),
  })
  const saveDrivers = async ({ rows }: Fields) => ({
    rows: await rendererApi.invoke('storefront:save-delivery-drivers', { rows: listOf(rows) }),
  })

  async function publish(): Promise<Published> {
    // Without an edit, too: some of what is shown may not be in the store yet.
    const { queued } = await send('config', edits => rendererApi.invoke('storefront:save-config', edits))
    const sent = await Promise.allSettled([
      sendEdited('delivery', saveDelivery),
      sendEdited('zones', saveZones),
      sendEdited('drivers', saveDrivers),
    ])
    const goods = await rendererApi.invoke('storefront:sync', { includeImages: true })
    reread('config')
    const refused = sent.find(one => one.status === 'rejected')
    if (refused)
      return {
        message: `Configuração salva. Confira a entrega: ${errorMessage(refused.reason, 'não foi possível salvar.')}`,
        type: 'warning',
      }
    if (queued || goods.queued) return { message: 'Salvo neste PDV. Publicação aguardando conexão.' }
    if (Number(shownOf(state.getState().config).enabled ?? 1) === 0)
      return { message: 'Catálogo desativado. Dados preservados.' }
    if (goods.skipped) return { message: `Configuração salva. ${publishedByHost}` }
    return { message: 'Loja publicada e catálogo sincronizado' }
  }

  /** Brings the store up to date with the shop's goods; what became of it. */
  async function synchronize(): Promise<string> {
    const { skipped, queued, count = 0 } = await rendererApi.invoke('storefront:sync', { includeImages: true })
    load()
    if (skipped) return publishedByHost
    return queued ? 'Catálogo aguardando conexão para sincronizar.' : `${count} item(ns) sincronizado(s)`
  }

  /** Asks for a store under this link; whether it still waits for the cloud. */
  async function create(typed: string, templateKey: string): Promise<boolean> {
    const { available, slug, message } = await rendererApi.invoke('storefront:slug-check', { slug: typed })
    if (!available) throw new Error(message || 'Este endereço não está disponível.')
    const { queued, publicUrl } = await rendererApi.invoke('storefront:create', { slug, templateKey })
    hear('config', { created: true, enabled: 1, slug, ...(textOf(publicUrl) && { publicUrl }) })
    load()
    return queued
  }

  return {
    state,
    hear,
    reread,
    load,
    publish,
    synchronize,
    create,
    changeArea: (name: string, to: (draft: Draft) => Draft) =>
      state.setState(({ areas }) => ({ areas: { ...areas, [name]: to(areas[name] ?? emptyDraft) } })),
    edit: (part: StorePart, field: string, value: unknown) => change(part, draft => withEdit(draft, field, value)),
  }
}

export const OnlineStoreContext = createContext<OnlineStore | null>(null)

export const useOnlineStore = (): OnlineStore => use(OnlineStoreContext)!
