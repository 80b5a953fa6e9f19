/*
 * Shows how many records each cleanup would touch and opens a dialog for the chosen one. The
 * period is held here: it goes into the preview request, whose counts feed both the rows and the
 * dialog, and the dialog hands a changed period back through onPeriod. Nothing is deleted by the
 * panel itself; it reacts once the dialog reports that it is done.
 */
import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { firePageEvent } from '../../shell/page-events'
import { useRequest } from '../../shell/request'
import { type CleanupChoice, choices, noCounts } from './actions'
import { CleanupDialog } from './CleanupDialog'

const many = new Intl.NumberFormat('pt-BR')

/** Wipes a part of the company's data. Nothing here is done by one press. */
export function DataCleanupPanel() {
  const [period, setPeriod] = useState({ startDate: '', endDate: '' })
  // The period is the request's input, so salesInPeriod belongs to the dates held above, while the
  // dialog and the rows read the same answer.
  const counted = useRequest('data:cleanup-preview', period)
  const [open, setOpen] = useState<CleanupChoice | null>(null)
  // Without an answer the counts are zeros, so that choice.count has numbers to work with from the
  // first render on.
  const counts = counted.data ?? noCounts

  function configure(choice: CleanupChoice) {
    // These dates come from the preview's answer, not from the period state. Because || also
    // passes over an empty string, a firstSaleDate of '' gives way to startDate. With no answer
    // yet, both ends of the period become ''.
    const { firstSaleDate = '', lastSaleDate = '', startDate = '', endDate = '' } = counted.data ?? {}
    // Without a sale there is no first day: today stands in both fields.
    if (choice.action === 'sales_period' || choice.action === 'selected_data')
      setPeriod({ startDate: firstSaleDate || startDate, endDate: lastSaleDate || endDate })
    setOpen(choice)
  }

  return (
    <section className="settings">
      <div className="wide">
        <Head
          title="Dados e limpeza protegida"
          below="Apague tudo ou escolha exatamente os grupos que deseja remover, sempre com restauração automática e proteção por PIN."
        >
          <Button icon={RefreshCw} busy={counted.busy} onClick={counted.reload}>
            Atualizar contagens
          </Button>
        </Head>
        <Notice type="warning">
          <b>Proteção em quatro etapas</b> O caixa precisa estar realmente fechado. O sistema informa qualquer sessão
          ainda aberta, confere o PIN administrativo, exige uma frase exata e cria um ponto de restauração antes de
          apagar.
        </Notice>
        <Notice of={counted} />
      </div>
      {choices.map(choice => (
        <div key={choice.action} className="setting wide">
          <span className="two">
            <small>{choice.caption}</small>
            {choice.title}
            <small>{choice.text}</small>
          </span>
          <span className="check">
            <small>{counted.busy ? '…' : many.format(choice.count(counts))}&nbsp;registro(s)&nbsp;agora</small>
            <Button
              danger={choice.action === 'all_data'}
              aria-label={`Configurar: ${choice.title}`}
              onClick={() => configure(choice)}
            >
              Configurar
            </Button>
          </span>
        </div>
      ))}
      {open && (
        <CleanupDialog
          choice={open}
          counts={counts}
          period={period}
          onPeriod={setPeriod}
          onClose={() => setOpen(null)}
          onDone={detail => {
            setOpen(null)
            // The counts on screen still include what was just removed, so they are asked for
            // again.
            counted.reload()
            notify(`${detail || 'Limpeza concluída.'} Um ponto de restauração local foi criado antes da operação.`)
            firePageEvent('quorvo:data-changed')
          }}
        />
      )}
    </section>
  )
}
