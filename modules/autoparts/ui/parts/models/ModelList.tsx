/*
 * Draws the vehicle models held by useModels and lets the user mark vehicles under them. ModelList
 * settles the loading and empty cases, Model either opens a group's years or marks its base row,
 * and Years offers the single years with a button for the whole set. No choice is stored here:
 * `chosen` comes down from the caller, and `choose` goes back up with the vehicles and the wanted
 * state. What is open or loading lives in `models`.
 */
import { CarFront, Check, ChevronDown } from 'lucide-react'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { Icon } from '../../../../../ui/shell/kit/buttons/Icon'
import { EmptyState } from '../../../../../ui/shell/kit/lists/EmptyState'
import { Loading } from '../../../../../ui/shell/kit/lists/Loading'
import type { ListedVehicle } from '../../../main/records'
import { typeOfVehicle, vehicleTypeIcon, vehicleTypeName } from '../../vehicle/words'
import type { ModelGroup } from './groups'
import type { Models } from './use-models'

export type Choosing = {
  /**
   * Ids of marked vehicles, which may include some that the current page doesn't list.
   */
  chosen: ReadonlySet<number>
  /**
   * Sets the vehicles to `on` instead of flipping them, so a batch may hold some that are in that
   * state already.
   */
  choose(vehicles: readonly ListedVehicle[], on: boolean): void
}

/** What the two screens that choose cars call the same things. */
export type ModelWords = {
  nothing: string
  choose: string
  loading: string
  close: string
  waiting: string
  years: string
  counted(all: number, chosen: number): string
  /** What stands under a car without years of its own. */
  single(vehicle: ListedVehicle): string
  /** A year without a fuel or a version. */
  plainYear: string
}

type Props = Choosing & { models: Models; words: ModelWords }

/** Models to choose from, each with its years behind it. */
export function ModelList({ models, ...choosing }: Props) {
  const { groups } = models
  // Before the first rows there are no groups at all. Without a question under way nothing is
  // drawn, which leaves the caller room to show an error.
  if (!groups) return models.loading ? <Loading title="Atualizando resultados…" /> : null
  // An empty list is called empty only once the answer is in; while a question is running it may
  // still be filled.
  if (!groups.length)
    return models.loading ? null : (
      <EmptyState icon={CarFront} title="Nenhum modelo encontrado" text={choosing.words.nothing} />
    )
  return (
    <ul className="parts-models" aria-busy={models.loading || undefined}>
      {groups.map(group => (
        <Model key={group.key} group={group} models={models} {...choosing} />
      ))}
    </ul>
  )
}

function Model({ group, models, words, chosen, choose }: Props & { group: ModelGroup }) {
  const { base, hasYears } = group
  const type = typeOfVehicle(base)
  const years = models.years(group)
  // Counts among the years known for this group, not all of `chosen`: with years 2 and 3 here and
  // 2 and 9 chosen, it is 1.
  const marked = years.filter(({ id }) => chosen.has(id)).length
  // `whole` matters just for a group without years, where the base row itself is what gets marked.
  const [open, loading, whole] = [models.isOpen(group), models.isLoading(group), chosen.has(base.id)]
  return (
    <li>
      <Icon of={vehicleTypeIcon(type)} />
      <p className="two">
        <span>
          <b>{base.model}</b>
          <small>
            {base.make} · {vehicleTypeName(type)}
          </small>
        </span>
        {/* Whoever has marked some knows where the others are. */}
        <small>{!hasYears ? words.single(base) : marked > 0 ? `${marked} ano(s) marcado(s)` : words.choose}</small>
      </p>
      {hasYears ? (
        <Button look="ghost" icon={ChevronDown} aria-expanded={open} onClick={() => models.toggle(group)}>
          {loading ? words.loading : open ? words.close : 'Ver anos'}
        </Button>
      ) : (
        <Button icon={whole ? Check : undefined} aria-pressed={whole} onClick={() => choose([base], !whole)}>
          {whole ? 'Marcado' : 'Marcar'}
        </Button>
      )}
      {open && (
        <div className="parts-years">
          {loading ? (
            <Loading title={words.waiting} />
          ) : years.length ? (
            <Years years={years} marked={marked} words={words} chosen={chosen} choose={choose} />
          ) : (
            <p className="quiet">Nenhum ano disponível para este modelo.</p>
          )}
        </div>
      )}
    </li>
  )
}

function Years({
  years,
  marked,
  words,
  chosen,
  choose,
}: Choosing & { years: readonly ListedVehicle[]; marked: number; words: ModelWords }) {
  // Years is drawn only for a list that isn't empty, so 0 of 0 never counts as all. With 3 of 5
  // marked the button marks all five, the three marked ones included.
  const all = marked === years.length
  return (
    <>
      <p className="more">
        <b>{words.years}</b>
        <small className="quiet">{words.counted(years.length, marked)}</small>
        <Button look="ghost" onClick={() => choose(years, !all)}>
          {all ? 'Desmarcar todos' : 'Marcar todos'}
        </Button>
      </p>
      {years.map(year => {
        const on = chosen.has(year.id)
        return (
          <button
            key={year.id}
            type="button"
            className="btn"
            aria-pressed={on}
            title={year.label}
            onClick={() => choose([year], !on)}
          >
            <span className="two">
              {year.year_start}
              <small>{year.fuel || year.version || words.plainYear}</small>
            </span>
          </button>
        )
      })}
    </>
  )
}
