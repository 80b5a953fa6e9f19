/**
 * Describes the form for changing many products at once as data: sections of fields, each with a
 * text, number or choice control told apart by `kind`. Small builders make most of the fields, and
 * `bulkSections` arranges them around the categories it is given. `changesIn` goes the other way
 * and turns submitted form data into pairs of label and value, finding each field by its `name` in
 * the same sections.
 */
type Control =
  | { kind: 'text'; placeholder?: string; digits?: number; lines?: number }
  | { kind: 'number'; placeholder?: string; decimals: number; min?: number }
  | { kind: 'choice'; choices: readonly (readonly [value: string, label: string])[] }

/**
 * The `name` has to equal the key in the submitted form data and be unique across all sections,
 * since the lookup takes the first match.
 */
export type BulkField = { name: string; label: string; hint?: string; control: Control }
export type BulkSection = { title: string; text: string; fields: BulkField[] }

const text = (name: string, label: string, placeholder = ''): BulkField => ({
  name,
  label,
  control: { kind: 'text', placeholder },
})
/**
 * A text control with a limit of digits, not a number: a code such as '01012100' would lose its
 * leading zero as a number.
 */
const digits = (name: string, label: string, most: number, placeholder = ''): BulkField => ({
  name,
  label,
  control: { kind: 'text', digits: most, placeholder },
})
/**
 * Without `min` there is no lower bound in the description, which the price adjustment needs for
 * values such as -3. The rates pass 0.
 */
const number = (name: string, label: string, decimals: number, placeholder = '', min?: number): BulkField => ({
  name,
  label,
  control: { kind: 'number', decimals, placeholder, min },
})
/**
 * Each pair is the submitted value first and the words for it second; `changesIn` relies on that
 * order.
 */
const choice = (
  name: string,
  label: string,
  choices: readonly (readonly [string, string])[],
  hint?: string,
): BulkField => ({ name, label, hint, control: { kind: 'choice', choices } })

/** What somebody has filled in by now, in the words of the form. */
export function changesIn(sections: readonly BulkSection[], values: FormData): [name: string, value: string][] {
  // Flattened, because the form data knows names but no sections.
  const fields = sections.flatMap(section => section.fields)
  // A choice is shown by its label, so '1' for `active` becomes 'Ativar'. A value that is not
  // among the choices is shown as it is, like text and numbers.
  const wordsFor = ({ control }: BulkField, value: string) =>
    control.kind === 'choice' ? (control.choices.find(([known]) => known === value)?.[1] ?? value) : value
  // An empty list drops the entry, a list with one pair keeps it. Only the empty string counts as
  // not filled in: '0' is a non-empty string, so archiving or a stock of '0' is still reported.
  return [...values].flatMap(([name, value]) => {
    // A filled entry whose name belongs to no section is not dropped but gets the fixed pair
    // below, once for each such entry.
    const field = fields.find(field => field.name === name)
    if (!value) return []
    return [field ? [field.label, wordsFor(field, String(value))] : ['Fiscal', 'configuração central']]
  })
}

/** All that can be changed of many products at once. A field that stays empty changes nothing. */
export const bulkSections = (categories: readonly string[]): BulkSection[] => [
  {
    title: 'Organização e disponibilidade',
    text: 'Mova de categoria, ative ou arquive vários produtos.',
    fields: [
      text('name', 'Novo nome para todos', 'Deixe vazio para manter cada nome'),
      choice('category', 'Categoria', [
        ['__none__', 'Sem categoria'],
        ...categories.map(name => [name, name] as const),
      ]),
      text('brand', 'Marca', 'Não alterar'),
      choice('active', 'Status', [
        ['1', 'Ativar'],
        ['0', 'Arquivar / desativar'],
      ]),
      choice('favorite', 'Favorito no caixa', [
        ['1', 'Marcar favorito'],
        ['0', 'Remover favorito'],
      ]),
      choice(
        'storefront_published',
        'Catálogo online',
        [
          ['1', 'Publicar no catálogo'],
          ['0', 'Não mostrar no catálogo'],
        ],
        'A escolha fica salva e sincroniza com a loja online.',
      ),
      choice(
        'unit',
        'Unidade',
        ['UN', 'KG', 'G', 'L', 'ML', 'CX', 'PAC', 'PC', 'M'].map(code => [code, code] as const),
      ),
      choice('product_type', 'Como é vendido', [
        ['product', 'Por unidade'],
        ['weight', 'Por peso'],
        ['meter', 'Por metro'],
        ['service', 'Serviço / mão de obra'],
      ]),
    ],
  },
  {
    title: 'Preço e estoque',
    text: 'Ajuste valores sem abrir produto por produto.',
    fields: [
      number('price_adjust_percent', 'Ajustar preço em %', 2, 'Ex.: 5 ou -3'),
      number('target_margin_percent', 'Margem alvo (%)', 2, 'Ex.: 30'),
      number('cost', 'Novo custo', 4),
      number('price', 'Novo preço', 2),
      number('stock', 'Definir estoque', 3),
      number('min_stock', 'Estoque mínimo', 3),
      number('max_stock', 'Estoque máximo', 3),
      choice('promotion_enabled', 'Promoção', [
        ['1', 'Ativar'],
        ['0', 'Desativar'],
      ]),
      number('promotion_price', 'Preço promocional', 2),
    ],
  },
  {
    title: 'Fiscal simplificado',
    text: 'NCM e CEST são do produto. CFOP, UF, CST/CSOSN e alíquotas vêm da Central Fiscal.',
    fields: [
      digits('ncm', 'NCM', 8, '8 números'),
      digits('cest', 'CEST', 7, 'Opcional'),
      choice('merchandise_source', 'Origem comercial', [
        ['third_party', 'Revenda / terceiros'],
        ['own', 'Produção própria'],
      ]),
      choice('origin', 'Origem do ICMS', [
        ['0', '0 - Nacional'],
        ['1', '1 - Importação direta'],
        ['2', '2 - Mercado interno'],
      ]),
      digits('csosn', 'CSOSN', 3),
      digits('cst', 'CST ICMS', 3),
      digits('cfop_same_state', 'CFOP dentro da UF', 4),
      digits('cfop_other_state', 'CFOP fora da UF', 4),
      number('tax_rate', 'Alíquota estimada (%)', 2, '', 0),
      digits('ibs_cbs_cst', 'CST IBS/CBS', 3),
      digits('ibs_cbs_class', 'Classificação IBS/CBS', 6),
      number('cbs_rate', 'Alíquota CBS (%)', 2, '', 0),
      {
        name: 'notes',
        label: 'Observações',
        control: { kind: 'text', lines: 3, placeholder: 'Deixe vazio para manter as observações atuais' },
      },
    ],
  },
]
