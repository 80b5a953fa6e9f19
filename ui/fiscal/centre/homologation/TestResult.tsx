import { ChevronDown, CircleAlert, CircleCheck } from 'lucide-react'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { formatDate } from '../../../shell/words/dates'
import { onShopClock } from '../../../shell/words/shop-clock'
import type { FiscalTestResult } from './result'

const moment = (text = '') => (Number.isNaN(Date.parse(text)) ? '' : onShopClock(text).toLocaleString('pt-BR'))

export function TestResult({ result }: { result: FiscalTestResult }) {
  const { ok, cStat, helpUrl, technicalError } = result
  const elapsed = Number(result.responseTimeMs)
  const until = result.certificateValidUntil
  const facts: [name: string, value: string | undefined | false][] = [
    ['UF', result.uf],
    ['Ambiente', result.environment && (result.environment === 'production' ? 'Produção' : 'Homologação')],
    ['Serviço', result.service],
    ['cStat', cStat],
    ['Horário', moment(result.queriedAt)],
    ['Tempo de resposta', !!result.responseTimeMs && Number.isFinite(elapsed) && `${elapsed} ms`],
    ['Validade do certificado', until && formatDate(until)],
  ]

  async function openHelp() {
    try {
      await rendererApi.invoke('external:open', { url: helpUrl })
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    }
  }

  return (
    <section>
      <div className={ok ? 'notice success' : 'notice error'} role={ok ? 'status' : 'alert'}>
        <Icon of={ok ? CircleCheck : CircleAlert} />
        <p>
          <b>{ok ? 'Teste concluído' : 'Falha no teste fiscal'}</b>{' '}
          {result.xMotivo || result.message || result.error || 'Sem mensagem retornada'}
        </p>
      </div>
      <div className="figures fiscal-facts">
        {facts.map(([name, value]) => (
          <Figure key={name} name={name}>
            {value || '—'}
          </Figure>
        ))}
      </div>
      {cStat === '245' && (
        <>
          <Notice type="warning">
            <b>A comunicação do sistema está funcionando</b>{' '}
            {result.requiredAction ||
              'A SEFAZ recebeu e processou o lote. Falta credenciar este CNPJ/estabelecimento para NFC-e no ambiente de homologação.'}{' '}
            Não repita o teste até o credenciamento aparecer na SEFAZ; trocar CSC, certificado ou VPS não remove a
            rejeição 245.
          </Notice>
          {helpUrl && <Button onClick={openHelp}>Abrir SEFAZ-SP</Button>}
        </>
      )}
      {technicalError && (
        <details>
          <summary>
            Erro técnico completo
            <Icon of={ChevronDown} />
          </summary>
          <pre className="fiscal-technical">{technicalError}</pre>
        </details>
      )}
    </section>
  )
}
