import '../../assets/styles/office.css'
import './storefront.css'
import { Suspense, useMemo, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { textOf } from '../../common/fields'
import { recordOf } from '../../common/json'
import { ModuleLoadingFallback } from '../shell/boot/ModuleLoadingFallback'
import { rendererApi } from '../shell/client'
import { Button } from '../shell/kit/buttons/Button'
import { NextStep } from '../shell/kit/buttons/NextStep'
import { leadToNextField } from '../shell/kit/fields/next-field'
import { Head } from '../shell/kit/figures/Head'
import { Loading } from '../shell/kit/lists/Loading'
import { RequestFailed } from '../shell/kit/lists/RequestFailed'
import { useListKeys } from '../shell/kit/lists/use-list-keys'
import { Notice } from '../shell/kit/notices/Notice'
import { notify } from '../shell/kit/notices/notify'
import { RecordContext } from '../shell/kit/record/record'
import { usePush } from '../shell/layout/live/use-push'
import { usePolling } from '../shell/layout/use-polling'
import { useRun } from '../shell/use-run'
import type { StoreSection } from '../shell/words/orders/storefront'
import { formPanels, ownPanels } from './areas'
import { isChangedIn } from './draft'
import { useEditedPart } from './edited-part'
import { type StoreForm, StoreFormContext } from './form'
import { CreateStore } from './overview/CreateStore'
import { FirstSetUp } from './overview/FirstSetUp'
import { type Area, areasOf, hintOf, StoreSectionNav, titleOf } from './StoreSectionNav'
import { isCreated, isUnpublished, kindOf, OnlineStoreContext } from './store'
import { useOwnStore } from './use-own-store'
import { CompanyWhatsapp } from './whatsapp/CompanyWhatsapp'

const refreshMs = 30_000

/** What stands over an area's fields. */
function headOf(area: Area, { kind, publicUrl }: StoreForm): { title: string; below?: string } {
  const heads: { [Section in StoreSection]?: { title: string; below?: string } } = {
    identity: { title: 'Identidade e endereço público', below: publicUrl },
    promotions: {
      title: 'Promoções e cupom',
      below: 'O desconto é conferido novamente pelo servidor ao finalizar o pedido.',
    },
    social: { title: 'Redes sociais' },
    delivery: { title: 'Entrega, CEP, motoboy e frete' },
    payments: {
      title: 'Como sua empresa recebe',
      below: 'Ative as opções que deseja oferecer. As contas e a chave Pix vêm de Configurações → Pagamentos.',
    },
  }
  return heads[area.key] ?? { title: titleOf(area, kind), below: hintOf(area, kind) }
}

/** The shop's store on the internet: created, filled in, published and run from here. */
export function OnlineCatalogScreen() {
  const store = useOwnStore()
  const state = useStore(store.state)
  const [chosen, setSection] = useState<StoreSection>('overview')
  const corner = useRef<HTMLButtonElement>(null)
  const publishing = useRun()
  const syncing = useRun()

  usePolling(store.load, refreshMs)
  usePush('fast-remote:updated', ({ key, value }) => {
    if (key === 'storefront_config') store.hear('config', recordOf(value))
    if (key === 'delivery_settings') store.reread('delivery')
    if (key === 'storefront_delivery_zones') store.reread('zones')
    if (key === 'storefront_delivery_drivers') store.reread('drivers')
  })
  // A store that was waited for is there, or was refused.
  usePush('storefront:provisioning-updated', store.load)
  useListKeys({ next: corner })

  const { config: draft, templates, provisioning } = state
  const record = useEditedPart(store, 'config')
  const config = record.record
  const form = useMemo((): StoreForm => {
    const publicStoreBaseUrl = textOf(provisioning.publicStoreBaseUrl)
    const slug = [config.slug, provisioning.slug, provisioning.pendingSlug].map(textOf).find(Boolean) || 'sua-loja'
    return {
      config,
      set: (field, value) => store.edit('config', field, value),
      isEdited: field => isChangedIn(draft, field),
      kind: kindOf(config),
      templates,
      publicStoreBaseUrl,
      publicUrl: textOf(config.publicUrl) || textOf(config.public_url) || `${publicStoreBaseUrl}/${slug}`,
      created: [config, recordOf(config.provisioning), provisioning].some(isCreated),
      open: setSection,
    }
  }, [config, draft, templates, provisioning, store])

  async function publish() {
    if (!textOf(config.trade_name) || !textOf(config.whatsapp)) {
      setSection('identity')
      return notify('Preencha o nome e o WhatsApp da loja antes de publicar.', 'warning')
    }
    const { message, type } = await store.publish()
    notify(message, type)
  }
  async function synchronize() {
    notify(await store.synchronize())
  }

  const { kind, created } = form
  // Another kind of store has other areas.
  const areas = areasOf(kind)
  const area = areas.find(({ key }) => key === chosen) ?? areas[0]!
  const section = area.key
  const isKnown = Object.keys(draft.known).length > 0
  const OwnPanel = ownPanels[section]
  const FormPanel = formPanels[section]
  const unpublished = isUnpublished(state)
  return (
    <OnlineStoreContext value={store}>
      <StoreFormContext value={form}>
        <RecordContext value={record}>
          <CompanyWhatsapp>
            <main className="split office store">
              <StoreSectionNav section={section} onSelect={setSection} kind={kind} created={created}>
                <Button onClick={() => syncing.run('open', () => rendererApi.invoke('storefront:open'))}>
                  Abrir loja
                </Button>
                <Button
                  busy={syncing.busy === 'sync' && 'Sincronizando...'}
                  onClick={() => syncing.run('sync', synchronize)}
                >
                  Sincronizar catálogo
                </Button>
              </StoreSectionNav>
              {!isKnown ? (
                <div className="work">
                  {state.failure ? <RequestFailed error={state.failure} onRetry={store.load} /> : <Loading />}
                </div>
              ) : !created && section === 'overview' ? (
                <CreateStore corner={corner} />
              ) : !created && section !== 'orders' ? (
                <FirstSetUp corner={corner} />
              ) : OwnPanel ? (
                <Suspense fallback={<ModuleLoadingFallback />}>
                  <OwnPanel key={section} />
                </Suspense>
              ) : (
                <>
                  {/* biome-ignore lint/a11y/noStaticElementInteractions: it only hears what is typed in its fields. */}
                  <div key={section} className="work" onKeyDown={leadToNextField}>
                    {section !== 'overview' && <Head level={1} {...headOf(area, form)} />}
                    <Notice type="error">{state.failure}</Notice>
                    <Suspense fallback={<ModuleLoadingFallback />}>{FormPanel && <FormPanel />}</Suspense>
                  </div>
                  <footer>
                    <p className="two">
                      <strong role="status">
                        {unpublished
                          ? 'Alterações ainda não publicadas'
                          : config.queued
                            ? 'Aguardando sincronização'
                            : 'Configuração carregada'}
                      </strong>
                      <small className="quiet">Os clientes veem as mudanças depois de publicar.</small>
                    </p>
                    <NextStep
                      ref={corner}
                      shortcut="Ctrl+Enter"
                      busy={publishing.busy && 'Publicando...'}
                      onClick={() => publishing.run('save', publish)}
                    >
                      Salvar e publicar
                    </NextStep>
                  </footer>
                </>
              )}
            </main>
          </CompanyWhatsapp>
        </RecordContext>
      </StoreFormContext>
    </OnlineStoreContext>
  )
}
