/** What somebody at the counter asks: where a thing is done, and how. The steps name the buttons that stand there. */
export type Guide = {
  /**
   * Names a guide within the list, in lower case, without accents and with hyphens between words.
   * The path cannot do this job, since several guides lead to one screen: vender, sangria and
   * vender-fiado all open /pdv, while produtos and importar-produtos share /produtos. The keys
   * below all differ, but the type asks only for a string, so a key used twice would compile
   * without complaint. Whoever adds a guide has to compare it with the others by eye, and to mind
   * its place as well, because the order of the list carries meaning.
   */
  key: string
  /** One of the screens to which a button may lead. */
  path: string
  /**
   * Names the task in the shop's own words, so guides for the same screen can be told apart:
   * /fiados stands under “Fiados e carnês” and again under “Lançar dívida ou criar carnê”. One
   * title may cover several things that are done in one place, as “Balança, gaveta e leitor” does.
   * Five guides open /configuracoes and differ in the section of their path: payments, branding,
   * company, operation and system. A title that is changed therefore has to keep fitting both the
   * section that opens and the steps below it.
   */
  title: string
  /**
   * One running text, not a list: the order of the sentences is the order of the work. Labels
   * stand in curly quotes as they appear on the screen, with the shortcut in brackets where one is
   * given, as in “Receber” (F10) or “Fiado” (F12). They are plain text, so renaming a button or
   * moving a shortcut compiles and leaves the old name here. Where something has to be chosen
   * first, that comes first: in vendas the sale is picked before “Reimprimir” or “Cancelar”.
   * Guides such as impressora and aparencia end with the button that saves.
   */
  steps: string
  /** Only a manager may open it. */
  management?: true
}

/** The first ones answer a question in which no word is known. */
export const guides: readonly Guide[] = [
  {
    key: 'vender',
    path: '/pdv',
    title: 'Frente de caixa',
    steps:
      'Leia o código de barras ou busque o produto pelo nome. Confira os itens, pressione “Receber” (F10), escolha a forma de pagamento e pressione “Concluir venda”.',
  },
  {
    key: 'caixa',
    path: '/caixa',
    title: 'Caixa',
    steps:
      'Para começar o dia, pressione “Abrir meu caixa” e informe o fundo de troco. No fim, pressione “Fechar meu caixa” e confira dinheiro, Pix e cartões.',
  },
  {
    key: 'produtos',
    path: '/produtos',
    title: 'Produtos',
    steps:
      'Busque pelo nome ou código e escolha o produto na lista. Ao lado dela, “Editar” muda preço, custo, estoque e foto; “Duplicar” cria um parecido.',
  },
  {
    key: 'receber-fiado',
    path: '/fiados',
    title: 'Fiados e carnês',
    steps:
      'Para receber uma parcela ou dívida, busque o cliente, pressione “Receber” na linha da parcela, escolha a forma de pagamento e informe o valor.',
  },
  {
    key: 'relatorios',
    path: '/relatorios',
    title: 'Relatórios',
    steps:
      'Escreva o que quer saber ou escolha um relatório na lista, marque o período e pressione “Visualizar relatório”.',
    management: true,
  },
  {
    key: 'visao-geral',
    path: '/',
    title: 'Visão geral',
    steps: 'Veja vendas, lucro, estoque baixo e contas do dia. Cada número abre a tela de onde ele vem.',
  },
  {
    key: 'sangria',
    path: '/pdv',
    title: 'Sangria e suprimento',
    steps:
      'Com o caixa aberto, pressione “Sangria” para retirar dinheiro da gaveta ou “Suprimento” para colocar troco. Os dois botões ficam abaixo dos produtos.',
  },
  {
    key: 'vender-fiado',
    path: '/pdv',
    title: 'Vender fiado',
    steps:
      'Inclua os produtos, escolha o cliente em “Cliente” (F6) e pressione “Fiado” (F12). Confira vencimento e parcelas antes de concluir a venda.',
  },
  {
    key: 'novo-produto',
    path: '/produtos?novo=1',
    title: 'Cadastrar produto',
    steps:
      'Pressione “Novo produto”, leia o código de barras e confira nome, preço e estoque. Termine com “Salvar produto”.',
  },
  {
    key: 'importar-produtos',
    path: '/produtos',
    title: 'Importar, exportar e etiquetas',
    steps:
      'Abra “Ferramentas do catálogo”. Ali estão “Importar” e “Exportar” para planilhas, “Etiquetas” de preço e gôndola e “Editar em massa”.',
  },
  {
    key: 'clientes',
    path: '/clientes',
    title: 'Clientes',
    steps:
      'Pressione “Novo cliente” para cadastrar. Para corrigir, escolha o cliente na lista e pressione “Editar cliente”; “Detalhes” mostra as compras dele.',
  },
  {
    key: 'lancar-divida',
    path: '/fiados',
    title: 'Lançar dívida ou criar carnê',
    steps:
      'Para uma dívida sem venda, pressione “Lançar valor no fiado”. Para um carnê, abra o menu da parcela e escolha “Criar carnê desta venda”.',
  },
  {
    key: 'vendas',
    path: '/vendas',
    title: 'Vendas: reimprimir ou cancelar',
    steps: 'Escolha a venda na lista. Ao lado dela, “Reimprimir” repete o cupom e “Cancelar” desfaz a venda.',
  },
  {
    key: 'devolucoes',
    path: '/devolucoes',
    title: 'Devoluções e trocas',
    steps:
      'Pressione “Devolver produtos”, escolha a venda e marque o que voltou. O valor pode virar crédito, dinheiro ou Pix.',
  },
  {
    key: 'financeiro',
    path: '/financeiro',
    title: 'Financeiro e contas a pagar',
    steps:
      'Pressione “Nova despesa” para lançar uma conta, com vencimento e parcelas. “Contas a pagar” e “Contas a receber” mostram o que está em aberto.',
  },
  {
    key: 'fornecedores',
    path: '/fornecedores',
    title: 'Fornecedores e notas de compra',
    steps:
      'Pressione “Enviar XML da nota” para dar entrada na mercadoria; nada muda no estoque antes da conferência. Só com o papel, use “Ler fotos da nota”.',
  },
  {
    key: 'lista-de-compras',
    path: '/reposicao',
    title: 'Lista de compras',
    steps:
      'Veja o que está acabando, por fornecedor. Inclua outros itens em “Adicionar produto” e pressione “Imprimir lista”.',
  },
  {
    key: 'nota-fiscal',
    path: '/fiscal',
    title: 'Notas fiscais (NFC-e) e certificado',
    steps:
      'Em “Certificado”, pressione “Selecionar PFX/P12” e informe a senha. “Notas aguardando emissão” mostra o que falta emitir e por quê.',
    management: true,
  },
  {
    key: 'funcionarios',
    path: '/usuarios',
    title: 'Funcionários, PIN e permissões',
    steps:
      'Pressione “Novo funcionário”, informe nome, função e um PIN exclusivo. Para mudar PIN ou permissões, pressione “Editar” na linha da pessoa.',
    management: true,
  },
  {
    key: 'impressora',
    path: '/equipamentos?section=printer',
    title: 'Impressora de cupom',
    steps:
      'Em “Impressora e cupom”, escolha a impressora instalada e o papel de 58 ou 80 mm. Termine com “Salvar equipamentos”.',
  },
  {
    key: 'balanca',
    path: '/equipamentos?section=scale',
    title: 'Balança, gaveta e leitor',
    steps:
      'Escolha “Balança”, “Gaveta” ou “Leitor de código”, informe como o aparelho está ligado e pressione “Salvar equipamentos”.',
  },
  {
    key: 'pagamentos',
    path: '/configuracoes?section=payments',
    title: 'Pix e formas de pagamento',
    steps:
      'Em “Pagamentos”, escolha quem recebe o Pix ou informe a chave da loja. Ali também ficam as maquininhas integradas.',
  },
  {
    key: 'aparencia',
    path: '/configuracoes?section=branding',
    title: 'Logo e cores',
    steps: 'Em “Aparência”, pressione “Escolher logo”, escolha as cores da loja e termine com “Salvar configurações”.',
  },
  {
    key: 'dados-da-empresa',
    path: '/configuracoes?section=company',
    title: 'Dados da empresa',
    steps:
      'Em “Empresa”, corrija nome, CNPJ, endereço e a mensagem do comprovante. Termine com “Salvar configurações”.',
  },
  {
    key: 'estoque-negativo',
    path: '/configuracoes?section=operation',
    title: 'Vender sem estoque, mesas e avisos',
    steps:
      'Em “Operação”, ligue ou desligue a venda sem estoque, mesas e comandas e os avisos. Termine com “Salvar configurações”.',
  },
  {
    key: 'backup',
    path: '/configuracoes?section=system',
    title: 'Backup e atualização',
    steps: 'Em “Sistema”, pressione “Criar backup agora” para guardar uma cópia ou “Verificar agora” para atualizar.',
  },
  {
    key: 'tutoriais',
    path: '/tutoriais',
    title: 'Tutoriais em vídeo',
    steps: 'Escolha um vídeo para assistir. Em aulas ao vivo, pressione “Vou participar” para confirmar sua presença.',
  },
]
