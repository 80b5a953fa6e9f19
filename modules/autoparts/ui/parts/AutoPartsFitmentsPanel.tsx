import '../../../../assets/styles/office.css'
import './parts.css'
import { Copy, FileSpreadsheet } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Dialog } from '../../../../ui/shell/kit/dialogs/Dialog'
import { SearchInput } from '../../../../ui/shell/kit/fields/SearchInput'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { RecordContext, useEdited } from '../../../../ui/shell/kit/record/record'
import { useRun } from '../../../../ui/shell/use-run'
import type { FitmentImport } from '../../main/parts/sheet/import'
import type { FoundPart, ListedVehicle } from '../../main/records'
import { CodesDialog, type PartCodes } from './linking/CodesDialog'
import { PartList } from './linking/PartList'
import { noRules, Rules } from './linking/Rules'
import { useParts } from './linking/use-parts'
import { ModelList, type ModelWords } from './models/ModelList'
import { useModels } from './models/use-models'

const words: ModelWords = {
  nothing: 'Refine a busca ou sincronize o catálogo FIPE.',
  choose: 'Abra para escolher os anos',
  loading: 'Buscando',
  close: 'Fechar',
  waiting: 'Consultando os anos; os outros modelos continuam disponíveis.',
  years: 'Anos deste modelo',
  counted: (all, chosen) => `${chosen} de ${all} marcado(s)`,
  single: ({ version, engine }) => [version, 'Todos os anos', engine].filter(Boolean).join(' · '),
  plainYear: 'Ano FIPE',
}

const firstSize = 20

/** Many parts are linked to many cars at once: the parts at the left, the cars beside them, what is said of it at the right. */
export function AutoPartsFitmentsPanel() {
  const parts = useParts(firstSize)
  const models = useModels(firstSize, 'Nenhum ano encontrado para este modelo.')
  const [chosenParts, setParts] = useState<ReadonlyMap<number, string>>(new Map())
  const [chosenCars, setCars] = useState<ReadonlySet<number>>(new Set())
  const rules = useEdited(() => ({ record: noRules, loaded: noRules }))
  const [codesOf, setCodesOf] = useState<FoundPart>()
  const [wrong, setWrong] = useState<FitmentImport['errors']>([])
  const { busy, run } = useRun()
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ search, next: corner })

  const productIds = [...chosenParts.keys()]
  const links = chosenParts.size * chosenCars.size
  const context = useMemo(
    () => ({ record: rules.record, loaded: rules.record, edit: rules.edit, refusals: [] }),
    [rules.record, rules.edit],
  )

  function toggle({ id, name }: FoundPart) {
    const next = new Map(chosenParts)
    if (!next.delete(id)) next.set(id, name)
    setParts(next)
  }

  function choose(vehicles: readonly ListedVehicle[], on: boolean) {
    const next = new Set(chosenCars)
    for (const { id } of vehicles) on ? next.add(id) : next.delete(id)
    setCars(next)
  }

  const link = () =>
    run('link', async () => {
      const request = { ...rules.record, productIds, vehicleIds: [...chosenCars], mode: 'append' as const }
      const { links } = await rendererApi.invoke('autoparts:fitments:save', request)
      notify(`${links} aplicações técnicas vinculadas com sucesso.`)
      setCars(new Set())
      parts.load()
    })

  const copy = () =>
    run('copy', async () => {
      const [sourceProductId = 0, ...targetProductIds] = productIds
      const request = { sourceProductId, targetProductIds, replace: false }
      const { links } = await rendererApi.invoke('autoparts:fitments:copy', request)
      notify(`${links} aplicação(ões) copiadas da primeira peça para as demais.`)
      parts.load()
    })

  const importSheet = () =>
    run('import', async () => {
      const { canceled, linked, created, errors } = await rendererApi.invoke('autoparts:fitments:import')
      if (canceled) return
      const review = errors.length ? ` e ${errors.length} linha(s) para revisar` : ''
      notify(`${linked} aplicação(ões) importada(s), ${created} veículo(s) criado(s)${review}.`)
      setWrong(errors)
      parts.load()
    })

  const saveCodes = (part: FoundPart, codes: PartCodes) =>
    run('codes', async () => {
      // The other technical data go along as they are: what is missing would be emptied.
      const { product } = await rendererApi.invoke('autoparts:product:details', { productId: part.id })
      await rendererApi.invoke('autoparts:product-metadata:save', { ...product, ...codes, productId: part.id })
      notify('Códigos técnicos da peça atualizados.')
      setCodesOf(undefined)
      parts.load()
    })

  const resize = (pageSize: number) => {
    parts.ask({ pageSize })
    models.ask({ pageSize })
  }

  return (
    <main className="split office parts-linking">
      <div className="work">
        <section className="listing" aria-label="Peças">
          <SearchInput
            ref={search}
            label="Buscar peças"
            placeholder="Nome, código, OEM, SKU ou referência"
            shortcut="Ctrl+F"
            autoFocus
            value={parts.query.search}
            onChange={search => parts.ask({ search })}
          />
          <Head title="1. Selecione as peças">
            <span className="quiet">{chosenParts.size} escolhida(s)</span>
          </Head>
          <div className="rows">
            <PartList parts={parts} chosen={chosenParts} onToggle={toggle} onCodes={setCodesOf} />
          </div>
          <div className="foot">
            <Pagination {...parts.query} {...parts} onPage={page => parts.ask({ page })} onSize={resize} />
          </div>
        </section>
        <section className="listing" aria-label="Veículos">
          <SearchInput
            label="Buscar veículos"
            placeholder="Digite o modelo nos catálogos escolhidos"
            value={models.query.search}
            onChange={search => models.ask({ search })}
          />
          <Head title="2. Selecione os veículos">
            <span className="quiet">{chosenCars.size} escolhido(s)</span>
          </Head>
          <div className="rows">
            <ModelList models={models} words={words} chosen={chosenCars} choose={choose} />
          </div>
          <div className="foot">
            <Pagination {...models.query} {...models} onPage={page => models.ask({ page })} onSize={resize} />
          </div>
        </section>
      </div>
      <section className="aside" aria-label="Novos vínculos">
        <Head title="Aplicação técnica em massa" below={`Será aplicada em ${links} vínculo(s)`} />
        <dl className="bill">
          <Line name="Peças × veículos" strong>
            {chosenParts.size} × {chosenCars.size}
          </Line>
        </dl>
        <RecordContext value={context}>
          <Rules />
        </RecordContext>
        <Keys
          label="Outras formas de vincular"
          keys={[
            {
              id: 'copy',
              label: 'Copiar da 1ª peça',
              icon: Copy,
              disabled: !!busy || productIds.length < 2,
              title: [...chosenParts.values()][0],
            },
            { id: 'import', label: 'Importar planilha', icon: FileSpreadsheet, disabled: !!busy },
          ]}
          onPress={key => (key === 'copy' ? copy() : importSheet())}
        />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        busy={busy === 'link' && 'Vinculando…'}
        disabled={!links || !!busy}
        hint={links ? `${links} novos vínculos` : whatIsMissing(chosenParts.size, chosenCars.size)}
        onClick={link}
      >
        Vincular selecionados
      </NextStep>
      {codesOf && (
        <CodesDialog
          part={codesOf}
          busy={busy === 'codes'}
          onSave={codes => saveCodes(codesOf, codes)}
          onClose={() => setCodesOf(undefined)}
        />
      )}
      {wrong.length > 0 && (
        <Dialog title={`${wrong.length} linha(s) para revisar`} onClose={() => setWrong([])}>
          <dl className="bill">
            {wrong.map(({ line, error }) => (
              <Line key={line} name={`Linha ${line}`}>
                {error}
              </Line>
            ))}
          </dl>
        </Dialog>
      )}
    </main>
  )
}

const whatIsMissing = (parts: number, cars: number) =>
  `Falta escolher ${[!parts && 'as peças', !cars && 'os veículos'].filter(Boolean).join(' e ')}`
