import { firstFilled } from '../../../../common/fiscal/credentials'
import { isTruthySetting } from '../../../../common/fiscal/mode'
import { Remark } from '../../../settings/form/Remark'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useCentre } from '../centre'
import { SelectField, SwitchField, TextField } from '../form/fields'
import { activeInfrastructure } from '../load/status'
import { engines } from './options'

export function ProviderPage() {
  const { form, load } = useCentre()
  const infrastructure = activeInfrastructure(load.status)
  const withToken = isTruthySetting(form.config.fallbackWebhookTokenConfigured)
  return (
    <>
      {infrastructure ? (
        <Notice type="success">
          <b>VPS fiscal ativa</b> As chamadas SOAP/SEFAZ estão saindo por{' '}
          {firstFilled(infrastructure, 'host') || 'servidor fiscal dedicado'}. O PDV continua falando somente com o
          Cloud e não recebe o segredo da VPS.
        </Notice>
      ) : (
        <Remark title="VPS fiscal preparada para ativação">
          Enquanto a VPS não for instalada e habilitada no servidor, o Cloud mantém o transporte fiscal local. A troca
          para a VPS não exige trocar a URL do PDV.
        </Remark>
      )}
      <div className="fields">
        <SelectField full name="providerMode" label="Motor de emissão" options={engines} usually="nfephp" />
      </div>
      <div className="settings">
        <SwitchField
          name="fallbackEnabled"
          title="Usar fallback quando o NFePHP ou o servidor falhar"
          hint="O sistema tenta o motor principal e, somente em erro, encaminha a mesma solicitação ao endpoint HTTPS configurado."
        />
      </div>
      <div className="fields">
        <TextField
          full
          name="fallbackWebhookUrl"
          label="URL HTTPS do webhook fiscal"
          type="url"
          placeholder="https://emissor.exemplo.com.br/api/emitir"
        />
        <TextField
          full
          name="fallbackWebhookToken"
          label="Token de acesso"
          type="password"
          autoComplete="new-password"
          hint={
            withToken
              ? 'Token já protegido no servidor. Deixe vazio para manter o atual.'
              : 'Opcional; será armazenado protegido no servidor.'
          }
          placeholder={withToken ? '•••••••• (manter atual)' : 'Bearer token do emissor'}
        />
      </div>
      <Remark title="Regra obrigatória do caixa">
        A NFC-e pode ser emitida para consumidor final sem CPF quando permitido pela SEFAZ. Quando o cliente pedir,
        marque “Sim” e informe um CPF/CNPJ válido.
      </Remark>
      <Remark title="Fallback externo é separado da VPS fiscal">
        A infraestrutura VPS gerenciada é configurada somente no servidor e usa HTTPS + assinatura HMAC. Este webhook
        continua disponível apenas como integração avançada opcional por empresa; não contém nem substitui o segredo
        global da VPS.
      </Remark>
    </>
  )
}
