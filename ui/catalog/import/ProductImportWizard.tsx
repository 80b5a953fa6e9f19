/*
 * Leads a spreadsheet through mapping, review and result in one dialog. useInspection holds how
 * the sheet is read and which column means what; the marked rows and the options are kept here,
 * because both the review and the final request need them. importMarked puts these together and
 * hands them to runImport, whose progress and result come back through the shared store that
 * useWatchedImport reads. Since the run lives in that store, closing the dialog meanwhile leaves
 * it going.
 */
import { useState } from 'react'
import type { ProductImportOptions } from '../../../main/catalog/import/commit/commit'
import type { ProductImportInspection } from '../../../main/catalog/import/inspect'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { pressCorner } from '../../shell/kit/dialogs/press-corner'
import { Head } from '../../shell/kit/figures/Head'
import { useRun } from '../../shell/use-run'
import { ImportMappingStep } from './ImportMappingStep'
import { ImportResult } from './ImportResult'
import { ImportReview } from './ImportReview'
import { CancelImport, runningDialog } from './RunningImport'
import { runImport, useWatchedImport } from './running'
import { columnOf, type ImportSelection, markedCount, nothing, selectionSent } from './selection'
import { useInspection } from './use-inspection'

/**
 * Required takes away any optional marks, so the state below must name a start value for each
 * option, and one added to the commit's type fails to compile until it has one.
 */
export type Options = Required<ProductImportOptions>
type Step = 'mapping' | 'review' | 'done'

/**
 * The order here gives the tabs their numbers. The tab of 'done' is always disabled: that step is
 * reached through a finished import.
 */
const steps: readonly [Step, string][] = [
  ['mapping', 'Relacionar colunas'],
  ['review', 'Conferir'],
  ['done', 'Resultado'],
]

/** A spreadsheet on its way into the catalog: what its columns mean, which rows enter, and what became of them. */
export function ProductImportWizard({
  inspection: first,
  onClose,
  onImported,
}: {
  /**
   * Taken up on the first render alone: another inspection passed to a mounted wizard changes
   * nothing.
   */
  inspection: ProductImportInspection
  onClose(): void
  /**
   * Awaited once the result step is set; not called when the import failed or ended with no dialog
   * watching.
   */
  onImported(): Promise<unknown>
}) {
  const [step, setStep] = useState<Step>('mapping')
  const [selection, setSelection] = useState<ImportSelection>(nothing)
  // An empty origin falls back to '0'. A change of groupVariants also makes useInspection check
  // the sheet again, as it is handed on below.
  const [options, setOptions] = useState<Options>({
    createCategories: true,
    groupVariants: true,
    matchByName: true,
    duplicates: 'update',
    lookupMissingImages: true,
    allowFiscalFallback: true,
    defaultNcm: first.fiscalDefaults.ncm,
    defaultOrigin: first.fiscalDefaults.origin || '0',
  })
  const [source, setSource] = useState(0)
  // The callback runs after another sheet or title row was read, not after a mere check. Marked
  // row numbers belong to the old reading and would point at other goods, so they are dropped.
  const sheet = useInspection(first, options.groupVariants, () => {
    setSelection(nothing)
    // Serves as the key of ImportReview: a new number mounts it afresh, without state from the old
    // sheet. The updater form counts right even when the callback comes from an older render.
    setSource(source => source + 1)
  })
  const { inspection, mapping } = sheet
  const { busy: importing, run } = useRun()
  const running = useWatchedImport()

  const marked = markedCount(selection, inspection.totalRows)
  // A running check is left out, so the mapping stays usable meanwhile; the import key looks at
  // sheet.checking by itself.
  const busy = !!importing || sheet.reading
  // Column 0 is a real column and -1 means none, hence a comparison and not a truth test.
  const named = columnOf(mapping, 'name') >= 0

  // When runImport fails it throws past the step change, so the review stays with its marks and
  // options.
  const importMarked = () =>
    run('import', async () => {
      const isSeen = await runImport(inspection.fileName, marked, {
        filePath: inspection.filePath,
        sheetName: inspection.sheetName,
        headerRow: inspection.headerRow,
        mapping,
        options,
        selection: selectionSent(selection),
      })
      if (!isSeen) return
      // Set before the wait, so the result shows while onImported is still at work.
      setStep('done')
      await onImported()
    })

  // A result ends this even if importing is still set while onImported is awaited.
  const goesOn = !!importing && !running?.result
  // Held between 0 and 100 for the label of the key: 104 becomes 100, and no run yet gives 0.
  const percent = Math.max(0, Math.min(100, running?.progress.percent ?? 0))
  return (
    <Modal
      {...runningDialog}
      onClose={sheet.reading ? () => {} : onClose}
      minimize={goesOn}
      closeLabel={goesOn ? 'Continuar em segundo plano' : undefined}
      onKeyDown={pressCorner}
      footer={
        step === 'mapping' ? (
          <>
            <Button disabled={busy} onClick={onClose}>
              Cancelar
            </Button>
            <NextStep
              shortcut="Ctrl+Enter"
              disabled={busy || !named}
              hint={!named && 'Diga qual coluna é o nome'}
              onClick={() => setStep('review')}
            >
              Revisar importação
            </NextStep>
          </>
        ) : step === 'review' ? (
          <>
            {importing ? (
              <CancelImport />
            ) : (
              <Button disabled={busy} onClick={() => setStep('mapping')}>
                Voltar e ajustar
              </Button>
            )}
            <NextStep
              shortcut="Ctrl+Enter"
              busy={importing && `${percent}% • Importando em segundo plano…`}
              disabled={busy || sheet.checking || !!sheet.error || !marked}
              onClick={importMarked}
            >
              {marked ? `Importar ${marked} produto(s) marcado(s)` : 'Marque os produtos para importar'}
            </NextStep>
          </>
        ) : (
          <NextStep shortcut="Ctrl+Enter" autoFocus onClick={onClose}>
            Concluir
          </NextStep>
        )
      }
    >
      <Head
        above="PLANILHA CONFIGURÁVEL"
        title={inspection.fileName}
        below="O Quorvo reconhece os nomes das colunas, mostra uma prévia e só importa depois da sua confirmação."
      >
        <b>{inspection.totalRows} linha(s)</b>
      </Head>
      <nav className="tabs" aria-label="Etapas da importação">
        {steps.map(([id, name], at) => (
          <button
            key={id}
            type="button"
            aria-current={id === step ? 'step' : undefined}
            disabled={busy || step === 'done' || id === 'done' || (id === 'review' && !named)}
            onClick={() => setStep(id)}
          >
            {at + 1} {name}
          </button>
        ))}
      </nav>
      {step === 'mapping' && <ImportMappingStep sheet={sheet} busy={busy} />}
      {step === 'review' && (
        <ImportReview
          key={source}
          sheet={sheet}
          busy={busy}
          selection={selection}
          onSelect={setSelection}
          options={options}
          onOptions={change => setOptions({ ...options, ...change })}
          progress={importing ? running?.progress : undefined}
        />
      )}
      {step === 'done' && running?.result && <ImportResult result={running.result} />}
    </Modal>
  )
}
