import { Printer, RefreshCw } from 'lucide-react'
import { type RefObject, useState } from 'react'
import { rendererApi } from '../../../shell/client'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { PopupPanel } from '../../../shell/kit/choices/PopupPanel'
import { ChoiceField } from '../../../shell/kit/fields/ChoiceField'
import { Field } from '../../../shell/kit/fields/Field'
import { ListSearch } from '../../../shell/kit/lists/ListSearch'
import { PageSizeField } from '../../../shell/kit/lists/PageSizeField'
import { SetFilters } from '../../../shell/kit/lists/SetFilters'
import { notify } from '../../../shell/kit/notices/notify'
import { useRun } from '../../../shell/use-run'
import { activeFilters, kindChoices, statusChoices } from './query'
import type { ConsumptionList } from './use-consumptions'

/** Which records are listed, and all of them on paper. */
export function ConsumptionTools({
  list,
  field,
}: {
  list: ConsumptionList
  field: RefObject<HTMLInputElement | null>
}) {
  const [open, setOpen] = useState(false)
  const { busy, run } = useRun()
  const { query, ask } = list

  const print = () =>
    run(
      'print',
      async () => {
        await rendererApi.invoke('consumptions:print', query)
        notify('Relatório enviado para impressão.')
      },
      'Não foi possível imprimir.',
    )

  return (
    <header className="tools">
      <ListSearch
        field={field}
        label="Pesquisar consumos"
        placeholder="Pessoa, produto, referência..."
        clearLabel="Limpar pesquisa"
        value={query.search}
        onChange={search => ask({ search })}
        answered={list.answered}
      />
      <fieldset className="tabs" aria-label="Filtros escolhidos">
        <SetFilters of={activeFilters(query)} onChange={ask} />
      </fieldset>
      <PopupPanel
        label="Filtros"
        name="Filtros de consumo"
        className="consumption-filters"
        open={open}
        onOpen={setOpen}
      >
        <Filters of={list} />
      </PopupPanel>
      <IconButton icon={RefreshCw} label="Atualizar" busy={list.busy} onClick={list.reload} />
      <IconButton icon={Printer} label="Imprimir relatório" busy={!!busy} onClick={print} />
    </header>
  )
}

/** The list follows while they are open. */
const Filters = ({ of: { query, ask, pageSize, turn } }: { of: ConsumptionList }) => (
  <div className="fields">
    <Field label="De">
      <input
        className="input"
        type="date"
        max={query.dateTo || undefined}
        value={query.dateFrom}
        onChange={event => ask({ dateFrom: event.target.value })}
      />
    </Field>
    <Field label="Até">
      <input
        className="input"
        type="date"
        min={query.dateFrom || undefined}
        value={query.dateTo}
        onChange={event => ask({ dateTo: event.target.value })}
      />
    </Field>
    <ChoiceField
      label="Vínculo"
      value={query.subjectType}
      choices={kindChoices}
      onChange={subjectType => ask({ subjectType })}
    />
    <ChoiceField label="Status" value={query.status} choices={statusChoices} onChange={status => ask({ status })} />
    <PageSizeField value={pageSize} onChange={pageSize => turn({ pageSize })} />
  </div>
)
