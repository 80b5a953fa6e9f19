import { ScreenLink } from '../../settings/form/ScreenLink'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import type { StoreSection } from '../../shell/words/orders/storefront'
import { kindNameOf, useStoreForm } from '../form'

const cards = {
  online: {
    above: 'LOJA ONLINE',
    title: 'Sua marca, sua loja',
    below: 'Personalize sua loja, configure fretes e pagamentos e acompanhe os pedidos no PDV.',
  },
  delivery: {
    above: 'DELIVERY',
    title: 'Sua operação em um só lugar',
    below:
      'Receba pedidos no catálogo, acompanhe o preparo e organize a entrega. Configure as formas de pagamento aceitas pela sua empresa.',
  },
  catalog: {
    above: 'CATÁLOGO • WHATSAPP',
    title: 'Da vitrine para a conversa',
    below:
      'O cliente escolhe os produtos e envia a sacola para seu WhatsApp. Você combina disponibilidade, entrega e pagamento na conversa.',
  },
}

const steps: readonly [section: StoreSection, title: string, text: string][] = [
  ['identity', 'Dados da empresa', 'Confira o nome, WhatsApp e endereço.'],
  ['models', 'Escolha o visual', 'Selecione um modelo e use as cores da sua marca.'],
  ['hours', 'Defina o atendimento', 'Escolha quando sua loja recebe pedidos.'],
]

/** Where one begins: what the store is, and the first steps. */
export function StoreOverviewPanel() {
  const { kind, created, publicUrl, open } = useStoreForm()
  return (
    <>
      <Head level={1} {...cards[kindNameOf(kind)]} />
      {created && (
        <section className="store-created">
          <Head above="CATÁLOGO CRIADO" title={publicUrl} below={productsText} />
          <ScreenLink to="/produtos">Configurar produtos do catálogo</ScreenLink>
        </section>
      )}
      {kind.delivery && <DeliveryLinks />}
      <div className="figures three store-steps">
        {steps.map(([section, title, text], at) => (
          <button key={section} type="button" disabled={!created} onClick={() => open(section)}>
            <span>
              <Tag>{at + 1}</Tag> {title}
            </span>
            <small>{text}</small>
          </button>
        ))}
      </div>
      {!created && <p className="quiet">Crie o catálogo abaixo para começar a personalização.</p>}
    </>
  )
}

const productsText = 'Personalize abaixo e escolha em Produtos quais itens aparecem na loja.'

function DeliveryLinks() {
  const { kind, open } = useStoreForm()
  return (
    <section className="store-delivery">
      <div className="tools">
        <ScreenLink to="/delivery">Todos os pedidos</ScreenLink>
        <ScreenLink to="/ifood">Pedidos iFood</ScreenLink>
        <ScreenLink to="/99food">Pedidos 99Food</ScreenLink>
        {!kind.online && <Button onClick={() => open('delivery')}>Entregas e motoboys</Button>}
      </div>
      <p className="remark">
        A conexão e os entregadores dos marketplaces dependem da autorização e dos serviços disponíveis em cada conta.
      </p>
    </section>
  )
}
