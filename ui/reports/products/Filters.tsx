import { type Fields, numberOf, textOf } from '../../../common/fields'
import { ChoiceField } from '../../shell/kit/fields/ChoiceField'
import { ClockInput } from '../../shell/kit/fields/ClockInput'
import { Field } from '../../shell/kit/fields/Field'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { usualSizes } from '../../shell/kit/lists/Pagination'
import { useShell } from '../../shell/layout/shell'
import { ReportMultiSelect } from '../frame/MultiSelect'
import { type ProductSelection, setSelection, useReports } from '../store'
import { fashionOf, type Goods, subcategoriesOf, withCategories } from './goods'

type Choice = readonly [value: string, words: string]

/** Only what was sold has a day, an hour and a supplier to go by. */
export const groupings = (sold: boolean, fashion: boolean): readonly Choice[] => [
  ['product', 'Produto'],
  ...((sold
    ? [
        ['date', 'Data'],
        ['hour', 'Hora'],
      ]
    : []) as Choice[]),
  ['category', 'Categoria'],
  ['subcategory', 'Subcategoria'],
  ...((sold ? [['supplier', 'Fornecedor']] : []) as Choice[]),
  ...((fashion
    ? [
        ['collection', 'Coleção'],
        ['gender', 'Gênero / público'],
        ['size', 'Tamanho / grade'],
        ['color', 'Cor'],
      ]
    : []) as Choice[]),
]

const option = (category: Fields): Fields => ({
  value: textOf(category.name),
  label: [category.parent_name, category.name].map(textOf).filter(Boolean).join(' › '),
  hint: `${numberOf(category.products)} produto(s)`,
})

/** What the goods have in common. */
export function Filters({ goods, inventory }: { goods: Goods; inventory: boolean }) {
  const selection = useReports(state => state.selection)
  /** That report has its grouping in its name. */
  const bySupplier = useReports(state => state.open?.type === 'suppliers_sold')
  const { vertical } = useShell('vertical')
  const fashion = !vertical.autoparts
  const change = (next: Partial<ProductSelection>) => setSelection({ ...next, page: 1 })
  const values = fashionOf(goods.products)
  /** A shop whose goods have no sizes has none to choose from. */
  const attribute = (name: keyof typeof values, label: string, allLabel: string) =>
    values[name].length + selection[name].length > 0 && (
      <ReportMultiSelect
        label={label}
        allLabel={allLabel}
        options={values[name].map(value => ({ value, label: value }))}
        values={selection[name]}
        onChange={chosen => change({ [name]: chosen })}
      />
    )
  const hour = (name: 'hourFrom' | 'hourTo', label: string) => (
    <Field label={label}>
      <ClockInput required={false} value={selection[name]} onChange={time => change({ [name]: time })} />
    </Field>
  )
  return (
    <>
      <SearchInput
        label="Buscar produtos e fornecedores"
        placeholder="Buscar produto, código, SKU ou fornecedor..."
        value={selection.search}
        onChange={search => change({ search })}
      />
      <div className="goods-filters">
        <ReportMultiSelect
          label="Categorias"
          allLabel="Todas as categorias"
          options={goods.categories.filter(({ parent_id }) => !parent_id).map(option)}
          values={selection.categories}
          onChange={categories => change(withCategories(goods.categories, categories, selection.subcategories))}
        />
        <ReportMultiSelect
          label="Subcategorias"
          allLabel="Todas as subcategorias"
          options={subcategoriesOf(goods.categories, selection.categories).map(option)}
          values={selection.subcategories}
          onChange={subcategories => change({ subcategories })}
        />
        {fashion && (
          <>
            {attribute('collections', 'Coleções', 'Todas as coleções')}
            {attribute('genders', 'Gênero / público', 'Todos os públicos')}
            {attribute('sizes', 'Tamanhos', 'Todos os tamanhos')}
            {attribute('colors', 'Cores', 'Todas as cores')}
          </>
        )}
        {!inventory && hour('hourFrom', 'Hora inicial')}
        {!inventory && hour('hourTo', 'Hora final')}
        {!bySupplier && (
          <ChoiceField
            label="Agrupar por"
            value={selection.groupBy}
            choices={groupings(!inventory, fashion)}
            onChange={groupBy => change({ groupBy })}
          />
        )}
        <ChoiceField
          label="Linhas"
          value={String(selection.pageSize)}
          choices={usualSizes.map(size => [String(size), `${size} por página`] as const)}
          onChange={size => change({ pageSize: Number(size) })}
        />
      </div>
    </>
  )
}
