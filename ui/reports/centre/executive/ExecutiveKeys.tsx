/*
 * Offers the executive report as a PDF or for sharing, and a dialog to choose its sections. The
 * choice is kept here and handed to exportExecutiveReport on a press. That function sets exporting
 * in the store, which comes back to disable the keys and to relabel the one at work, so the ids of
 * those two keys must equal their channel names.
 */
import { FileText, ListChecks, MessageCircle } from 'lucide-react'
import { useState } from 'react'
import type { StudioOverview } from '../../../../common/reports/studio'
import { Button } from '../../../shell/kit/buttons/Button'
import { Keys } from '../../../shell/kit/buttons/Keys'
import { Check } from '../../../shell/kit/choices/Check'
import { Dialog } from '../../../shell/kit/dialogs/Dialog'
import { useReports } from '../../store'
import { type ExecutiveChannel, exportExecutiveReport } from './export'
import { executiveReport } from './payload'

/** Takes the whole of the business along, on paper. Without a choice all of its sections are in it. */
export function ExecutiveKeys() {
  const overview = useReports(state => state.overview)
  const exporting = useReports(state => state.exporting)
  // Kept above the dialog, so closing it loses nothing. The choice also outlives a change between
  // the centre's tabs, but not a visit to the library, which unmounts this component.
  const [sections, choose] = useState<string[]>()
  const [choosing, setChoosing] = useState(false)
  // Whatever value exporting has switches all the keys off, even one that belongs to neither of
  // these two channels.
  const off = !overview || !!exporting
  const busy = (channel: string, label: string) => (exporting === channel ? 'Gerando...' : label)
  return (
    <>
      <Keys
        label="Levar a central de inteligência"
        keys={[
          {
            id: 'reports:export-pdf',
            label: busy('reports:export-pdf', 'Baixar PDF'),
            icon: FileText,
            disabled: off,
          },
          {
            id: 'reports:share-whatsapp',
            label: busy('reports:share-whatsapp', 'Compartilhar'),
            icon: MessageCircle,
            disabled: off,
          },
          { id: 'choose', label: 'Detalhes', title: 'Escolher detalhes do PDF', icon: ListChecks, disabled: off },
        ]}
        onPress={id => (id === 'choose' ? setChoosing(true) : exportExecutiveReport(id as ExecutiveChannel, sections))}
      />
      {choosing && overview && (
        <SectionsDialog of={overview} sections={sections} onChoose={choose} onClose={() => setChoosing(false)} />
      )}
    </>
  )
}

/**
 * Each tick takes effect at once through onChoose. The button at the bottom only closes the
 * dialog, so there is nothing to cancel.
 */
function SectionsDialog({
  of: overview,
  sections,
  onChoose,
  onClose,
}: {
  of: StudioOverview
  /** Undefined: all of them, those that another period brings as well. */
  sections: string[] | undefined
  onChoose(sections: string[] | undefined): void
  onClose(): void
}) {
  // The titles come from a report built just for them, so the dialog offers exactly the sections
  // this overview brings. Table orders and sellers' goals are missing here whenever they are
  // missing there.
  const titles = executiveReport(overview, undefined, '').sections!.map(({ title }) => title)
  const chosen = sections ?? titles
  return (
    <Dialog
      title="Escolher detalhes do PDF"
      onClose={onClose}
      actions={
        <Button look="primary" onClick={onClose}>
          Pronto
        </Button>
      }
    >
      <p className="quiet">
        O resumo e os produtos principais ficam no documento. Selecione os detalhamentos desejados.
      </p>
      <div className="tags">
        <Button onClick={() => onChoose(undefined)}>Todos</Button>
        <Button onClick={() => onChoose([])}>Só resumo</Button>
      </div>
      <div>
        {titles.map(title => (
          <Check
            key={title}
            checked={chosen.includes(title)}
            onChange={on => onChoose(on ? [...chosen, title] : chosen.filter(other => other !== title))}
          >
            {title}
          </Check>
        ))}
      </div>
    </Dialog>
  )
}
