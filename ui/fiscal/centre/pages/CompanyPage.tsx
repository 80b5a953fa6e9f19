import { useState } from 'react'
import { Remark } from '../../../settings/form/Remark'
import { useCentre } from '../centre'
import { digits, FieldLine, SelectField, SelectInput, TextField } from '../form/fields'
import { activities, presences, regimes, sources } from './options'

export const CompanyPage = () => (
  <>
    <div className="fields">
      <SelectField
        name="preferredDocumentType"
        label="Documento fiscal preferencial"
        options={[['nfce', 'NFC-e modelo 65 • principal']]}
      />
      <Environment />
      <TextField required name="state" label="UF" maxLength={2} clean={typed => typed.toUpperCase()} />
      <SelectField name="crt" label="Regime tributário" options={regimes} usually="1" />
      <SelectField name="businessActivity" label="Atividade da empresa" options={activities} />
      <SelectField name="defaultMerchandiseSource" label="Origem padrão das mercadorias" options={sources} />
      <TextField
        name="operationNature"
        label="Natureza da operação"
        hint="Opcional; o sistema gera conforme a operação quando vazio"
        placeholder="Ex.: Venda de mercadoria"
      />
      <SelectField name="presenceIndicator" label="Presença do comprador" options={presences} usually="1" />
    </div>
    <div className="fields">
      <TextField full required name="legalName" label="Razão social" />
      <TextField name="tradeName" label="Nome fantasia" />
      <TextField required name="document" label="CNPJ" data-document />
      <TextField name="stateRegistration" label="Inscrição estadual" />
      <TextField name="municipalRegistration" label="Inscrição municipal" placeholder="Opcional" />
      <TextField required name="cityCode" label="Código do município IBGE" inputMode="numeric" />
      <TextField required name="city" label="Município" />
      <TextField full required name="address" label="Logradouro" />
      <TextField required name="number" label="Número" />
      <TextField required name="neighborhood" label="Bairro" />
      <TextField
        required
        name="zipCode"
        label="CEP"
        {...digits(8)}
        pattern="[0-9]{8}"
        hint="Digite exatamente os 8 dígitos. O sistema não adiciona zero automaticamente."
        placeholder="Ex.: 89202000"
      />
    </div>
    <Remark title="Somente NFC-e modelo 65:">
      novas emissões usam NFC-e. As NF-e anteriores continuam no histórico para consulta e cancelamento.
    </Remark>
    <Remark title="Perfil fiscal inteligente:">
      o sistema escolhe CFOP interno ou interestadual e diferencia fabricação própria de revenda. A emissão fica
      limitada à NFC-e modelo 65.
    </Remark>
  </>
)

/** No part of the form: it switches this computer at once. */
function Environment() {
  const { mode, production } = useCentre()
  const [wanted, setWanted] = useState<string | null>(null)
  return (
    <FieldLine label="Ambiente">
      <SelectInput
        value={wanted ?? (production ? 'production' : 'homologation')}
        options={[
          ['homologation', 'Homologação'],
          ['production', 'Produção'],
        ]}
        disabled={mode.busy || !mode.canManage || mode.state?.canEdit === false}
        onValue={async environment => {
          setWanted(environment)
          await mode.change(environment === 'homologation')
          setWanted(null)
        }}
      />
    </FieldLine>
  )
}
