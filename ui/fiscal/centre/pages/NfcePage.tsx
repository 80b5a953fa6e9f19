import type { FiscalEnvironment } from '../../../../common/fiscal/mode'
import { isRecord } from '../../../../common/json'
import { digitsOf } from '../../../../common/text'
import { Remark } from '../../../settings/form/Remark'
import { Button } from '../../../shell/kit/buttons/Button'
import { OnOff } from '../../../shell/kit/choices/OnOff'
import { Setting } from '../../../shell/kit/choices/Setting'
import { typedAnew } from '../../../shell/kit/fields/PinInput495'
import { Head } from '../../../shell/kit/figures/Head'
import { Tag } from '../../../shell/kit/figures/Tag'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useCentre } from '../centre'
import { digits, TextField } from '../form/fields'

/** The number of a note or a series: none is below 1, and beside the one that stood there another would be a third. */
const counted = {
  inputMode: 'numeric' as const,
  clean: (typed: string) => digitsOf(typed).replace(/^0+/, ''),
  onMouseDown: typedAnew.onMouseDown,
}

export function NfcePage() {
  const { production } = useCentre()
  return (
    <>
      {production && (
        <Notice type="warning">
          <b>Ambiente de produção</b> Notas reais serão autorizadas. Confirme credenciamento, tributação, numeração e
          CSC de produção.
        </Notice>
      )}
      <div className="settings">
        <Setting
          wide
          locked
          title="NFC-e modelo 65 habilitada"
          hint="Ative somente quando este estabelecimento estiver credenciado no ambiente que será usado."
        >
          <OnOff on disabled onChange={() => {}} />
        </Setting>
      </div>
      <div className="fields">
        <TextField name="nfceSeries" label="Série NFC-e" usually="1" {...counted} maxLength={3} />
        <TextField name="nfceNumber" label="Próxima NFC-e" usually="1" {...counted} maxLength={9} />
      </div>
      {blocks.map(block => (
        <Credential key={block.environment} {...block} />
      ))}
      <Remark title="Não misture código e identificador CSC">
        Homologação e produção têm credenciais próprias. Em cada ambiente, copie o código e o identificador da mesma
        linha exibida pela SEFAZ. Os números 000001 e 000002 identificam credenciais; eles não representam os ambientes.
      </Remark>
      <section>
        <Head
          above="COMPORTAMENTO NO CAIXA"
          title="A emissão segue o modo do caixa"
          below="O CPF/CNPJ é opcional na NFC-e quando permitido pela SEFAZ. Novas emissões usam somente o modelo 65."
        />
        <Remark title="Treinamento: comprovante não fiscal. Produção: nota fiscal.">
          Em Produção, toda venda de mercadorias solicita NFC-e. No caixa, escolha somente se deseja incluir CPF/CNPJ. A
          fila preserva a nota quando a conexão cai.
        </Remark>
      </section>
    </>
  )
}

type Block = {
  environment: FiscalEnvironment
  suffix: 'Homologation' | 'Production'
  name: string
  title: string
  below: string
  codeHint: string
  codeExample: string
  idHint: string
  saves: string
}

const blocks: Block[] = [
  {
    environment: 'homologation',
    suffix: 'Homologation',
    name: 'homologação',
    title: 'Homologação — testes sem valor fiscal',
    below: 'Use o CSC criado/credenciado no ambiente de homologação.',
    codeHint: 'Não use automaticamente o CSC de produção.',
    codeExample: 'Código de segurança do ambiente de testes',
    idHint: 'Use o identificador da mesma linha do código CSC de homologação. Não escolha 1 ou 2 por padrão.',
    saves: 'Salva somente este CSC, sem exigir CEP, certificado ou troca do ambiente do caixa.',
  },
  {
    environment: 'production',
    suffix: 'Production',
    name: 'produção',
    title: 'Produção — notas com validade jurídica',
    below: 'Use o CSC ativo no portal de produção da SEFAZ.',
    codeHint: 'Código exibido no portal de produção.',
    codeExample: 'Código de segurança de produção',
    idHint:
      'Use o identificador da mesma linha do código CSC de produção. Código da linha 000001 usa ID 000001; código da linha 000002 usa ID 000002.',
    saves: 'Salva somente este CSC, sem mexer na homologação nem no modo atual do caixa.',
  },
]

/** The code and its identifier of one environment: stored, replaced and removed by themselves. */
function Credential({ environment, suffix, name, title, below, ...texts }: Block) {
  const { form, busy, load } = useCentre()
  const judgeAnew = (saved: unknown) => isRecord(saved) && load.refresh(saved)
  const configured = form.config[`csc${suffix}Configured`] === true
  return (
    <section>
      <Head title={title} below={below}>
        <span className="fiscal-state">
          <Tag type={configured ? 'success' : 'warning'}>{configured ? 'Configurado' : 'Pendente'}</Tag>
          {configured && (
            <Button look="ghost" disabled={!!busy} onClick={async () => judgeAnew(await form.removeCsc(environment))}>
              Remover
            </Button>
          )}
        </span>
      </Head>
      <div className="fields">
        <TextField
          name={`csc${suffix}`}
          label={`CSC de ${name}`}
          type="password"
          autoComplete="new-password"
          hint={configured ? 'Protegido no servidor. Deixe vazio para manter.' : texts.codeHint}
          placeholder={configured ? '•••••••• — deixe vazio para manter' : texts.codeExample}
        />
        <TextField
          name={`cscId${suffix}`}
          label={`ID CSC de ${name}`}
          {...digits(6)}
          hint={texts.idHint}
          placeholder="Ex.: 000001"
        />
      </div>
      <div className="more">
        <Button
          busy={busy === `csc-${environment}` && 'Salvando...'}
          disabled={!!busy}
          onClick={async () => judgeAnew(await form.saveCsc(environment))}
        >
          Salvar CSC de {name}
        </Button>
        <small className="quiet">{texts.saves}</small>
      </div>
    </section>
  )
}
