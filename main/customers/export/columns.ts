import type { CustomerRow } from '../save'

/** A customer with what is owed and, for a debt that came from another program, what was agreed about it. */
export type ExportedCustomer = CustomerRow & {
  debt_open: number
  debt_overdue: number
  next_due: string | null
  agreement_installment_amount: number | null
  agreement_total_installments: number | null
  agreement_paid_installments: number | null
  agreement_note: string | null
}

type Column = { header: string; width: number; cell(customer: ExportedCustomer): string | number | null }

const stored = (header: string, width: number, column: keyof ExportedCustomer): Column => ({
  header,
  width,
  cell: customer => customer[column],
})

const debtStatus = ({ debt_open, debt_overdue }: ExportedCustomer): string =>
  debt_overdue > 0 ? 'Atrasada' : debt_open > 0 ? 'Em aberto' : 'Sem divida'

/** The sheet of customers, column by column. The import reads it back: a cell that still says the same changes nothing. */
export const customerColumns: readonly Column[] = [
  stored('Codigo', 8, 'id'),
  stored('Codigo externo', 16, 'external_code'),
  stored('Nome', 34, 'name'),
  stored('CPF CNPJ', 20, 'document'),
  { header: 'WhatsApp', width: 18, cell: ({ whatsapp, phone }) => whatsapp || phone },
  stored('Telefone alternativo', 18, 'phone_alt'),
  stored('Email', 30, 'email'),
  stored('CEP', 12, 'zip_code'),
  stored('Endereco', 34, 'address'),
  stored('Numero', 10, 'number'),
  stored('Complemento', 24, 'complement'),
  stored('Bairro', 24, 'neighborhood'),
  stored('Cidade', 24, 'city'),
  stored('Codigo IBGE', 14, 'city_code'),
  stored('UF', 8, 'state'),
  stored('Inscricao estadual', 22, 'state_registration'),
  { header: 'Indicador contribuinte', width: 18, cell: customer => customer.taxpayer_indicator || 9 },
  stored('Limite de credito', 18, 'credit_limit'),
  stored('Saldo devedor', 18, 'debt_open'),
  stored('Credito do cliente', 18, 'store_credit_balance'),
  { header: 'Status da divida', width: 16, cell: debtStatus },
  stored('Proximo pagamento', 16, 'next_due'),
  { header: 'Valor da parcela', width: 16, cell: customer => customer.agreement_installment_amount ?? 0 },
  { header: 'Total de parcelas', width: 16, cell: customer => customer.agreement_total_installments ?? 0 },
  { header: 'Parcelas pagas', width: 14, cell: customer => customer.agreement_paid_installments ?? 0 },
  stored('Acordo da divida', 14, 'agreement_note'),
  stored('Tags', 40, 'tags'),
  stored('Observacoes', 22, 'notes'),
  { header: 'Ativo', width: 36, cell: ({ active }) => (active ? 'Sim' : 'Nao') },
]
