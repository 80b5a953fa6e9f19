import { normalizedImportHeader } from '../../../../common/text'
import { type Cell, cellText, type SheetRow } from '../../../catalog/import/reading/cells'

/** Titles under which other programs export what an account is about, folded. */
const FIELD_ALIASES = {
  partyType: ['tipo pessoa', 'tipo cadastro', 'cliente ou fornecedor'],
  partyDocument: ['cpf cnpj', 'cpf', 'cnpj'],
  externalCode: ['codigo cliente', 'codigo fornecedor', 'codigo externo'],
  phone: ['telefone', 'celular', 'whatsapp'],
  email: ['email', 'e mail'],
  address: ['logradouro', 'endereco'],
  number: ['numero', 'numero endereco'],
  complement: ['complemento'],
  neighborhood: ['bairro'],
  city: ['cidade', 'municipio'],
  state: ['estado', 'uf'],
  zipCode: ['cep'],
  creditLimit: ['limite credito'],
  type: ['tipo', 'natureza', 'movimento', 'tipo conta', 'conta pagar receber'],
  person: ['nome razao social', 'razao social', 'nome', 'cliente', 'fornecedor', 'pessoa', 'sacado', 'favorecido'],
  description: ['descricao', 'historico', 'titulo', 'lancamento', 'detalhes'],
  category: ['conta', 'categoria', 'centro custo', 'plano contas', 'classificacao'],
  installment: ['parcela', 'prestacao'],
  dueDate: ['data vencimento', 'vencimento', 'data limite'],
  paymentDate: ['data pagamento', 'data recebimento', 'pago em', 'recebido em', 'baixado em'],
  status: ['situacao', 'status', 'estado', 'pago', 'paga'],
  originalAmount: ['valor parcela', 'valor original', 'valor titulo', 'valor total', 'valor'],
  paidAmount: ['valor pago', 'valor recebido', 'total pago', 'total recebido', 'baixado', 'pago'],
  interestAmount: ['valor juros', 'juros', 'multa juros'],
  interestPaid: ['juros pago', 'juros recebidos'],
  currentAmount: ['valor atual', 'saldo atual', 'saldo em aberto', 'valor em aberto', 'total em aberto', 'saldo'],
  documentNumber: [
    'codigo receber',
    'codigo pagar',
    'codigo conta',
    'codigo',
    'documento',
    'numero documento',
    'numero titulo',
    'nota',
    'nf',
  ],
  paymentMethod: ['forma pagamento', 'meio pagamento', 'metodo pagamento'],
  bankAccount: ['conta banco', 'banco', 'conta bancaria'],
  note: ['observacao', 'observacoes', 'nota interna', 'comentario'],
} as const satisfies Record<string, readonly string[]>

type TitledField = keyof typeof FIELD_ALIASES
const fields = Object.entries(FIELD_ALIASES) as [TitledField, readonly string[]][]

type SecondField = 'secondPerson' | 'secondDocument' | 'secondPhone'
export type AccountField = TitledField | SecondField

/** People beside companies have columns of their own: what the first one leaves empty, the second one says. */
export const secondColumns: Partial<Record<AccountField, SecondField>> = {
  person: 'secondPerson',
  partyDocument: 'secondDocument',
  phone: 'secondPhone',
}

/** Which column each field is read from. One column may serve several. */
export type ColumnMapping = Partial<Record<AccountField, number>>

const essential: readonly AccountField[] = ['person', 'description', 'dueDate', 'originalAmount', 'currentAmount']

/** Nobody gives a column a longer title. */
const longestTitle = 200

/** "Data de pagamento" and "Data pagamento" are one title. */
const titleOf = (text: string): string =>
  text.length > longestTitle ? '' : normalizedImportHeader(text).replace(/ d[aeo]s? /g, ' ')

/** What a row would say as the titles of a list of accounts; the better it fits, the higher its score. */
export function detectMapping(cells: readonly Cell[] = []): { mapping: ColumnMapping; score: number } {
  const titles = [...cells.entries()].flatMap(([column, cell]) => {
    const title = titleOf(cellText(cell))
    return title ? [{ column, title }] : []
  })
  const mapping: ColumnMapping = {}
  const seconds: ColumnMapping = {}
  for (const [field, aliases] of fields) {
    const [best, second] = titles
      .map(({ column, title }) => ({ column, score: Math.max(...aliases.map(alias => aliasScore(title, alias))) }))
      .filter(({ score }) => score > 0)
      .sort((one, other) => other.score - one.score)
    if (best) mapping[field] = best.column
    const other = secondColumns[field]
    if (other && second && second.score >= wholeTitle) seconds[other] = second.column
  }
  const found = essential.filter(field => field in mapping)
  return { mapping: { ...mapping, ...seconds }, score: Object.keys(mapping).length + 3 * found.length }
}

/** Titles stand near the beginning of a sheet, below a heading at most. */
const titlesWithin = 30

/** The row that fits best as the titles of a table that `accepts` its columns; of several the first. */
export function* findTitles(rows: readonly SheetRow[], accepts: (mapping: ColumnMapping) => boolean) {
  let best: { at: number; mapping: ColumnMapping; score: number } | undefined
  for (const [at, { cells }] of rows.slice(0, titlesWithin).entries()) {
    const found = detectMapping(cells)
    if (found.score > (best?.score ?? 0) && accepts(found.mapping)) best = { at, ...found }
    yield
  }
  return best
}

const wholeTitle = 12

/** A longer alias says more than a shorter one. */
function aliasScore(title: string, alias: string): number {
  const more = alias.length / 100
  if (title === alias) return wholeTitle + more
  if (title.startsWith(`${alias} `) || title.endsWith(` ${alias}`)) return 8 + more
  return alias.length >= 6 && title.includes(alias) ? 5 + more : 0
}
