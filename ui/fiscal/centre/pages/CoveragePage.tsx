import { type Fields, listOf, textOf } from '../../../../common/fields'
import { firstFilled } from '../../../../common/fiscal/credentials'
import { recordOf } from '../../../../common/json'
import { Remark } from '../../../settings/form/Remark'
import { Figure } from '../../../shell/kit/figures/Figure'
import { Line } from '../../../shell/kit/figures/Line'
import { Notice } from '../../../shell/kit/notices/Notice'
import { useCentre } from '../centre'

export function CoveragePage() {
  const { form, load } = useCentre()
  const { readiness, states } = load
  const state = textOf(form.config.state).toUpperCase()
  const info: Fields = states.find(({ uf }) => uf === state) ?? recordOf(readiness.ufInfo)
  return (
    <>
      <div className="figures three">
        <Figure
          name="PRONTIDÃO DESTA EMPRESA"
          hint={
            readiness.ready === true
              ? 'Configuração técnica completa para iniciar os testes.'
              : 'Corrija os itens abaixo antes de emitir.'
          }
        >
          {Number(readiness.score) || 0}%
        </Figure>
        <Figure name="UF CONFIGURADA" hint={(state && firstFilled(info, 'name')) || 'Selecione a UF na aba Empresa'}>
          {state || '—'}
        </Figure>
        <Figure name="DOCUMENTOS" hint="NFC-e modelo 65 para novas emissões.">
          65 • 55
        </Figure>
      </div>
      <dl className="bill">
        {listOf(readiness.checks).map(check => (
          <Line key={firstFilled(check, 'code', 'key', 'label')} name={firstFilled(check, 'label')}>
            {check.ok === true ? 'Configurado' : firstFilled(check, 'help', 'message')}
          </Line>
        ))}
      </dl>
      {state === 'SC' && (
        <Notice type="warning">
          <b>Requisito específico de Santa Catarina</b> Além do certificado e do CSC, confirme o TTD 707 e a Autorização
          de Uso de PAF-NFC-e no SAT, vinculando o desenvolvedor ao estabelecimento. Após a vinculação, aguarde a
          atualização da SVRS antes de emitir.
        </Notice>
      )}
      <div className="fiscal-states">
        {states.map(({ uf, name, ibge }) => (
          <button key={uf} type="button" aria-pressed={uf === state} onClick={() => form.set({ state: uf })}>
            <b>{uf}</b>
            <span className="two">
              {name}
              {ibge && <small>IBGE {ibge}</small>}
            </span>
          </button>
        ))}
      </div>
      <Remark title="O que “atender todos os estados” realmente significa">
        O sistema prepara NFC-e modelo 65. A empresa precisa ter certificado A1, credenciamento, CSC e tributação
        correta. Sempre homologue antes de produção.
      </Remark>
      {!!readiness.offlineFallback && (
        <Remark>O Cloud não respondeu durante esta consulta; o diagnóstico local foi usado sem bloquear o PDV.</Remark>
      )}
    </>
  )
}
