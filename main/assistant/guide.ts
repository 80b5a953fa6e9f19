/** What somebody at the counter asks: where a thing is done, and how. The steps name the buttons that stand there. */
export type Guide = {
  key: string
  /** One of the screens to which a button may lead. */
  path: string
  title: string
  steps: string
  /** Shows what the shop earns or owes. */
  management?: true
}

export const guides: readonly Guide[] = [
  {
    key: 'vender',
    path: '/pdv',
    title: 'Frente de caixa',
    steps: 'Bipe os produtos ou busque pelo nome, confira o total e pressione “Receber”.',
  },
]
