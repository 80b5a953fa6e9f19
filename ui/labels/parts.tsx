/*
 * Builds the foldable settings sections for the label batch: model and printer, measures, and
 * content. Values come from the batch's config, and the controls write back through one edit
 * function that also drops the selected model. Picking a model takes another path and replaces the
 * look as a whole. The model selection and the typed model name live here, while the config,
 * settings and quantities belong to the batch.
 */
import { type ReactNode, useState } from 'react'
import { textOf } from '../../common/fields'
import { type LabelConfig, withLabelModel } from '../../common/printing/labels'
import { Button } from '../shell/kit/buttons/Button'
import { Options } from '../shell/kit/fields/ChoiceField'
import { Field } from '../shell/kit/fields/Field'
import type { Section } from '../shell/kit/record/Sections'
import { Choice, type EditConfig, Measure, Shown } from './fields'
import type { Batch, LabelSettings } from './use-batch'

export type PartId = 'model' | 'measures' | 'content'

/**
 * Serves both as the choices of the content section and as the source of its folded line, which
 * looks up the label of the current template.
 */
const templates: readonly (readonly [LabelConfig['template'], string])[] = [
  ['complete', 'Produto, preço e código'],
  ['barcode', 'Destaque para código de barras'],
  ['offer', 'Oferta / promoção'],
  ['minimal', 'Preço em destaque'],
]

/** "Impressora do escritório"; the system's own choice where none was made. */
export const printerIn = ({ printers }: LabelSettings, chosen: string): string =>
  chosen ? (printers.find(({ name }) => name === chosen)?.displayName ?? chosen) : 'Padrão do Windows'

/**
 * Typed measures can be text, so the count goes through Number before it is compared: 1 and "1"
 * both give "1 coluna", while 5 gives "5 colunas". An empty text counts as 0 and takes the plural.
 */
const counted = (many: number | string, name: string) => `${many} ${name}${Number(many) === 1 ? '' : 's'}`

/** What makes the labels look as they do, each part folded into the line that says what it holds. */
export function useParts(
  batch: Batch,
  actions: { saveModel(name: string): void; savePosition(): void; ready: boolean },
) {
  // Both are read again on each render; settings is undefined until the batch has loaded.
  const { settings, config } = batch
  // Holds "preset:" with an id, "own:" with a profile name, or an empty text for a custom look.
  // The prefix keeps a preset and a profile of the same name apart in one select.
  const [model, setModel] = useState('')
  // Kept apart from the selected model, so an edit that clears the selection leaves the name in
  // its field, ready for saving.
  const [name, setName] = useState('')
  /** What is changed by hand is no longer the model. */
  const edit: EditConfig['edit'] = changes => {
    // Only the selection is cleared; the values the model brought stay in the config and the
    // change is laid over them. Resetting the quantities does not pass through here, so it leaves
    // the model selected.
    setModel('')
    batch.edit(changes)
  }
  // The controls below get this wrapped edit, not the batch's own. Passing batch.edit instead
  // would leave a model's name standing over measures that no longer match it.
  const of = { config, edit }

  // Runs when the select changes. The empty choice matches neither list, so it clears the
  // selection and leaves the look as it is.
  function begin(chosen: string, { printers, presets, profiles }: LabelSettings) {
    setModel(chosen)
    const own = profiles.find(({ name }) => chosen === `own:${name}`)
    // Loading an own model also fills the name field, so it can be changed and saved without
    // typing the name again. A preset leaves that field alone.
    if (own) setName(own.name)
    // A profile carries its settings under config, while a preset is passed on itself.
    const paper = own?.config ?? presets.find(({ id }) => chosen === `preset:${id}`)
    // This must go through setLook: the edit above would clear the model that was just selected.
    // The start position is not part of this call; the batch looks it up for whichever sheet the
    // new look describes. The printer chosen so far and the list of printers go along, so the
    // model is applied with both known.
    if (paper) batch.setLook(withLabelModel(paper, config.printerName, printers))
  }

  // Gives each section the same shape. The line in holds is what the folded section shows, and the
  // counts of changes and faults are fixed at 0.
  const part = (id: PartId, title: string, holds: string, content: ReactNode): Section<PartId> => ({
    ...{ id, title, holds, content },
    changes: 0,
    faults: 0,
  })
  // This return has to stay below the useState calls, since React needs the same hooks in the same
  // order on each render. Until the settings arrive there are no sections, but edit already works.
  if (!settings) return { parts: [], edit }
  // Cuts at the first colon only: "own:A:B" gives "A:B". With no model selected indexOf gives -1,
  // the slice starts at 0 and the result is empty.
  const modelName = model.slice(model.indexOf(':') + 1)
  // A preset's key carries its id, so its name is looked up; an own model already has its name in
  // the key. An empty result is filtered out of the folded line, which then shows the printer
  // alone.
  const chosenModel = settings.presets.find(({ id }) => model === `preset:${id}`)?.name ?? modelName
  // Writes a measure as its input does, with a comma, so the folded line and the field agree
  // whether the config holds a number or typed text.
  const typed = (measure: number | string) => textOf(measure).replace('.', ',')
  const parts = [
    part(
      'model',
      'Modelo e impressora',
      [chosenModel, printerIn(settings, config.printerName)].filter(Boolean).join(' • '),
      <div className="fields">
        <Field label="Começar com um modelo">
          <select className="input" value={model} onChange={event => begin(event.target.value, settings)}>
            <option value="">Personalizado / última configuração</option>
            <optgroup label="Modelos de papel">
              <Options of={settings.presets.map(({ id, name }) => [`preset:${id}`, name])} />
            </optgroup>
            {settings.profiles.length > 0 && (
              <optgroup label="Meus modelos">
                <Options of={settings.profiles.map(({ name }) => [`own:${name}`, name])} />
              </optgroup>
            )}
          </select>
        </Field>
        <Printer settings={settings} of={of} />
        <Choice
          of={of}
          name="mode"
          label="Tipo de papel"
          choices={[
            ['roll', 'Bobina / rolo'],
            ['sheet', 'Folha / cartela'],
          ]}
        />
        <div className="with-button">
          <Measure of={of} name="copies" label="Cópias por opção" />
          <Button onClick={batch.usualQuantities}>Usar cópias padrão</Button>
        </div>
        <div className="with-button">
          <Field label="Nome do modelo">
            <input
              className="input"
              maxLength={70}
              placeholder="Ex.: Zebra · bobina 5 colunas"
              value={name}
              onChange={event => setName(event.target.value)}
            />
          </Field>
          <Button disabled={!actions.ready || !name.trim()} onClick={() => actions.saveModel(name)}>
            Salvar modelo
          </Button>
        </div>
      </div>,
    ),
    part(
      'measures',
      'Medidas em milímetros',
      `${typed(config.widthMm)} × ${typed(config.heightMm)} • ${counted(config.columns, 'coluna')}, ${counted(config.rows, 'linha')}`,
      <Measures of={of} savePosition={actions.savePosition} ready={actions.ready} />,
    ),
    part(
      'content',
      'Conteúdo da etiqueta',
      templates.find(([value]) => value === config.template)?.[1] ?? '',
      <Content of={of} company={settings.companyName} />,
    ),
  ]
  // The caller gets the wrapped edit too, so a change made outside these sections also clears the
  // selected model.
  return { parts, edit }
}

/**
 * The hint has three cases, in this order: the printer lookup failed, a printer is chosen, or none
 * is. A lookup error therefore shows even when a printer was chosen earlier.
 */
function Printer({
  settings: { printers, lookupError },
  of: { config, edit },
}: {
  settings: LabelSettings
  of: EditConfig
}) {
  const chosen = config.printerName
  // A chosen printer may be absent from the current list. It then gets an option of its own, since
  // a select whose value matches no option would not show the name the config still holds. The
  // empty choice has a fixed option and counts as listed.
  const isListed = !chosen || printers.some(({ name }) => name === chosen)
  return (
    <Field
      label="Impressora instalada no Windows"
      hint={
        lookupError
          ? `${lookupError} Use a seleção do Windows ao imprimir.`
          : chosen
            ? 'Imprimir etiquetas envia direto para a impressora selecionada, sem pedir a escolha novamente.'
            : 'Ao imprimir, escolha a impressora uma única vez na janela do Windows.'
      }
    >
      <select className="input" value={chosen} onChange={event => edit({ printerName: event.target.value })}>
        <option value="">Padrão do Windows</option>
        {!isListed && <option value={chosen}>{chosen}</option>}
        <Options
          of={printers.map(({ name, displayName, isDefault }) => [
            name,
            isDefault ? `${displayName} · padrão` : displayName,
          ])}
        />
      </select>
    </Field>
  )
}

/**
 * The paper mode changes the label of the rows field and decides whether the sheet buttons appear.
 * Starting a new sheet is an ordinary edit that sets position 1; saving the position is a separate
 * action of the caller, blocked until it is ready.
 */
function Measures({ of, savePosition, ready }: { of: EditConfig; savePosition(): void; ready: boolean }) {
  const isSheet = of.config.mode === 'sheet'
  return (
    <>
      <div className="fields measures">
        <Measure of={of} name="widthMm" label="Largura de cada etiqueta" />
        <Measure of={of} name="heightMm" label="Altura de cada etiqueta" />
        <Measure of={of} name="columns" label="Colunas lado a lado" />
        <Measure of={of} name="rows" label={isSheet ? 'Linhas por folha' : 'Linhas por avanço / página'} />
        <Measure of={of} name="gapX" label="Espaço entre colunas" />
        <Measure of={of} name="gapY" label="Espaço entre linhas" />
        <Measure of={of} name="paperWidth" label="Largura total do papel" placeholder="Automático" />
        <Measure of={of} name="paperHeight" label="Altura total da página" placeholder="Automático" />
      </div>
      <p className="remark">
        Deixe o tamanho total vazio para calcular pelas etiquetas. Na bobina, use uma linha por página quando o driver
        avançar pelo intervalo entre etiquetas. Confira a largura máxima da sua impressora.
      </p>
      <div className="fields measures">
        <Measure of={of} name="marginLeft" label="Margem esquerda" />
        <Measure of={of} name="marginRight" label="Margem direita" />
        <Measure of={of} name="marginTop" label="Margem superior" />
        <Measure of={of} name="marginBottom" label="Margem inferior" />
        <Measure of={of} name="offsetX" label="Ajuste horizontal (± mm)" />
        <Measure of={of} name="offsetY" label="Ajuste vertical (± mm)" />
        <Measure of={of} name="paddingMm" label="Margem interna da etiqueta" />
        <Measure of={of} name="startPosition" label="Começar na posição" />
      </div>
      {isSheet && (
        <div className="with-button">
          <Button onClick={() => of.edit({ startPosition: 1 })}>Começar uma cartela nova</Button>
          <Button disabled={!ready} onClick={savePosition}>
            Salvar posição
          </Button>
        </div>
      )}
      <p className="remark">
        A primeira posição permite aproveitar uma folha parcialmente usada. Reserve margem antes de deslocar a
        impressão.
        {isSheet &&
          ' Após imprimir, a próxima posição fica salva neste computador; cancelar ou salvar PDF não avança a cartela.'}
      </p>
    </>
  )
}

/**
 * The company name is only displayed beside its switch, with a general text where it is empty; the
 * switch itself stores nothing but on or off.
 */
const Content = ({ of, company }: { of: EditConfig; company: string }) => (
  <div className="fields">
    <Choice of={of} name="template" label="Apresentação" choices={templates} />
    <Choice
      of={of}
      name="priceSize"
      label="Tamanho do preço"
      choices={[
        ['large', 'Grande'],
        ['medium', 'Médio'],
        ['compact', 'Compacto'],
      ]}
    />
    <Shown of={of} name="showCompany">
      <span className="two">
        Nome da empresa
        <small className="quiet">{company || 'Nome da empresa do cadastro'}</small>
      </span>
    </Shown>
    <Shown of={of} name="showPrice">
      Preço
    </Shown>
    <Shown of={of} name="showBarcode">
      Código de barras
    </Shown>
    <Shown of={of} name="showSku">
      Número abaixo do código
    </Shown>
    <Shown of={of} name="showCategory">
      Categoria
    </Shown>
    <Shown of={of} name="showPromotion">
      Destacar promoção
    </Shown>
    <Field label="Texto da promoção">
      <input
        className="input"
        maxLength={24}
        value={of.config.promotionText}
        onChange={event => of.edit({ promotionText: event.target.value })}
      />
    </Field>
  </div>
)
