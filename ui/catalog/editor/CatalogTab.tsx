/*
 * Lets the user choose whether a product is published in the online catalog and explains what that
 * choice means right now. The product comes from the shared editor context and the shop's state
 * from a request; both only shape the text, while the switch works on the `storefront_published`
 * field.
 */
import { isSet } from '../../../common/fields'
import { Head } from '../../shell/kit/figures/Head'
import { SwitchField } from '../../shell/kit/record/fields'
import { useRequest } from '../../shell/request'
import { StorefrontProductPresentation } from '../../storefront/panels/product/StorefrontProductPresentation'
import { useEditor } from './editor'

/** Whether the shop's customers see it online. */
export function CatalogTab() {
  const { product } = useEditor()
  const store = useRequest('storefront:provisioning')
  const published = isSet(product.storefront_published)
  // The order matters: an archived product does not appear whatever the shop's state, so that is
  // checked first. While the request has no data yet, the text is the one for a shop that is not
  // finished.
  const state =
    product.active === 0
      ? 'A seleção foi salva, mas produto arquivado não aparece para o cliente.'
      : store.data?.created
        ? 'Pronto para aparecer no catálogo após a próxima sincronização.'
        : 'A seleção será enviada quando a loja online terminar de ser criada.'
  return (
    <>
      <Head
        title="Catálogo online"
        below="Escolha se este produto aparece no catálogo público da loja. A configuração fica salva e sincroniza com os outros caixas."
      />
      <SwitchField
        name="storefront_published"
        title={published ? 'Publicado no catálogo' : 'Não mostrar no catálogo'}
        text={state}
      />
      <p className="remark">
        <b>Publicação protegida e sincronizada</b> Se estiver sem internet, a alteração fica na fila local e segue
        quando a conexão voltar.
      </p>
      <StorefrontProductPresentation />
    </>
  )
}
