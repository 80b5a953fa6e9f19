/*
 * Draws the navigation of the fiscal centre: the daily views, the set-up pages with a line on the
 * state of each, and a foot that tells how the last load went and starts another. All of it is
 * read from the shared centre state; only the current view comes in as a prop, to mark its entry.
 * Pressing an entry calls the centre's open, which changes that view.
 */
import { RefreshCw } from 'lucide-react'
import { firstFilled } from '../../../common/fiscal/credentials'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { useCentre } from './centre'
import { certificateOf } from './load/status'
import { type CentreView, otherViews, type SetUpView, setUpViews } from './views'

/** Everything that the centre has, and at its foot how fresh it is. */
export function Index({ view }: { view: CentreView }) {
  const { open, load } = useCentre()
  const states = usePageStates()

  // Purchases have no entry here, so while they are open "documents" is marked as the current
  // page: view 'purchases' compares as 'documents', any other view as itself.
  const other = (id: keyof typeof otherViews, small: string) => (
    <MenuEntry
      icon={otherViews[id].Icon}
      small={small}
      aria-current={id === (view === 'purchases' ? 'documents' : view) ? 'page' : undefined}
      onClick={() => open(id)}
    >
      {otherViews[id].label}
    </MenuEntry>
  )
  // At the foot, loading comes first in the headline but an error first in the small line. So if
  // an error is still held while a new load runs, its text stays readable below the words that say
  // it is updating.
  return (
    <nav className="index" aria-label="Central Fiscal">
      <div className="menu">
        {other('overview', 'Modo, certificado e SEFAZ')}
        {other('queue', 'Notas de vendas já concluídas')}
        {other('documents', 'Consulta, XML e contador')}
      </div>
      <section className="menu" aria-label="Etapas da configuração fiscal">
        {(Object.keys(setUpViews) as SetUpView[]).map(id => (
          <MenuEntry
            key={id}
            icon={setUpViews[id].Icon}
            small={states[id]}
            aria-current={id === view ? 'page' : undefined}
            onClick={() => open(id)}
          >
            {setUpViews[id].label}
          </MenuEntry>
        ))}
      </section>
      <div className="fiscal-news" role="status" data-failed={load.error ? true : undefined}>
        <p className="two">
          <b>
            {load.loading
              ? 'Atualizando informações da empresa…'
              : load.error
                ? 'Algumas informações não puderam ser atualizadas.'
                : 'Central atualizada'}
          </b>
          <small>
            {load.error ||
              (load.loading
                ? 'A configuração salva já está disponível para consulta.'
                : 'Emissão e pagamento dependem da confirmação dos serviços responsáveis.')}
          </small>
        </p>
        <IconButton
          icon={RefreshCw}
          label="Atualizar central"
          aria-busy={load.loading || undefined}
          disabled={load.loading}
          onClick={load.load}
        />
      </div>
    </nav>
  )
}

/** One line about each page: what is set up there, so that one sees where to go on. */
function usePageStates(): Record<SetUpView, string> {
  const { form, load, production } = useCentre()
  const { config } = form
  // The codes of the two environments are kept apart, and only those of the one in use count.
  // Changing from homologation to production can therefore turn "configurado" into "pendente" with
  // nothing else changed. Only an exact true counts as configured; a value not known yet reads as
  // pending.
  const codes = production ? config.cscProductionConfigured : config.cscHomologationConfigured
  // Some lines are fixed descriptions, others follow the state and have something to fall back on.
  // A score of 0 is an answer and shows as 0%; only an undefined one gives the general words. The
  // certificate is judged against the clock at each render.
  return {
    company: firstFilled(config, 'legalName', 'tradeName') || 'Dados do emissor',
    certificate: certificateOf(load.status, config, Date.now()).text || load.unanswered,
    nfce: `CSC de ${production ? 'produção' : 'homologação'} ${codes === true ? 'configurado' : 'pendente'}`,
    tax: 'NCM, CFOP, ICMS e IBS/CBS',
    technical: 'Desenvolvedor do sistema',
    provider: 'Emissor principal e reserva',
    coverage: load.readiness.score === undefined ? 'Prontidão da empresa' : `Prontidão: ${load.readiness.score}%`,
    diagnostic: 'Teste da SEFAZ e da NFC-e',
  }
}
