/** The three layouts of the selling screen. */
export const posLayoutModels = [
  { id: 'reference', name: 'Foco', hint: 'Cupom em destaque e uma lista rápida para buscar e vender.' },
  {
    id: 'counter',
    name: 'Painel',
    hint: 'Produtos em blocos com foto lateral e pagamento em uma faixa inferior.',
  },
  {
    id: 'showcase',
    name: 'Galeria',
    hint: 'Padrão do caixa. Fotos, categorias e pedido adaptados ao tamanho da tela.',
  },
] as const
