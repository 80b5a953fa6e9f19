import { useShallow } from 'zustand/react/shallow'
import { generalReport, visibleReportCatalog } from '../../../common/reports/catalogue'
import { Button } from '../../shell/kit/buttons/Button'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { useShell } from '../../shell/layout/shell'
import { setReports, useReports } from '../store'
import { everyCategory, filterReportLibrary, reportCategories } from './catalogue'
import { chooseReport } from './prepare'

const showAll = () => setReports({ librarySearch: '', libraryCategory: everyCategory })

/** Every report that there is, by what it is about. A press opens it. */
export function Library({ chosen }: { chosen: string }) {
  const { search, category } = useReports(
    useShallow(({ librarySearch, libraryCategory }) => ({ search: librarySearch, category: libraryCategory })),
  )
  const { vertical } = useShell('vertical')
  const catalog = visibleReportCatalog(vertical.autoparts)
  const found = filterReportLibrary(catalog, category, search)
  const categories = reportCategories(catalog)
  const narrowed = search !== '' || category !== everyCategory
  return (
    <section className="reports-library" aria-label="Todos os relatórios">
      <div className="tools">
        <SearchInput
          label="Pesquisar relatório"
          clearLabel="Limpar pesquisa"
          placeholder="Digite: caixa, vendas, funcionário, produto, fornecedor..."
          value={search}
          onChange={librarySearch => setReports({ librarySearch })}
        />
        <small className="quiet" role="status">
          {found.length} opção(ões) encontrada(s)
        </small>
        {narrowed && (
          <Button look="ghost" onClick={showAll}>
            Mostrar todos
          </Button>
        )}
      </div>
      <Segmented
        label="Categorias de relatório"
        value={category}
        onChange={libraryCategory => setReports({ libraryCategory })}
        choices={categories.map(({ name, count }) => ({
          value: name,
          label: (
            <>
              {name} <small>{count}</small>
            </>
          ),
        }))}
      />
      <div className="catalogue">
        {categories.map(({ name }) => {
          const entries = found.filter(entry => entry.category === name)
          return (
            entries.length > 0 && (
              <section key={name}>
                <h3>{name}</h3>
                <div className="menu">
                  {name === 'Gestão' && !search && (
                    <MenuEntry
                      aria-pressed={chosen === generalReport.type}
                      small="Combine vendas, caixa, lucro e fiados"
                      onClick={() => chooseReport(generalReport.type)}
                    >
                      {generalReport.title}
                    </MenuEntry>
                  )}
                  {entries.map(({ type, title, description }) => (
                    <MenuEntry
                      key={type}
                      title={description}
                      small={description}
                      aria-pressed={chosen === type}
                      onClick={() => chooseReport(type)}
                    >
                      {title}
                    </MenuEntry>
                  ))}
                </div>
              </section>
            )
          )
        })}
      </div>
      {found.length === 0 && (
        <EmptyState title="Nenhum relatório encontrado" text="Tente “caixa”, “produto”, “vendas” ou limpe os filtros.">
          <Button onClick={showAll}>Mostrar todos</Button>
        </EmptyState>
      )}
    </section>
  )
}
