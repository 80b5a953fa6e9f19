import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { classifySyncReasons, reasonsForFullSnapshot } from './reasons'

/** Every reason of the program. What it says decides what is sent; read a new one aloud and see where it belongs. */
const reasons = {
  'stock and money, at once': [
    'da confirmação da nota de entrada e do seu estoque',
    'da correção do vínculo e estoque da nota de entrada',
    'da importação da nota de entrada',
    'da exclusão segura da nota de entrada',
    'da correção da forma de pagamento',
    'da correção remota da forma de pagamento',
    'da alteração do carnê e da venda',
    'da devolução de um vasilhame',
    'da devolução na troca de peças',
    'da emissão fiscal posterior à venda',
    'da edição da venda',
    'da entrada de lote no estoque',
    'da importação do histórico de vendas',
    'da reposição manual de estoque',
    'da resolução da devolução em quarentena',
    'da venda',
    'da venda retroativa',
    'de um desperdício com baixa de estoque',
    'do ajuste de estoque do componente',
    'do cancelamento da devolução',
    'do cancelamento da venda',
    'do cancelamento fiscal',
    'do consumo interno',
    'do estorno de consumo interno',
    'do estorno de um desperdício de estoque',
    'do recebimento automático do carnê',
    'do recebimento consolidado do cliente',
    'do recebimento do fiado',
    'entrada de estoque em massa',
  ],
  'stock, after the catalog': ['da devolução de produtos', 'da entrada de estoque por variação'],
  'the catalog': [
    'da ativação em massa de produtos',
    'da desativação em massa de produtos',
    'da duplicação de produtos',
    'da edição do produto',
    'da edição em massa de categorias',
    'da edição em massa de produtos',
    'da edição rápida do produto',
    'da exclusão de categorias',
    'da exclusão de produtos',
    'da importação de produtos',
    'da publicação de produtos no catálogo',
    'da remoção do fracionamento em massa',
    'da revisão dos produtos',
    'das categorias',
    'das imagens da Biblioteca Compartilhada',
    'de produto',
    'do fracionamento em massa de produtos',
    'do novo produto',
    'dos dados fiscais do produto',
    'dos nomes e fotos atualizados por código de barras',
    'da edição remota do produto',
    'catalog-images-continue',
    'catalog-rebase-after-conflict',
    'catalog-rebase-after-inventory',
    'catalog-upload-continue',
  ],
  everything: [
    'da abertura do caixa',
    'da atualizacao do cliente',
    'da configuração de juros automáticos do fiado',
    'da conferência administrativa do caixa',
    'da correção de custos históricos',
    'da desconexão do provedor de cobranças',
    'da edição em massa de clientes',
    'da edição em massa do fiado',
    'da entrada de compra no estoque',
    'da exclusão de fornecedores',
    'da exclusão definitiva de clientes e cobranças',
    'da exclusão do funcionário',
    'da exclusão em massa do fiado',
    'da importação de clientes',
    'da lista de compras',
    'da remoção de um lançamento de custo',
    'da sangria',
    'das configurações do carnê',
    'do acordo da dívida importada',
    'do cadastro do cliente',
    'do desconto administrativo do carnê',
    'do fechamento do caixa',
    'do fiado lançado manualmente',
    'do financeiro integrado',
    'do fornecedor da nota recebida',
    'do orçamento',
    'do suprimento',
    'dos dados da nota recebida',
    'dos horários de turnos',
    'dos juros automáticos do fiado',
    'fiscal-training-mode-changed',
    'host-logo-published',
    'host-logo-removed',
    'host-logo-selected',
    'host-settings-changed',
    'host-shortcuts-changed',
    'operator-admin-handoff',
    'operator-logout',
    'operator-return-to-cashier',
    'coalesced-bulk-sync',
    'local-change',
    'network-online',
    'remote-command-applied',
    'renderer-online',
    'startup-reconcile',
  ],
  'what is left in the outboxes': ['coalesced-local-sync'],
  nothing: ['background-poll'],
}

function sends(reason: string): keyof typeof reasons {
  const { requestedPush, criticalInventory, catalogMutation, forceFullSnapshot } = classifySyncReasons([reason])
  if (!requestedPush) return 'nothing'
  if (forceFullSnapshot) return 'everything'
  if (criticalInventory) return catalogMutation ? 'stock, after the catalog' : 'stock and money, at once'
  return catalogMutation ? 'the catalog' : 'what is left in the outboxes'
}

test.each(Object.entries(reasons))('sent for their words: %s', (what, those) => {
  expect(those.filter(reason => sends(reason) !== what)).toEqual([])
})

/** Texts that stand where a reason is given; those that are put together at run time are in the table by hand. */
function reasonsInCode(): Set<string> {
  const calls =
    /(?:scheduleOperationalSync|requestBackgroundSync|afterReturn|afterConsumption|categoriesChanged|changedLogo)\([^)]*?\)|afterCatalogChange\(\{[\s\S]*?\}\)/g
  const found = new Set<string>()
  for (const folder of ['main', 'modules'])
    for (const file of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
      if (!/\.ts$/.test(file) || file.endsWith('.test.ts')) continue
      for (const [call] of readFileSync(`${folder}/${file}`, 'utf8').matchAll(calls)) {
        const given = call.startsWith('afterCatalogChange')
          ? (/\breason: ([^\n]*?)(?:,\n|, source)/.exec(call)?.[1] ?? '')
          : call
        for (const [, text] of given.matchAll(/'([^']+)'/g)) found.add(text!)
      }
    }
  return found
}

test('no reason of the program is missing above', () => {
  const known = new Set(Object.values(reasons).flat())
  expect([...reasonsInCode()].filter(reason => !known.has(reason))).toEqual([])
})

test('a closing that meets a sale is owed its full snapshot afterwards', () => {
  expect(reasonsForFullSnapshot(['da venda', 'do fechamento do caixa'])).toEqual(['do fechamento do caixa'])
  expect(reasonsForFullSnapshot(['do fechamento do caixa'])).toEqual([])
  expect(reasonsForFullSnapshot(['da venda', 'background-poll'])).toEqual([])
})
