import { isTruthySetting } from '../../../../common/fiscal/mode'
import { brazilianStates } from '../../../../common/fiscal/states'
import { Remark } from '../../../settings/form/Remark'
import { Button } from '../../../shell/kit/buttons/Button'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { Head } from '../../../shell/kit/figures/Head'
import { Line } from '../../../shell/kit/figures/Line'
import { Tag } from '../../../shell/kit/figures/Tag'
import { Notice } from '../../../shell/kit/notices/Notice'
import { fiscalRequirements484 } from '../../requirements'
import { useCentre } from '../centre'
import { errorsOf, isFiscalReady } from '../load/status'
import { HealthFigures } from './HealthFigures'

/** Where the company stands with its notes, and what is missing. */
export function Overview() {
  const { form, load, mode, production, open } = useCentre()
  const { status } = load
  const realNotesNeed = fiscalRequirements484({ ...mode.state, trainingMode: false }, form.config, status)
  const missing = realNotesNeed.filter(({ ready }) => !ready).map(({ key }) => key)
  const ready = isFiscalReady(status) && !(production && missing.length)
  const errors = errorsOf(status)
  const managed = isTruthySetting(form.config.centralizedReadOnly) || isTruthySetting(form.config.centralized)

  /** Refused for want of something, it leads to the page where that is set up. */
  async function toProduction() {
    if (await mode.change(false)) return
    if (missing.length) open(missing.includes('certificate') ? 'certificate' : 'nfce')
  }

  return (
    <>
      <div className="work">
        <Head
          level={1}
          above="FISCAL NACIONAL"
          title="Sua central de notas fiscais"
          below="Novas emissões usam somente NFC-e modelo 65. O NCM válido do produto tem prioridade. Vazio, zeros ou formato inválido usam o NCM padrão desta Central."
        >
          {status.localSnapshot ? (
            <Tag>{load.loading ? 'CONFERINDO CONFIGURAÇÃO' : 'SEM RESPOSTA DO CLOUD'}</Tag>
          ) : (
            <Tag type={ready ? 'success' : 'warning'}>
              {!ready ? 'CONFIGURAÇÃO PENDENTE' : production ? 'PRODUÇÃO PRONTA' : 'HOMOLOGAÇÃO PRONTA'}
            </Tag>
          )}
        </Head>
        {managed && (
          <Notice>
            <b>Central Fiscal sincronizada pelo computador Host</b> Certificado A1, CSC, séries e tributação vêm do
            Host. Aqui esses dados são somente leitura; o administrador ainda escolhe o modo fiscal próprio deste
            computador.
          </Notice>
        )}
        {errors.length > 0 && (
          <section>
            <Head
              title="Correções necessárias"
              below="O diagnóstico só fica concluído quando todos os impedimentos forem resolvidos."
            />
            {errors.map(error => (
              <Notice key={error} type="warning">
                {error}
              </Notice>
            ))}
          </section>
        )}
        <HealthFigures />
        <ModeOfThisComputer />
        <Remark title="Peça ajuda ao seu contador para configurar — muito importante">
          Antes de emitir em produção, confirme com seu contador CRT, inscrição estadual, CFOP dentro e fora do estado,
          NCM, CEST, CST/CSOSN, alíquotas, CSC da NFC-e e regras de serviço do município. O sistema atende as 27 UFs,
          mas cada empresa precisa usar os dados fiscais corretos da própria operação.{' '}
          {brazilianStates.map(([uf]) => uf).join(' • ')}
        </Remark>
      </div>
      {!production && mode.canManage && mode.state?.canEdit && (
        <footer>
          <p className="two">
            <strong>Treinamento não fiscal</strong>
            <small className="quiet">Em produção, cada venda de mercadorias solicita a sua NFC-e.</small>
          </p>
          <NextStep busy={mode.busy} onClick={toProduction}>
            Mudar este computador para Produção
          </NextStep>
        </footer>
      )}
    </>
  )
}

/** What the computer does with its sales, and what real documents need. To production leads the corner. */
function ModeOfThisComputer() {
  const { mode, production, form, load } = useCentre()
  if (!mode.state) return null
  const maySwitch = mode.canManage && mode.state.canEdit
  return (
    <section>
      <Head
        above="MODO FISCAL • ESTE COMPUTADOR"
        title={production ? 'Produção fiscal' : 'Treinamento não fiscal'}
        below={
          production
            ? 'Modo de produção selecionado. Confira o certificado, o CSC de produção e o diagnóstico antes de emitir; notas pendentes permanecem na fila fiscal.'
            : 'As vendas deste caixa geram comprovante não fiscal e não são enviadas à SEFAZ. Testes de homologação são feitos separadamente na Central Fiscal.'
        }
      >
        {maySwitch ? (
          production && (
            <Button busy={mode.busy} onClick={() => mode.change(true)}>
              Ativar Treinamento neste computador
            </Button>
          )
        ) : (
          <Tag>
            {mode.state.hostConfigurationReady
              ? 'Protegido pela administração'
              : 'Conclua 100% da configuração no Host'}
          </Tag>
        )}
      </Head>
      <dl className="bill">
        {fiscalRequirements484(mode.state, form.config, load.status).map(({ key, label, ready, description }) => (
          <Line key={key} name={label}>
            {ready && production ? 'Configurado' : description}
          </Line>
        ))}
        <Line name={maySwitch ? 'CONTROLE LOCAL' : 'SOMENTE LEITURA'}>
          {maySwitch ? 'Funcionário pode alternar' : 'Entre com um funcionário para alterar'}
        </Line>
      </dl>
    </section>
  )
}
