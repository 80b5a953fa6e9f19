/*
 * Builds the first HTML of a store policy from three things: the label of its kind, what the
 * store's settings say of the company, and fixed sections of text. The settings are escaped as
 * they go in. Labels and section texts are put between the tags just as they are written, so they
 * must already be valid HTML. A missing setting never leaves a gap, for a bracketed placeholder
 * takes its place.
 */
import { type Fields, textOf } from '../../../../common/fields'
import { escapeHtml } from '../../../../common/text'
import { storefrontPolicyKinds } from '../../../shell/words/orders/storefront'

/**
 * Taken from the list of kinds, so that with literal keys there a new kind does not compile until
 * `sections` has texts for it.
 */
export type PolicyKey = (typeof storefrontPolicyKinds)[number]['key']

/**
 * Neither part is escaped later on: a `<` or `&` written here would be read as markup.
 */
type Section = readonly [heading: string, text: string]

/**
 * Sections appear on the page in this order. The last text of each kind ends with its `[Complete
 * com …]` bracket, and template.test.ts expects that bracket right before the final `</p>`. A
 * section added at the end must therefore take the bracket over, and the bracket must not hold
 * another `]`. The same test keeps each finished policy under 12,000 characters.
 */
const sections: Record<PolicyKey, readonly Section[]> = {
  privacy_policy: [
    [
      'Dados usados pela loja',
      'Usamos seu nome, telefone, e-mail, endereço e os itens do pedido para preparar, entregar e acompanhar a sua compra e para responder às suas mensagens. Pedimos apenas o necessário para atender você.',
    ],
    [
      'Compartilhamento e proteção',
      'Empresas de tecnologia, pagamento e entrega recebem somente os dados de que precisam para prestar o serviço. Guardamos as informações com controle de acesso e pelo tempo exigido para atender o pedido e cumprir obrigações legais.',
    ],
    [
      'Seus direitos',
      'Você pode pedir acesso, correção ou exclusão dos seus dados e retirar um consentimento a qualquer momento pelos canais de atendimento desta página.',
    ],
    [
      'Preferências',
      'Mensagens promocionais são enviadas somente com a sua autorização e podem ser canceladas. Avisos sobre um pedido em andamento continuam sendo enviados. [Complete com os fornecedores que tratam dados, o prazo de guarda e o canal de privacidade da empresa.]',
    ],
  ],
  cookie_policy: [
    [
      'Recursos essenciais',
      'A loja guarda no seu navegador informações necessárias para manter a sacola, proteger o acesso à sua conta e lembrar as suas escolhas de privacidade.',
    ],
    [
      'Suas escolhas',
      'Você pode aceitar somente os recursos essenciais e continuar comprando normalmente. Também é possível apagar os dados guardados nas configurações do navegador.',
    ],
    [
      'Outros serviços',
      'Links, vídeos e páginas de pagamento abertos a partir da loja pertencem a outros serviços, que seguem as próprias políticas. [Complete com os recursos opcionais de medição ou publicidade que a loja realmente usa.]',
    ],
  ],
  terms_policy: [
    [
      'Uso do catálogo',
      'Confira a descrição, as medidas, as opções e o preço de cada item antes de enviar o pedido. As fotos ajudam na escolha e podem ter pequenas diferenças de cor.',
    ],
    [
      'Confirmação da compra',
      'Pedidos de entrega são confirmados em “Meus pedidos”. No catálogo, a compra é combinada e confirmada pela mensagem da loja no WhatsApp.',
    ],
    [
      'Atendimento e direitos',
      'Para corrigir, reclamar ou cancelar, informe o número do pedido nos canais de atendimento. Nada nestes termos reduz os direitos garantidos ao consumidor por lei. [Complete com as condições próprias da sua operação.]',
    ],
  ],
  delivery_policy: [
    [
      'Área atendida e valores',
      'A disponibilidade, a taxa e o prazo aparecem depois que o endereço é informado. O pedido mínimo e a condição de entrega grátis, quando existirem, são mostrados antes da conclusão da compra.',
    ],
    [
      'Endereço e recebimento',
      'Informe rua, número, complemento e um ponto de referência, e confirme que haverá alguém para receber o pedido.',
    ],
    [
      'Retirada e imprevistos',
      'Para retirar na loja, aguarde o aviso de que o pedido está pronto. Atrasos são comunicados, e qualquer custo adicional só é cobrado se for combinado com você. [Complete com os horários, o prazo estimado e o que apresentar na retirada.]',
    ],
  ],
  payment_policy: [
    [
      'Formas aceitas',
      'As opções disponíveis aparecem na conclusão da compra. O pagamento na entrega ou na retirada só vale quando estiver habilitado para o pedido.',
    ],
    [
      'Pix e confirmação',
      'O Pix integrado é confirmado pela empresa de pagamento. O Pix manual é conferido pela loja, e a imagem de um comprovante não confirma o pagamento por si só.',
    ],
    [
      'Estornos',
      'Valores devolvidos retornam pela mesma forma usada no pagamento, no prazo da instituição responsável. [Complete com as formas aceitas e o procedimento de estorno da empresa.]',
    ],
  ],
  refund_policy: [
    [
      'Como solicitar',
      'Entre em contato pelos canais de atendimento, informe o número do pedido e conte o que aconteceu. Se puder, envie fotos do produto.',
    ],
    [
      'Arrependimento e garantia',
      'Em compras pela internet, você pode desistir em até sete dias após o recebimento, conforme o artigo 49 do Código de Defesa do Consumidor. As garantias legais contra defeitos continuam valendo.',
    ],
    [
      'Cancelamento e reembolso',
      'Peça o cancelamento o quanto antes, de preferência antes do preparo ou do envio. [Complete com as condições de cada tipo de produto, como perecíveis e itens sob encomenda, sem limitar os direitos previstos em lei.]',
    ],
  ],
}

/** A policy to begin with, filled with what the store says of itself. What only its owner knows stands in brackets. */
export function policyTemplateHtml(key: PolicyKey, config: Fields): string {
  // Gives the first of the fields, in the order they are named, that has a text, and the
  // placeholder if none has. With a `legal_name` of one space and a `trade_name` of 'Loja Azul'
  // the result is 'Loja Azul'. Escaping comes last, so it covers whichever value was chosen.
  const first = (otherwise: string, ...fields: string[]) =>
    escapeHtml(fields.map(field => textOf(config[field])).find(Boolean) ?? otherwise)
  // Empty parts are dropped before joining, so no separator is left hanging: 'Assis' and 'SP'
  // without a street give 'Assis • SP'. With none of the three the result is an empty string,
  // which is why the placeholder below is chosen with `||`; `??` would let the empty string
  // through.
  const address = [config.address, config.city, config.state].map(textOf).filter(Boolean).join(' • ')
  // Each `PolicyKey` comes from this same list, so its label is found. The other word is there
  // because `find` may return undefined as far as the types know.
  const label = storefrontPolicyKinds.find(kind => kind.key === key)?.label ?? 'Política'
  // Every block stands on a line of its own. For the contact, the e-mail goes before WhatsApp, and
  // only one of them is shown.
  return [
    `<h2>${label}</h2>`,
    `<p><strong>${first('[Nome da empresa]', 'legal_name', 'trade_name')}</strong> — ${first('[CPF/CNPJ]', 'document')}<br>` +
      `${escapeHtml(address || '[Endereço completo da empresa]')}<br>` +
      `Atendimento: ${first('[Canal de atendimento]', 'email', 'whatsapp')}</p>`,
    ...sections[key].map(([heading, text]) => `<h3>${heading}</h3>\n<p>${text}</p>`),
  ].join('\n')
}
