/*
 * Lays out the screen where chosen parts are linked to chosen vehicles. Two paged lists feed one
 * shared choice, which useLinking holds together with the actions that save, copy or import links.
 * The rules typed at the side are kept apart from that choice and join it when the link button is
 * pressed. After an action the parts list is loaded again through the function handed to
 * useLinking, so the application counts beside the parts can follow.
 */
import '../../../../assets/styles/office.css'
import './parts.css'
import { Copy, FileSpreadsheet } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Dialog } from '../../../../ui/shell/kit/dialogs/Dialog'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { useListKeys } from '../../../../ui/shell/kit/lists/use-list-keys'
import { RecordContext, useEdited } from '../../../../ui/shell/kit/record/record'
import type { FoundPart } from '../../main/records'
import { CodesDialog } from './linking/CodesDialog'
import { PartList } from './linking/PartList'
import { noRules, Rules } from './linking/Rules'
import { SearchedColumn } from './linking/SearchedColumn'
import { useLinking } from './linking/use-linking'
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
  // Receives the full count first but shows the chosen one first: 8 and 3 read '3 de 8
  // marcado(s)'.
  counted: (all, chosen) => `${chosen} de ${all} marcado(s)`,
  single: ({ version, engine }) => [version, 'Todos os anos', engine].filter(Boolean).join(' · '),
  plainYear: 'Ano FIPE',
}

/**
 * Both lists start at the same size, and resize keeps them equal.
 */
const firstSize = 20

/** Many parts are linked to many cars at once: the parts at the left, the cars beside them, what is said of it at the right. */
export function AutoPartsFitmentsPanel() {
  const parts = useParts(firstSize)
  const models = useModels(firstSize, 'Nenhum ano encontrado para este modelo.')
  const linking = useLinking(parts.load)
  const { busy } = linking
  // Starts from blank rules. Linking doesn't reset them, so the same rules can serve the next
  // batch of vehicles.
  const { record, edit } = useEdited(() => ({ record: noRules, loaded: noRules }))
  // What is said of new links is never marked as changed.
  const rules = useMemo(() => ({ record, loaded: record, edit, refusals: [] }), [record, edit])
  // The part whose codes are open. The dialog is mounted just while this is set, so each opening
  // starts from that part's own values.
  const [codesOf, setCodesOf] = useState<FoundPart>()
  // Goes to the parts column alone, which thereby gets the focus on opening and the Ctrl+F hint;
  // the vehicle column has neither.
  const search = useRef<HTMLInputElement>(null)
  // The link button, given to the list keys as the place that follows the lists.
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ search, next: corner })
  const [partCount, carCount] = [linking.parts.size, linking.cars.size]
  // Every chosen part is paired with every chosen vehicle: 3 parts and 4 vehicles make 12 links.
  // Zero on either side makes zero, which disables the button and brings up the hint about what is
  // missing.
  const links = partCount * carCount

  // A new size chosen under either list goes to both, so the columns stay alike.
  const resize = (pageSize: number) => {
    parts.ask({ pageSize })
    models.ask({ pageSize })
  }

  // Copying needs two parts, a source and at least one target; its tooltip names the first part
  // chosen, which is the source. While any action runs, all three buttons are disabled, but the
  // 'Vinculando…' text belongs to linking alone. The dialog of wrong lines stays open until its
  // list is emptied.
  return (
    <main className="split office parts-linking">
      <div className="work">
        <SearchedColumn
          name="Peças"
          title="1. Selecione as peças"
          count={`${partCount} escolhida(s)`}
          placeholder="Nome, código, OEM, SKU ou referência"
          field={search}
          list={parts}
          onSize={resize}
        >
          <PartList parts={parts} chosen={linking.parts} onToggle={linking.togglePart} onCodes={setCodesOf} />
        </SearchedColumn>
        <SearchedColumn
          name="Veículos"
          title="2. Selecione os veículos"
          count={`${carCount} escolhido(s)`}
          placeholder="Digite o modelo nos catálogos escolhidos"
          list={models}
          onSize={resize}
        >
          <ModelList models={models} words={words} chosen={linking.cars} choose={linking.chooseCars} />
        </SearchedColumn>
      </div>
      <section className="aside" aria-label="Novos vínculos">
        <Head title="Aplicação técnica em massa" below={`Será aplicada em ${links} vínculo(s)`} />
        <dl className="bill">
          <Line name="Peças × veículos" strong>
            {partCount} × {carCount}
          </Line>
        </dl>
        <RecordContext value={rules}>
          <Rules />
        </RecordContext>
        <Keys
          label="Outras formas de vincular"
          keys={[
            {
              id: 'copy',
              label: 'Copiar da 1ª peça',
              icon: Copy,
              disabled: !!busy || partCount < 2,
              title: [...linking.parts.values()][0],
            },
            { id: 'import', label: 'Importar planilha', icon: FileSpreadsheet, disabled: !!busy },
          ]}
          onPress={key => (key === 'copy' ? linking.copy() : linking.importSheet())}
        />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        busy={busy === 'link' && 'Vinculando…'}
        disabled={!links || !!busy}
        hint={links ? `${links} novos vínculos` : whatIsMissing(partCount, carCount)}
        onClick={() => linking.link(record)}
      >
        Vincular selecionados
      </NextStep>
      {codesOf && <CodesDialog part={codesOf} onSaved={parts.load} onClose={() => setCodesOf(undefined)} />}
      {linking.wrongLines.length > 0 && (
        <Dialog title={`${linking.wrongLines.length} linha(s) para revisar`} onClose={linking.forgetWrongLines}>
          <dl className="bill">
            {linking.wrongLines.map(({ line, error }) => (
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

/**
 * Asked just when there are no links, so at least one side is zero and the sentence has an ending.
 * No parts and 3 vehicles give 'Falta escolher as peças'; with both at zero the two are joined by
 * 'e'.
 */
const whatIsMissing = (parts: number, cars: number) =>
  `Falta escolher ${[!parts && 'as peças', !cars && 'os veículos'].filter(Boolean).join(' e ')}`
