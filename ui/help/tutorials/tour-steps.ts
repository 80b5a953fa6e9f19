import type { GuideTask } from '../support/guide'

/** What a shop does in its first days, each where it is done. */
export const firstRunTourSteps: readonly GuideTask[] = [
  {
    route: '/',
    eyebrow: 'BEM-VINDO AO QUORVOONLINE',
    title: 'Seu painel começa por aqui',
    text: 'Veja vendas, lucro, caixa, estoque, contas e alertas em uma única visão. O botão “Abrir frente de caixa” inicia uma venda imediatamente.',
  },
  {
    route: '/produtos',
    eyebrow: 'PASSO 1 • PRODUTOS',
    title: 'Cadastre e encontre qualquer produto',
    text: 'Use a busca por nome, código ou barras. Os cartões mostram estoque baixo, produtos vencidos e itens próximos da validade.',
  },
  {
    route: '/produtos',
    eyebrow: 'CADASTRO RÁPIDO',
    title: 'Adicione seu primeiro produto',
    text: 'Clique em “Novo produto” para informar foto, preço, custo, estoque, código de barras, categoria e dados fiscais.',
  },
  {
    route: '/produtos',
    eyebrow: 'EDIÇÃO E CONTROLE',
    title: 'Edite, duplique ou exclua com segurança',
    text: 'Na lista você pode editar, controlar lotes, duplicar e excluir. Também é possível selecionar vários produtos para alterar tudo em massa.',
  },
  {
    route: '/fiscal',
    eyebrow: 'PASSO 2 • FISCAL',
    title: 'Prepare a emissão de NFC-e 65',
    text: 'Configure empresa, certificado A1, CSC, tributação e ambiente. Faça os testes antes de mudar para produção.',
  },
  {
    route: '/configuracoes',
    eyebrow: 'PASSO 3 • CONFIGURAÇÕES',
    title: 'Deixe o PDV com a sua empresa',
    text: 'Ajuste identidade visual, pagamentos, equipamentos, estoque, atualizações, backup e regras da operação.',
  },
  {
    route: '/',
    eyebrow: 'TUDO PRONTO',
    title: 'Tutoriais ficam sempre disponíveis',
    text: 'Abra a central de vídeos quando precisar rever uma função. Você também pode reiniciar este guia pelo botão “Guia” no cabeçalho.',
  },
]

/** For whoever may open none of these screens here. */
const cashierSteps = (posPath: string): GuideTask[] => [
  {
    route: posPath,
    eyebrow: 'GUIA DO CAIXA',
    title: 'Sua frente de caixa',
    text: 'Com o caixa aberto, leia o código de barras ou pesquise o produto. Confira os itens e as quantidades no cupom antes de finalizar.',
  },
  {
    route: posPath,
    eyebrow: 'FINALIZAR A VENDA',
    title: 'Confira o pagamento',
    text: 'Escolha a forma de pagamento, confira os valores e o troco e confirme a venda. A impressão segue a configuração deste caixa.',
  },
]

export function tourStepsFor(menu: readonly { route: string }[], posPath: string): readonly GuideTask[] {
  const steps = firstRunTourSteps.filter(step => menu.some(({ route }) => route === step.route))
  return steps.length ? steps : cashierSteps(posPath)
}
