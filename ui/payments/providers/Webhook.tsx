import { Copy } from 'lucide-react'
import { useEffect, useState } from 'react'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { Tag } from '../../shell/kit/figures/Tag'
import { notify } from '../../shell/kit/notices/notify'

/** Where the provider reports what was paid: the company pastes it into its account there. */
export function Webhook({ provider, address }: { provider: string; address: string }) {
  const [copied, setCopied] = useState(false)
  useEffect(() => {
    if (!copied) return
    const timer = setTimeout(() => setCopied(false), 1800)
    return () => clearTimeout(timer)
  }, [copied])

  async function copy() {
    try {
      await rendererApi.invoke('clipboard:write', { text: address })
      setCopied(true)
      notify(`Webhook ${provider} copiado.`)
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível copiar o webhook.'), 'error')
    }
  }

  return (
    <section className="payment-webhook">
      <div className="two">
        <small>RETORNO INDIVIDUAL DO CLIENTE</small>
        <span>
          <b>Webhook {provider}</b>{' '}
          <Tag type={address ? 'success' : undefined}>{address ? 'Pronto' : 'Aguardando Cloud'}</Tag>
        </span>
        <span className="address">
          {address || 'Salve e teste esta integração para o Cloud gerar o endereço exclusivo desta empresa.'}
        </span>
        <small>
          {address
            ? 'Cole este endereço no painel do provedor. Ele identifica somente esta empresa e não expõe a senha do PDV.'
            : 'O botão será liberado somente quando o endereço HTTPS real for devolvido pelo servidor.'}
        </small>
      </div>
      <Button icon={Copy} disabled={!address} onClick={copy}>
        {copied ? 'Link copiado' : 'Copiar webhook'}
      </Button>
    </section>
  )
}
