/**
 * What a run sends. `goods` move stock or money between the tills: they go first, and alone, so that it is one short
 * request. The Host's `catalog` is sent before the rest, which may name its products. `everything` is finance, people and
 * the company's figures as well.
 */
type Sent = 'goods' | 'catalog' | 'everything' | 'what is left in the outboxes'

/**
 * Why something is to be sent. A text completes the sentence "Sincronização … pendente"; a new one begins here, where
 * somebody has to say what it is.
 */
const reasons = {
  'da confirmação da nota de entrada e do seu estoque': 'goods',
  'da contagem de mercadoria já entregue': 'goods',
  'da correção da forma de pagamento': 'goods',
  'da correção do vínculo e estoque da nota de entrada': 'goods',
  'da correção remota da forma de pagamento': 'goods',
  'da alteração do carnê e da venda': 'goods',
  'da devolução de produtos': 'goods',
  'da devolução de um vasilhame': 'goods',
  'da devolução na troca de peças': 'goods',
  'da edição da venda': 'goods',
  'da emissão fiscal posterior à venda': 'goods',
  'da entrada de compra no estoque': 'goods',
  'da entrada de estoque por variação': 'goods',
  'da entrada de lote no estoque': 'goods',
  'da exclusão segura da nota de entrada': 'goods',
  'da importação da nota de entrada': 'goods',
  'da importação do histórico de vendas': 'goods',
  'da reposição manual de estoque': 'goods',
  'da resolução da devolução em quarentena': 'goods',
  'da venda': 'goods',
  'da venda retroativa': 'goods',
  'das peças de um conserto sem cobrança': 'goods',
  'de um desperdício com baixa de estoque': 'goods',
  'do ajuste de estoque do componente': 'goods',
  'do ajuste de estoque e cadastro de produtos entre filiais': 'goods',
  'do cancelamento da devolução': 'goods',
  'do cancelamento da venda': 'goods',
  'do cancelamento fiscal': 'goods',
  'do comando de venda do Host': 'goods',
  'do consumo interno': 'goods',
  'do estorno de consumo interno': 'goods',
  'do estorno de um desperdício de estoque': 'goods',
  'do recebimento automático do carnê': 'goods',
  'do recebimento consolidado do cliente': 'goods',
  'do recebimento do fiado': 'goods',
  'dos kits vendidos em outros caixas': 'goods',
  'entrada de estoque em massa': 'goods',

  'da ativação em massa de produtos': 'catalog',
  'da contagem física do estoque': 'catalog',
  'da desativação em massa de produtos': 'catalog',
  'da duplicação de produtos': 'catalog',
  'da edição do produto': 'catalog',
  'da edição em massa de categorias': 'catalog',
  'da edição em massa de produtos': 'catalog',
  'da edição remota do produto': 'catalog',
  'da edição rápida do produto': 'catalog',
  'da exclusão de categorias': 'catalog',
  'da exclusão de produtos': 'catalog',
  'da importação de produtos': 'catalog',
  'da publicação de produtos no catálogo': 'catalog',
  'da remoção do fracionamento em massa': 'catalog',
  'da revisão dos produtos': 'catalog',
  'das categorias': 'catalog',
  'das imagens da Biblioteca Compartilhada': 'catalog',
  'de produto': 'catalog',
  'do fracionamento em massa de produtos': 'catalog',
  'do novo produto': 'catalog',
  'do status das categorias': 'catalog',
  'dos dados fiscais do produto': 'catalog',
  'dos nomes e fotos atualizados por código de barras': 'catalog',
  'catalog-images-continue': 'catalog',
  'catalog-rebase-after-conflict': 'catalog',
  'catalog-rebase-after-inventory': 'catalog',
  'catalog-upload-continue': 'catalog',

  'da abertura do caixa': 'everything',
  'da alteração recebida pelo aplicativo Android': 'everything',
  'da atualizacao do cliente': 'everything',
  'da configuração de juros automáticos do fiado': 'everything',
  'da conferência administrativa do caixa': 'everything',
  'da correção de custos históricos': 'everything',
  'da desconexão do provedor de cobranças': 'everything',
  'da edição em massa de clientes': 'everything',
  'da edição em massa do fiado': 'everything',
  'da exclusão de fornecedores': 'everything',
  'da exclusão definitiva de clientes e cobranças': 'everything',
  'da exclusão do funcionário': 'everything',
  'da exclusão em massa do fiado': 'everything',
  'da importação de clientes': 'everything',
  'da lista de compras': 'everything',
  'da remoção de um lançamento de custo': 'everything',
  'da sangria': 'everything',
  'das configurações do carnê': 'everything',
  'do acordo da dívida importada': 'everything',
  'do cadastro de cliente': 'everything',
  'do cadastro do cliente': 'everything',
  'do comando de caixa do Host': 'everything',
  'do desconto administrativo do carnê': 'everything',
  'do fechamento do caixa': 'everything',
  'do fiado lançado manualmente': 'everything',
  'do financeiro integrado': 'everything',
  'do fornecedor da nota recebida': 'everything',
  'do orçamento': 'everything',
  'do suprimento': 'everything',
  'dos clientes e vendas de entregas': 'everything',
  'dos dados da nota recebida': 'everything',
  'da agenda Pet Shop': 'everything',
  'da contratação do plano': 'everything',
  'da hospedagem Pet Shop': 'everything',
  'da notificação Pet Shop': 'everything',
  'da notificação interna': 'everything',
  'da pendência de NFS-e': 'everything',
  'da receita veterinária': 'everything',
  'da regra de comunicação Pet Shop': 'everything',
  'da vacinação': 'everything',
  'da varredura de lembretes Pet Shop': 'everything',
  'do cadastro do pet': 'everything',
  'do cadastro do tutor Pet Shop': 'everything',
  'do contrato Pet Shop': 'everything',
  'do documento Pet Shop': 'everything',
  'do envio Pet Shop': 'everything',
  'do histórico de peso': 'everything',
  'do modelo de contrato': 'everything',
  'do plano Pet Shop': 'everything',
  'do status da hospedagem': 'everything',
  'do status do atendimento': 'everything',
  'dos contatos autorizados': 'everything',
  'dos horários de turnos': 'everything',
  'dos juros automáticos do fiado': 'everything',
  'fiscal-training-mode-changed': 'everything',
  'host-logo-published': 'everything',
  'host-logo-removed': 'everything',
  'host-logo-selected': 'everything',
  'host-settings-changed': 'everything',
  'host-shortcuts-changed': 'everything',
  'operator-admin-handoff': 'everything',
  'operator-logout': 'everything',
  'operator-return-to-cashier': 'everything',
  'coalesced-bulk-sync': 'everything',
  'local-change': 'everything',
  'network-online': 'everything',
  'remote-command-applied': 'everything',
  'renderer-online': 'everything',
  'startup-reconcile': 'everything',

  // Follows a push that somebody asked for meanwhile.
  'coalesced-local-sync': 'what is left in the outboxes',

  // These travel with the people and rules, for which every reason asks besides.
  'da comanda cancelada': 'what is left in the outboxes',
  'da comanda concluída': 'what is left in the outboxes',
  'da consolidacao de mesas duplicadas': 'what is left in the outboxes',
  'dos lembretes': 'what is left in the outboxes',
  'das 30 mesas padrao': 'what is left in the outboxes',
  'de uma mesa/comanda atualizada': 'what is left in the outboxes',
  'de uma mesa/comanda criada': 'what is left in the outboxes',
  'de uma mesa/comanda restaurada': 'what is left in the outboxes',
  'do cadastro organizado de mesas': 'what is left in the outboxes',
} satisfies Record<string, Sent>

/** Records without a screen of their own are told by their table, and travel with everything. */
type OfTable = `${'do cadastro' | 'da atualização' | 'da remoção'} em ${string}` | `da alteração em massa de ${string}`

/** A restaurant's table is told by its name. */
type OfGuests = `${'do estado' | 'dos lançamentos'} da ${string}`

/**
 * `satisfies` leaves the listed texts as literal keys, so that this type knows each of them: 'da
 * venda' compiles, 'da vendas' doesn't. Annotating the list as Record<string, Sent> instead would
 * make the key type string and let any text through. The patterns are open at their end: whatever
 * follows 'da atualização em ' compiles, so a misspelt table name isn't noticed there.
 */
export type SyncReason = keyof typeof reasons | OfTable | OfGuests

/**
 * The exact text is looked up first, then the pattern, and the rest counts as everything. 'da
 * venda' is listed and gives goods; 'do estado da Mesa 4' isn't, but matches, and gives what is
 * left in the outboxes; 'da atualização em vendors' does neither and gives everything. The
 * expression repeats the two beginnings of OfGuests: one that is changed only in the type would
 * fall through to everything and ask for a full snapshot at each change of a table. The cast is
 * needed because a reason made from a pattern is no key of the list.
 */
const sentFor = (reason: SyncReason): Sent =>
  (reasons as Record<string, Sent>)[reason] ??
  (/^(do estado|dos lançamentos) da /.test(reason) ? 'what is left in the outboxes' : 'everything')

/** What a run with these reasons sends. */
export function classifySyncReasons(given: readonly SyncReason[]) {
  // A set, because only the kinds present matter, not how often or in which order they were given.
  // Three times 'da venda' and one 'do fechamento do caixa' come down to goods and everything.
  // With no reasons the set is empty, and all four flags below are false.
  const sent = new Set(given.map(sentFor))
  // One reason of this kind is enough, whatever else the run carries. It also holds back the full
  // snapshot below, so moving a text into goods changes what happens to the closings that meet it
  // in a run.
  const criticalInventory = sent.has('goods')
  // Independent of the flag above: 'da venda' with 'da edição do produto' sets both. Whoever reads
  // the result must expect the two together and can't treat them as alternatives.
  const catalogMutation = sent.has('catalog')
  // The full snapshot is never set together with goods or catalog. 'do fechamento do caixa' alone
  // sets it; with 'da venda' beside it only criticalInventory is set, and reasonsForFullSnapshot
  // hands the closing back for a later run. Given alone there, it sets the flag and is owed no
  // more. What is left in the outboxes has no flag of its own: it shows only in requestedPush, and
  // doesn't hold a snapshot back, so a closing with 'coalesced-local-sync' still gets one.
  return {
    requestedPush: sent.size > 0,
    criticalInventory,
    catalogMutation,
    forceFullSnapshot: sent.has('everything') && !criticalInventory && !catalogMutation,
  }
}

/**
 * The reasons that are still owed a full snapshot: a closing that met a sale in one run must not wait for the next
 * closing until the company sees its figures.
 */
export const reasonsForFullSnapshot = (given: readonly SyncReason[]): SyncReason[] =>
  classifySyncReasons(given).forceFullSnapshot ? [] : given.filter(reason => sentFor(reason) === 'everything')
