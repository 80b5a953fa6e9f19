/*
 * Draws four buttons from the status and form that the centre shares, each with a value, a hint
 * and a look, and opens a page of the centre when one is pressed. The figures are first built as
 * plain data; known then decides for each whether it may be shown or load.unanswered stands in its
 * place. Nothing is requested or stored here, so the figures change when the component renders
 * again.
 */
import { firstFilled } from '../../../../common/fiscal/credentials'
import { isTruthySetting } from '../../../../common/fiscal/mode'
import { recordOf } from '../../../../common/json'
import type { NoticeType } from '../../../shell/kit/notices/Notice'
import { formatDate } from '../../../shell/words/dates'
import { useCentre } from '../centre'
import { activeInfrastructure, certificateOf } from '../load/status'
import type { CentreView } from '../views'

/**
 * The look becomes the button's class, with undefined for the normal state; opens is both the page
 * to show and the key by which known judges the figure.
 */
type Health = { name: string; opens: CentreView; look: NoticeType | undefined; value: string; hint: string }

/** Emitter, certificate, tax office and environment; each leads to where it is set up. */
export function HealthFigures() {
  const { form, load, mode, production, open } = useCentre()
  const { status } = load
  const checks = recordOf(status.checks)
  // Undefined unless the server is in use, so its mere presence picks the wording further down.
  const infrastructure = activeInfrastructure(status)
  const external = isTruthySetting(recordOf(status.provider).usingWebhook)
  // Takes the time of this render, from which the days left are counted if the cloud states none.
  const certificate = certificateOf(status, form.config, Date.now())
  const { expiry, daysLeft } = certificate
  const sefaz = recordOf(status.sefaz)
  // This mark alone sets the look of the first figure, even where a webhook or the VPS supplies
  // its words.
  const engine = isTruthySetting(checks.composer)

  // In each chain the first filled text wins, so a webhook goes before the VPS and the VPS before
  // the plain emitter. With a positive sefaz check, no message and cStat 107, the hint reads
  // "cStat 107".
  const figures: Health[] = [
    {
      name: 'Motor / infraestrutura',
      opens: 'provider',
      look: engine ? undefined : 'error',
      value:
        (external && 'Webhook externo') ||
        (infrastructure && 'NFePHP + VPS fiscal') ||
        (engine ? 'NFePHP no Cloud' : 'Motor pendente'),
      hint:
        (external && 'Fallback HTTPS protegido') ||
        (infrastructure && `${firstFilled(infrastructure, 'host') || 'VPS dedicada'} • rota fiscal gerenciada`) ||
        'VPS preparada; Cloud local até a ativação',
    },
    {
      name: 'Certificado A1',
      opens: 'certificate',
      look: certificate.confirmed ? undefined : 'error',
      value: certificate.text,
      hint: expiry
        ? `Vence ${formatDate(expiry)}${daysLeft === undefined ? '' : ` • ${daysLeft} dia(s) restante(s)`}`
        : 'PFX/P12 e senha necessários',
    },
    {
      name: 'Conexão SEFAZ',
      opens: 'diagnostic',
      look: isTruthySetting(checks.sefaz) ? undefined : 'warning',
      value: isTruthySetting(checks.sefaz) ? 'Serviço respondendo' : 'Teste necessário',
      hint:
        firstFilled(sefaz, 'message', 'xMotivo') ||
        (isTruthySetting(checks.sefaz) && sefaz.cStat ? `cStat ${sefaz.cStat}` : 'Execute o teste de conexão'),
    },
    {
      name: 'Ambiente atual',
      opens: 'company',
      look: production ? 'warning' : undefined,
      value: production ? 'Produção' : 'Homologação',
      hint:
        (mode.state?.override && 'Escolha local deste computador') ||
        (production ? 'Emissão real seguindo o Host' : 'Testes sem valor fiscal seguindo o Host'),
    },
  ]
  // The cloud alone knows these; the certificate may have been read here.
  const known = (view: CentreView) =>
    !load.unanswered || view === 'company' || (view === 'certificate' && certificate.text !== '')
  // Look and hint are withheld along with the value, or a figure still waiting for the cloud would
  // already be marked as an error. A certificate read on this computer has a text and is shown
  // even before the cloud answers.
  return (
    <div className="figures fiscal-health">
      {figures.map(({ name, opens, look, value, hint }) => (
        <button key={name} type="button" className={known(opens) ? look : undefined} onClick={() => open(opens)}>
          <small>{name}</small>
          <b>{known(opens) ? value : load.unanswered}</b>
          <small>{known(opens) && hint}</small>
        </button>
      ))}
    </div>
  )
}
