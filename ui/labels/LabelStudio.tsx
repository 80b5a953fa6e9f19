import '../../assets/styles/office.css'
import './labels.css'
import { FileDown } from 'lucide-react'
import { type KeyboardEvent, useRef, useState } from 'react'
import type { LabelPreview, LabelRequest } from '../../common/printing/labels'
import { rendererApi } from '../shell/client'
import { Button } from '../shell/kit/buttons/Button'
import { IconButton } from '../shell/kit/buttons/IconButton'
import { NextStep } from '../shell/kit/buttons/NextStep'
import { Modal } from '../shell/kit/dialogs/Modal'
import { mayLeave } from '../shell/kit/dialogs/may-leave'
import { SearchInput } from '../shell/kit/fields/SearchInput'
import { Head } from '../shell/kit/figures/Head'
import { Loading } from '../shell/kit/lists/Loading'
import { Notice } from '../shell/kit/notices/Notice'
import { notify } from '../shell/kit/notices/notify'
import { Sections } from '../shell/kit/record/Sections'
import { useEscapeFromFigures } from '../shell/kit/record/use-escape-from-figures'
import { useShell } from '../shell/layout/shell'
import { useRun } from '../shell/use-run'
import { LabelLines } from './LabelLines'
import { linesWith, placesLeft } from './lines'
import { type PartId, printerIn, useParts } from './parts'
import { OneLabel, Sheet } from './Sheet'
import { useBatch } from './use-batch'
import { usePreview } from './use-preview'

/** Labels for shelves and garments: which ones at the left, at the right the paper as it will be printed. */
export function LabelStudio({ ids, onClose }: { ids: readonly number[]; onClose(): void }) {
  const { managedTerminal } = useShell('managedTerminal')
  const batch = useBatch(ids)
  const { settings, request, config } = batch
  const { preview, failure: noPreview, waits } = usePreview(request)
  const { busy, run, failure } = useRun()
  /** What was asked for when it failed: once something else is chosen, that is past. */
  const tried = useRef<LabelRequest>(undefined)
  /** Amounts that are on paper already. */
  const printed = useRef(batch.quantities)
  const [open, setOpen] = useState<PartId>()
  const [typed, setTyped] = useState('')
  const filter = useRef<HTMLInputElement>(null)
  const settingsPlace = useRef<HTMLDivElement>(null)
  const next = useRef<HTMLButtonElement>(null)
  const figures = useEscapeFromFigures()

  const shown = linesWith(batch.rows, typed)
  const ready = !!preview && !waits && !busy
  const isSheet = config.mode === 'sheet'
  const startPosition = Number(config.startPosition) || 1
  const written = batch.quantities !== printed.current && Object.values(batch.quantities).some(Boolean)

  /** Only what was looked at is printed, saved or kept. */
  function act<Answer>(name: string, ask: (request: LabelRequest) => Promise<Answer>, done: (answer: Answer) => void) {
    if (!ready || !request) return
    tried.current = request
    run(name, async () => done(await ask(request)))
  }
  const goOn = (position: number | undefined) =>
    position && position !== startPosition && batch.edit({ startPosition: position })

  const print = () =>
    act(
      'print',
      request => rendererApi.invoke('labels:print', request),
      ({ labelCount, nextPosition, warning }) => {
        printed.current = batch.quantities
        goOn(nextPosition)
        const place = isSheet ? ` Próxima posição: ${nextPosition}.` : ''
        notify(warning ?? `${labelCount} etiquetas enviadas para impressão.${place}`, warning ? 'warning' : 'success')
      },
    )
  const savePdf = () =>
    act(
      'pdf',
      request => rendererApi.invoke('labels:export-pdf', request),
      answer => {
        if (!('ok' in answer)) return
        printed.current = batch.quantities
        notify('PDF de etiquetas salvo.')
      },
    )
  const savePosition = () =>
    act(
      'position',
      request => rendererApi.invoke('labels:position-save', request),
      ({ nextPosition }) => {
        goOn(nextPosition)
        notify('Posição da cartela salva.')
      },
    )
  const saveModel = (name: string) =>
    act(
      'model',
      () => rendererApi.invoke('labels:profile-save', { name, config }),
      ({ profiles }) => {
        batch.setProfiles(profiles)
        notify(managedTerminal ? 'Modelo salvo neste computador.' : 'Modelo salvo nesta empresa.')
      },
    )
  const { parts, edit } = useParts(batch, { saveModel, savePosition, ready })

  function onKeyDown(event: KeyboardEvent) {
    figures.onKeyDown(event)
    if (!event.ctrlKey || event.altKey) return
    const key = event.key.toLowerCase()
    const part = parts[Number(key) - 1]
    if (part) {
      setOpen(part.id)
      // Its fields are there with the next picture.
      requestAnimationFrame(() =>
        settingsPlace.current?.querySelector<HTMLElement>('.fields :is(input, select)')?.focus(),
      )
    } else if (key === 'f') filter.current?.focus()
    else if (key === 'enter') event.repeat || next.current?.click()
    else return
    event.preventDefault()
  }

  const refusal = batch.failure || noPreview || (tried.current === request && failure.message)
  return (
    <Modal
      title="Central de etiquetas"
      extraWide
      className="desk label-studio"
      initialFocus={settings && '.rows [inputmode]'}
      onClose={() => busy || onClose()}
      onEscape={async () => busy || ((await mayLeave(written)) && onClose())}
      onKeyDown={onKeyDown}
    >
      <div className="work listing" inert={!!busy} {...figures.form}>
        <div className="tools">
          <SearchInput
            ref={filter}
            label="Filtrar produtos das etiquetas"
            placeholder="Filtrar nome, código ou código de barras"
            shortcut="Ctrl+F"
            value={typed}
            onChange={setTyped}
          />
          <Button title="Uma por unidade em estoque" disabled={!shown.length} onClick={() => batch.onePerPiece(shown)}>
            <span>
              Uma por unidade<span data-extra> em estoque</span>
            </span>
          </Button>
        </div>
        <LabelLines batch={batch} shown={shown} />
        <div ref={settingsPlace} className="proof">
          {preview && <OneLabel preview={preview} />}
          <Sections sections={parts} open={open} onOpen={setOpen} />
        </div>
      </div>
      <section className="aside" aria-label="Prévia do documento" inert={!!busy}>
        <Head {...headOf(preview, isSheet, startPosition)}>
          <IconButton icon={FileDown} label="Salvar PDF" busy={busy === 'pdf'} disabled={!ready} onClick={savePdf} />
        </Head>
        {preview ? (
          <Sheet
            preview={preview}
            startPosition={startPosition}
            waits={waits}
            onStart={startPosition => edit({ startPosition })}
          />
        ) : (
          !refusal && <Loading title={settings ? 'Atualizando prévia…' : 'Carregando produtos e impressoras…'} />
        )}
        <Notice type="error">{refusal}</Notice>
        {preview && <p className="remark">{remarkOn(preview)}</p>}
      </section>
      <NextStep
        ref={next}
        shortcut="Ctrl+Enter"
        busy={busy === 'print' && 'Imprimindo…'}
        disabled={!ready}
        hint={
          settings &&
          [printerIn(settings, config.printerName), preview && isSheet && restOf(preview)].filter(Boolean).join(' • ')
        }
        onClick={print}
      >
        {preview ? `Imprimir ${preview.labelCount} etiqueta${preview.labelCount > 1 ? 's' : ''}` : 'Imprimir etiquetas'}
      </NextStep>
    </Modal>
  )
}

const length = (mm: number) => String(mm).replace('.', ',')

function headOf(preview: LabelPreview | undefined, isSheet: boolean, startPosition: number) {
  const title = isSheet ? `Continuar a cartela na etiqueta ${startPosition}` : 'Prévia do documento'
  if (!preview) return { title }
  const { labelCount, pageCount, layout } = preview
  const { paperWidth, paperHeight, columns } = layout
  return {
    title,
    above: `PAPEL ${length(paperWidth)} × ${length(paperHeight)} MM • ${columns} COLUNA${columns > 1 ? 'S' : ''}`,
    below: isSheet ? 'Clique na primeira etiqueta livre.' : `${labelCount} etiquetas · ${pageCount} página(s)`,
  }
}

function restOf({ labelCount, layout }: LabelPreview): string {
  const left = placesLeft(labelCount, layout)
  return left ? `depois sobra${left > 1 ? 'm' : ''} ${left} na cartela` : 'a cartela termina'
}

function remarkOn({ previewCount, labelCount, layout: { widthMm, heightMm } }: LabelPreview): string {
  const sentences = ['Imprima em 100%, sem ajustar ao papel.']
  if (previewCount < labelCount)
    sentences.unshift(`Mostrando as primeiras ${previewCount} etiquetas. O PDF e a impressão incluem todo o lote.`)
  if (widthMm < 30 || heightMm < 20)
    sentences.push(
      'Etiqueta pequena: confira a leitura das letras e do código na impressora. Para códigos longos, aumente a largura ou retire informações opcionais.',
    )
  return sentences.join(' ')
}
