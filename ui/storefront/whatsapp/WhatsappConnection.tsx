import { useRef } from 'react'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { useListKeys } from '../../shell/kit/lists/use-list-keys'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { useCompanyNumber } from './CompanyWhatsapp'
import { standingOf } from './status'

/** The number in whose name the company's messages go. */
export function WhatsappConnection() {
  const { integrations, company, code, busy, act } = useCompanyNumber()
  const portal = useRun()
  const corner = useRef<HTMLButtonElement>(null)
  useListKeys({ next: corner })
  const { connected, text, badge, action, actionLabel, pending } = standingOf(integrations, company)
  const openPortal = () =>
    portal.run('integrations', async () => {
      await rendererApi.invoke('account:open-portal-integrations')
      notify('Configuração segura aberta no Portal do Cliente')
    })
  return (
    <>
      <div className="work">
        <Head level={1} above="ATENDIMENTO DA SUA EMPRESA" title="WhatsApp automático da empresa" below={text}>
          <Tag type={badge.type}>{badge.label}</Tag>
        </Head>
        <dl className="bill">
          <div>
            <dt>Seu WhatsApp conectado</dt>
            <dd>Use o WhatsApp da empresa para os avisos e lembretes que você ativar.</dd>
          </div>
          <div>
            <dt>Envios da empresa</dt>
            <dd>
              {pending === undefined
                ? 'Acompanhe os avisos da sua empresa.'
                : `${pending} mensagem(ns) aguardando envio.`}
            </dd>
          </div>
        </dl>
        {code && !connected && (
          <section className="store-code">
            <Head
              title="Escaneie pelo WhatsApp da empresa"
              below="WhatsApp → Aparelhos conectados → Conectar aparelho"
            />
            <img src={code} alt="QR Code para conectar o WhatsApp da empresa" />
            <Button disabled={!!busy} onClick={() => act('refresh')}>
              Já escaneei, verificar conexão
            </Button>
          </section>
        )}
      </div>
      <footer>
        <Button busy={portal.busy && 'Abrindo Portal...'} onClick={openPortal}>
          Configurações e mensagens
        </Button>
        <NextStep ref={corner} shortcut="Ctrl+Enter" busy={busy && 'Aguarde...'} onClick={() => act(action)}>
          {actionLabel}
        </NextStep>
      </footer>
    </>
  )
}
