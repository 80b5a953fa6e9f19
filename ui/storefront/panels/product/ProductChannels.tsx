/*
 * Shows for each marketplace in `platformNames` whether the store is connected there and which of
 * its items are linked to this product. One request brings the connections and links of all
 * marketplaces, and each block picks its own out of them. Nothing is changed here: the button only
 * asks again.
 */
import { RefreshCw } from 'lucide-react'
import { type Fields, isSet, listOf, textOf } from '../../../../common/fields'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useRequest } from '../../../shell/request'
import { platformNames } from '../../../shell/words/orders/labels'

/** Under which items the marketplaces know the product. */
export function ProductChannels({ id }: { id: number }) {
  const links = useRequest('catalog:product-links429', { id })
  return (
    <section>
      <Head
        title="Canais de venda"
        below="Vincule o item do canal ao produto correto. Produtos com grade precisam da variação exata."
      >
        <IconButton icon={RefreshCw} label="Atualizar" busy={links.busy} onClick={links.reload} />
      </Head>
      <Notice of={links} />
      {links.data &&
        Object.entries(platformNames).map(([provider, name]) => {
          // Serves both lists, as connections and links alike name their marketplace in
          // `provider`. Of the connections the first match counts, of the links every one is
          // shown.
          const isOf = (entry: Fields) => entry.provider === provider
          // Undefined for a marketplace without an entry, which is then shown as pending, with the
          // general advice in place of a message.
          const connection = listOf(links.data?.connections).find(isOf)
          return (
            <div key={provider} className="store-channel">
              <Head
                title={name}
                below={
                  !connection?.connected &&
                  (textOf(connection?.message) ||
                    'Conecte e autorize a loja nas configurações do Delivery para importar ou enviar produtos.')
                }
              >
                <Tag type={connection?.connected ? 'success' : undefined}>
                  {connection?.connected ? 'Loja conectada' : 'Conexão pendente'}
                </Tag>
              </Head>
              {listOf(links.data?.links)
                .filter(isOf)
                .map(link => (
                  <p key={textOf(link.id)}>{linkText(link)}</p>
                ))}
            </div>
          )
        })}
    </section>
  )
}

/**
 * A link without a variant label stands for the product itself. With only an `externalId` of '123'
 * the line reads '123 • Produto principal • Estoque automático desligado'.
 */
const linkText = ({ externalName, externalId, variantLabel, syncStock }: Fields): string =>
  [
    textOf(externalName) || textOf(externalId),
    textOf(variantLabel) || 'Produto principal',
    isSet(syncStock) ? 'Estoque vinculado' : 'Estoque automático desligado',
  ].join(' • ')
