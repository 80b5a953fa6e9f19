/*
 * Links a product to the vehicles it fits and describes that fit. The upper section searches
 * models through useModels and marks vehicles with ModelList; the lower one lists the marked ones
 * and edits the application that goes with them. Marked ids and their names sit in two separate
 * fields of the product, both written by `choose`, so a vehicle can be named even when the search
 * no longer shows it. OfApplication puts a record context around the Application fields so that
 * their edits land in a nested part of the product.
 */
import { X } from 'lucide-react'
import { useMemo, useRef } from 'react'
import { type Fields, idOf, numberOf, textOf } from '../../../../../common/fields'
import { recordOf } from '../../../../../common/json'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { Segmented } from '../../../../../ui/shell/kit/choices/Segmented'
import { SearchInput } from '../../../../../ui/shell/kit/fields/SearchInput'
import { Head } from '../../../../../ui/shell/kit/figures/Head'
import { Pagination } from '../../../../../ui/shell/kit/lists/Pagination'
import { Notice } from '../../../../../ui/shell/kit/notices/Notice'
import { type Edit, RecordContext, useRecord } from '../../../../../ui/shell/kit/record/record'
import { useSearchFocus } from '../../../../../ui/shell/words/use-search-focus'
import type { ListedVehicle } from '../../../main/records'
import { vehicleTypeOptions } from '../../vehicle/words'
import { isYear } from '../models/groups'
import { ModelList, type ModelWords } from '../models/ModelList'
import { useModels } from '../models/use-models'
import { Application } from './Application'

const pageSize = 40

const words: ModelWords = {
  nothing: 'Refine a busca ou sincronize o catálogo FIPE em Gestão Autopeças.',
  choose: 'Selecione os anos compatíveis',
  loading: 'Buscando anos',
  close: 'Recolher',
  waiting: 'Consultando FIPE e cache local. Você pode continuar usando os outros modelos.',
  years: 'Anos disponíveis',
  counted: (all, chosen) => `${all} versão(ões) · ${chosen} marcada(s)`,
  // Empty pieces fall out: year 0, version "1.0", no engine and fuel "Flex" give "Ano livre · 1.0
  // · Flex".
  single: ({ year_start, version, engine, fuel }) =>
    [year_start || 'Ano livre', version, engine, fuel].filter(Boolean).join(' · '),
  plainYear: 'Versão FIPE',
}

/**
 * Ids become numbers here so that they match the numeric ids of listed vehicles; anything but a
 * list counts as none chosen.
 */
const chosenIn = (record: Fields): readonly number[] =>
  Array.isArray(record._autoparts_vehicle_ids) ? record._autoparts_vehicle_ids.map(numberOf) : []

/** Which vehicles a part is for, and what is said of them. */
export function Vehicles() {
  const { record, edit } = useRecord()
  const models = useModels(pageSize, 'A FIPE não retornou anos para este modelo.')
  const ids = chosenIn(record)
  const chosen = new Set(ids)
  const names = recordOf(record._autoparts_vehicle_names)
  const search = useRef<HTMLInputElement>(null)
  // The first time it is still being loaded when a key has led here.
  useSearchFocus([], search)
  // Single years among the rows of this page, found mostly when the search names a year. The
  // button that marks them all reaches no further than this page.
  const listedYears = (models.rows ?? []).filter(isYear)

  // Works from the product handed to the updater, not the one of this render, so that quick marks
  // in a row don't undo each other.
  const choose = (vehicles: readonly Pick<ListedVehicle, 'id' | 'label'>[], on: boolean) =>
    edit(product => {
      // The given ids are taken out first in either case, so marking twice leaves no duplicate.
      // From 3, 5, 8, marking 5 and 9 gives 3, 8, 5, 9, and clearing 5 gives 3, 8. Names are
      // merged in and not removed on clearing; the ids alone say what is chosen.
      const others = chosenIn(product).filter(id => !vehicles.some(vehicle => vehicle.id === id))
      return {
        ...product,
        _autoparts_vehicle_ids: on ? [...others, ...vehicles.map(({ id }) => id)] : others,
        _autoparts_vehicle_names: {
          ...recordOf(product._autoparts_vehicle_names),
          ...Object.fromEntries(vehicles.map(({ id, label }) => [id, label])),
        },
      }
    })

  return (
    <div className="parts-fitting">
      <section aria-label="Encontre o modelo e marque os anos">
        <Segmented
          label="Tipo de veículo"
          choices={[
            { value: '', label: 'Todos' },
            ...vehicleTypeOptions.map(({ code, plural }) => ({ value: code, label: plural })),
          ]}
          value={models.query.vehicleType}
          onChange={vehicleType => models.ask({ vehicleType })}
        />
        <SearchInput
          ref={search}
          label="Buscar montadora, modelo ou ano"
          placeholder="Buscar montadora, modelo ou ano"
          value={models.query.search}
          onChange={search => models.ask({ search })}
        />
        <Notice type="error">{models.error && `Não foi possível consultar os veículos: ${models.error}`}</Notice>
        {listedYears.length > 0 && (
          <Button look="ghost" onClick={() => choose(listedYears, true)}>
            Marcar anos exibidos
          </Button>
        )}
        <div className="parts-found">
          <ModelList models={models} words={words} chosen={chosen} choose={choose} />
        </div>
        {models.total > pageSize && <Pagination {...models.query} {...models} onPage={page => models.ask({ page })} />}
      </section>
      <section aria-label="Veículos marcados">
        <Head title={`${ids.length} veículo(s)/ano(s) vinculado(s)`} />
        {ids.length > 0 && (
          <ul className="parts-chosen">
            {ids.map(id => (
              <li key={id}>
                {textOf(names[id]) || `Veículo ${id}`}
                <IconButton
                  icon={X}
                  label={`Desmarcar ${textOf(names[id])}`}
                  onClick={() => choose([{ id, label: textOf(names[id]) }], false)}
                />
              </li>
            ))}
          </ul>
        )}
        <Head
          title="Detalhes usados nos veículos selecionados"
          below={
            ids.length
              ? 'O que não for alterado aqui fica como está em cada veículo.'
              : 'Marque primeiro os veículos da peça.'
          }
        />
        {/* Of no vehicle nothing can be kept. */}
        <fieldset disabled={!ids.length}>
          <OfApplication>
            <Application />
          </OfApplication>
        </fieldset>
      </section>
    </div>
  )
}

/** The fields within write into the part's application as if it were a record of its own. */
function OfApplication({ children }: { children: React.ReactNode }) {
  // Reads the product's own context, as the new one applies only to the children below.
  const { record: product, loaded: before, edit, refusals } = useRecord()
  const [record, loaded] = [product._autoparts_application, before._autoparts_application].map(recordOf) as [
    Fields,
    Fields,
  ]
  // Keeps the same context object while its four sources are unchanged, so that a render of
  // Vehicles alone doesn't make the fields within draw again.
  const context = useMemo(
    () => ({
      record,
      loaded,
      refusals,
      // Takes both forms the fields may use: a function gets the old application and returns the
      // whole next one, an object is merged over the old.
      edit: (change: Edit) =>
        edit(product => {
          // Read from the product inside the updater, so that an edit made just before, to the
          // application or to the chosen vehicles, isn't lost.
          const old = recordOf(product._autoparts_application)
          const next = typeof change === 'function' ? change(old) : { ...old, ...change }
          return { ...product, _autoparts_application: next }
        }),
    }),
    [record, loaded, refusals, edit],
  )
  return <RecordContext value={context}>{children}</RecordContext>
}

/**
 * For the tab title; ids for which idOf gives a falsy value aren't counted.
 */
export const vehicleCount = (record: Fields): number => chosenIn(record).filter(idOf).length
