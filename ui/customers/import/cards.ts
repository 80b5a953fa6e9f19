import type { CustomerImportKind } from '../../../main/customers/import/channels'

type Card = {
  title: string
  description: string
  /** Said as long as no file is chosen. */
  none: string
}

/** The sheets that can be imported, in the order in which they are: accounts find their customers then. */
export const cards: Record<CustomerImportKind, Card> = {
  customers: {
    title: 'Clientes',
    description: 'Cadastro, documentos e contatos',
    none: 'Inclua sua planilha de clientes.',
  },
  receivable: {
    title: 'Contas a receber',
    description: 'Dívidas vinculadas aos clientes',
    none: 'Inclua contas a receber com os dados dos clientes.',
  },
  payable: {
    title: 'Gastos / contas a pagar',
    description: 'Despesas e compromissos',
    none: 'Inclua contas a pagar com os dados dos fornecedores.',
  },
}

export const kinds = Object.keys(cards) as CustomerImportKind[]
